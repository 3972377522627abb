/*
 * Keeps a `CollaboratorSelection` for each other user and turns it into shapes for an overlay
 * layer. The layer asks for the shapes page by page, and the same caret boxes decide which user
 * the pointer is over. Sizes given in screen pixels are divided by the zoom, since the boxes are
 * in page units.
 */
import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import { pointerInput, selectedCells } from "@zorvy/document-editor/view";
import { type Box, viewport } from "@zorvy/graphics";
import { boundingBoxOf, cellBoxes, findPictures, type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { Initable, observable, reaction, service } from "@zorvy/signals";
import { collaborators } from "../Collaborators.ts";
import { CollaboratorSelection } from "./CollaboratorSelection.ts";

/** How close to a caret the pointer has to be to show the user's name, in screen pixels. */
const HOVER_DISTANCE = 5;
const CARET_WIDTH = 2;

/** Draws the carets and selections of other users on the pages, in the colour of each user. */
export class CollaboratorCarets extends Initable {
  @observable.ref accessor places: readonly CollaboratorSelection[] = [];
  /** The user whose caret is under the pointer. */
  @observable.ref accessor hovered: CollaboratorSelection | undefined;

  override init(): void {
    super.init();
    reaction(
      () => collaborators.others,
      (others) => {
        // Places are matched by the identity of the collaborator, so those who stay keep their
        // followed ranges and name timer. The places of users who have left are destroyed, which
        // ends their reactions.
        const before = this.places;
        this.places = others.map(
          (other) => before.find(({ collaborator }) => collaborator === other) ?? new CollaboratorSelection(other),
        );
        for (const place of before) if (!this.places.includes(place)) place.destroy();
      },
      { fireImmediately: true },
    );
    this.onDestroy(() => {
      for (const place of this.places) place.destroy();
    });
    const shapesOn = (page: PageLayout) => this.places.flatMap((place) => shapesOfPlace(place, page));
    this.onDestroy(overlayLayers.add({ name: "collaborators", zIndex: 90, shapesOn }));
    // Leaving the pages clears `hovered`. If carets overlap, the user who comes first in `places`
    // wins.
    pointerInput.onHover((hit) => {
      this.hovered = hit && this.places.find((place) => isNear(place.caretBoxOn(hit.page), hit.modelXY));
    });
  }
}

export const collaboratorCarets = service(CollaboratorCarets);

function shapesOfPlace(place: CollaboratorSelection, page: PageLayout): OverlayShape[] {
  const { ranges, collaborator } = place;
  const [first] = ranges;
  if (!first) return [];
  const tint = `color-mix(in srgb, ${collaborator.color} 22%, transparent)`;
  // Several cells may lead to the same visible node, and the set keeps it from being tinted twice.
  if (first.isCellRange) {
    const cells = selectedCells(ranges).map((cell) => cell.effectiveMeta?.visibleNode ?? cell);
    return boxesToShapes(cellBoxes(page, new Set(cells)), "fill", tint);
  }
  // A range that starts and ends at the same picture gets an outline instead of a tint and a
  // caret.
  const picture = first.isCaret ? undefined : findPictures(page).find(({ node }) => node === first.from.node);
  if (picture && first.to.node === picture.node)
    return boxesToShapes([boundingBoxOf(picture.frame)], "outline", collaborator.color);
  const caret = place.caretBoxOn(page);
  const thickness = CARET_WIDTH / viewport.zoom.value;
  // The caret's box has no width, so it gets 2 screen pixels: at a zoom of 2, that is 1 unit on
  // the page.
  const bar = caret && { ...caret, width: caret.width || thickness, height: caret.height || thickness };
  return [
    ...(first.isCaret ? [] : boxesToShapes(rangeBoxes(page, first), "fill", tint)),
    ...boxesToShapes(bar ? [bar] : [], "fill", collaborator.color),
  ];
}

function isNear(caret: Box | undefined, { x, y }: { x: number; y: number }): boolean {
  if (!caret) return false;
  const distance = HOVER_DISTANCE / viewport.zoom.value;
  const isAcross = x > caret.x - distance && x < caret.x + caret.width + distance;
  return isAcross && y > caret.y - distance && y < caret.y + caret.height + distance;
}
