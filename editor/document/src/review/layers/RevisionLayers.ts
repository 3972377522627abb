/*
 * Registers three overlay layers for revisions: cell backgrounds, marks and the highlight of the
 * current group. They share no state, and each computes its shapes from the page it is given.
 */
import { type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import type { PageLayout } from "@zorvy/mapper";
import { Initable, service, untracked } from "@zorvy/signals";
import { fileStore } from "../../FileStore.ts";
import { revisionGroups } from "../groups/RevisionGroups.ts";
import { reviewStore } from "../ReviewStore.ts";
import { changedCellsOn, revisionHighlightOn, revisionMarkupOn } from "./revisionShapes.ts";

/** Draws the markup of revisions that the page layout doesn't include, and highlights the current revision. */
export class RevisionLayers extends Initable {
  override init(): void {
    super.init();
    const layers: OverlayLayer[] = [
      { name: "changed-cells", zIndex: 29, shapesOn: whileMarked(changedCellsOn) },
      { name: "revision-marks", zIndex: 30, shapesOn: whileMarked(revisionMarkupOn) },
      { name: "current-change", zIndex: 31, shapesOn: currentOn },
    ];
    for (const layer of layers) this.onDestroy(overlayLayers.add(layer));
  }
}

export const revisionLayers = service(RevisionLayers);

function whileMarked(shapesOn: (page: PageLayout) => OverlayShape[]) {
  // Read outside `untracked`, so that showing markup or getting the first revision counts as a
  // change for the layer, while reads of the layout don't.
  const hasMarks = () => fileStore.document!.revisions.showsMarkup && revisionGroups.groups.length > 0;
  return (page: PageLayout) => (hasMarks() ? untracked(() => shapesOn(page)) : []);
}

/**
 * Unlike the other two, this doesn't ask whether markup is shown: a current group is enough.
 */
function currentOn(page: PageLayout): OverlayShape[] {
  const group = reviewStore.currentGroup;
  return group
    ? untracked(() => revisionHighlightOn(page, (revision) => revisionGroups.groupOf(revision) === group))
    : [];
}
