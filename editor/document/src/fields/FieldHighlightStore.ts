import { boxesToShapes, type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import { type PageLayout, paragraphBoxes, rangeBoxes } from "@zorvy/mapper";
import { compareShallow, computed, Initable, service } from "@zorvy/signals";
import { ComputedField, Range, TocIdentity, type TocNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorAfter, cursorBefore } from "../positions/positions.ts";
import { showsSelection } from "../selection/activeStory.ts";
import { entryParagraphsOf } from "./contents/entries.ts";
import { fieldsAt } from "./fieldsAround.ts";

const COLOR = "#E1E3E7";
/** Lighter, because a table of contents can fill several pages. */
const CONTENTS_COLOR = "#F3F4F6";

/** Shades the fields at the caret, because text typed there is lost when the field is updated. */
export class FieldHighlightStore extends Initable implements OverlayLayer {
  readonly name = "field-shading";
  readonly zIndex = 1;
  readonly drawBeforeText = true;

  override init(): void {
    super.init();
    this.onDestroy(overlayLayers.add(this));
  }

  /** The innermost first. */
  @computed({ equals: compareShallow }) get highlighted(): ComputedField[] {
    const { kind, last } = editorSelection;
    return kind === "cells" ? [] : fieldsAt(last).filter((field) => field instanceof ComputedField);
  }

  /** The table of contents that contains the selection. */
  @computed get contents(): TocNode | undefined {
    return this.highlighted.find(TocIdentity.is);
  }

  shapesOn(page: PageLayout, index: number): OverlayShape[] {
    if (!showsSelection(index)) return [];
    return this.highlighted.toReversed().flatMap((field) => {
      if (TocIdentity.is(field))
        return boxesToShapes(paragraphBoxes(page, entryParagraphsOf(field)), "fill", CONTENTS_COLOR);
      const range = new Range(cursorBefore(field), cursorAfter(field.end));
      return boxesToShapes(rangeBoxes(page, range, "text"), "fill", COLOR);
    });
  }
}

export const fieldHighlightStore = service(FieldHighlightStore);
