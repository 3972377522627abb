import { boxesToShapes, type OverlayLayer, type OverlayShape, overlayLayers } from "@zorvy/core";
import { type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { Initable, observable, service } from "@zorvy/signals";
import type { Range } from "@zorvy/zizove";

const COLOR = "var(--tessel-color-accent)";

/**
 * Draws a dotted line under text that an automatic correction has changed and undo can revert. The correction sets
 * `range`.
 */
export class UndoRangeUnderlineLayer extends Initable implements OverlayLayer {
  readonly name = "undo-range";
  readonly zIndex = 1;
  @observable.ref accessor range: Range | undefined;

  override init(): void {
    super.init();
    this.onDestroy(overlayLayers.add(this));
  }

  shapesOn(page: PageLayout): OverlayShape[] {
    return this.range ? boxesToShapes(rangeBoxes(page, this.range, "text"), "dotted", COLOR) : [];
  }
}

export const undoRangeUnderlineLayer = service(UndoRangeUnderlineLayer);
