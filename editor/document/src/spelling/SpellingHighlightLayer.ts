import { boxesToShapes, type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import { appStore } from "@zorvy/editor-shared";
import { type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { Initable, observable, service } from "@zorvy/signals";
import { Range, type SpellingError } from "@zorvy/zizove";
import { isSpellingErrorCurrent } from "./spellingCommands.ts";

/** Transparent colours, because blending a layer with its page would need two more bitmaps of that page. */
const UNDER_CARET_COLOR = "#EB0F001A";
const DIALOG_COLOR = "#EE14003B";

/** Highlights the misspelt word at the caret, and the one in the spelling dialog. */
export class SpellingHighlightLayer extends Initable implements OverlayLayer {
  readonly name = "spelling-highlight";
  readonly zIndex = 40;
  @observable.ref accessor underCaret: SpellingError | undefined;
  @observable.ref accessor inDialog: SpellingError | undefined;

  override init(): void {
    super.init();
    this.onDestroy(overlayLayers.add(this));
  }

  shapesOn(page: PageLayout): OverlayShape[] {
    const { underCaret, inDialog } = this;
    if (!appStore.isEditMode) return [];
    return [
      ...tint(page, underCaret, UNDER_CARET_COLOR),
      ...(inDialog === underCaret ? [] : tint(page, inDialog, DIALOG_COLOR)),
    ];
  }
}

export const spellingHighlightLayer = service(SpellingHighlightLayer);

function tint(page: PageLayout, error: SpellingError | undefined, color: string): OverlayShape[] {
  if (!error || !isSpellingErrorCurrent(error.entry)) return [];
  return boxesToShapes(rangeBoxes(page, new Range(error.entry.from, error.entry.to), "text"), "fill", color);
}
