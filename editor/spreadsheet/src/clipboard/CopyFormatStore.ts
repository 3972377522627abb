import type { SegmentFont } from "@zorvy/grid";
import type { RangePath } from "@zorvy/ranges";
import { pasteSpecial, setFont } from "@zorvy/sheet-operations";
import { action, Initable, observable, service } from "@zorvy/signals";
import { textFontStore } from "../cellEditor/TextFontStore.ts";
import { toCellFont } from "../cellEditor/toCellText.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { PasteTarget } from "./paste/PasteTarget.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

/** Two presses of the control within this time are a double one. */
const DOUBLE_PRESS_MS = 400;

/**
 * The format painter: gives what the user selects next the formats of what was selected before. The clipboard stays as
 * it is.
 */
export class CopyFormatStore extends Initable {
  /** Whose formats are copied. Nothing while the painter is off. */
  @observable.ref accessor source: RangePath | undefined;
  /** The font of a text in a cell, if the painter was switched on while that was edited. */
  @observable.ref accessor #font: SegmentFont | undefined;
  /** It stays on when it has been used. */
  @observable.ref accessor isPersistentCopyFormatMode = false;
  #startedAt = 0;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => this.discard());
    commandManager.emitter.subscribe("afterModelChange", (change) => {
      const path = this.source && pathAfterChange(this.source, change);
      if (path !== this.source) this.#set(path);
    });
    textFontStore.onPointerSelection(() => this.#applyToText());
  }

  get isCopyFormatMode(): boolean {
    return this.source !== undefined || this.#font !== undefined;
  }

  /** Switches the painter on for one use, and off again. Right after it was switched on, it makes it stay on. */
  @action toggleCopyFormatMode(): void {
    if (this.isCopyFormatMode && performance.now() - this.#startedAt < DOUBLE_PRESS_MS) {
      this.isPersistentCopyFormatMode = true;
      return;
    }
    this.#startedAt = performance.now();
    if (this.isCopyFormatMode) this.discard();
    else if (textFontStore.isActive) this.#font = textFontStore.selected;
    else this.#set([sheetsStore.activeSheetIndex, ...selectionStore.selection]);
  }

  /** Formats what is selected now, as one step of undo. */
  async applyFormatSettings(): Promise<void> {
    const { source } = this;
    const font = this.#font;
    const isDone = source
      ? await new PasteTarget().paste((context, selection) => pasteSpecial(context, source, selection, "styles"), {
          keepsMerges: true,
        })
      : font && changeCells("SetFont", selectedPaths(), (context, paths) => setFont(context, paths, toCellFont(font)));
    if (isDone) this.#finishUse();
  }

  /** Formats the text that has been selected in the cell that is edited. */
  #applyToText(): void {
    const { start, end } = textFontStore.readSelection();
    if (!this.#font || !textFontStore.isActive || start === end) return;
    textFontStore.format(this.#font);
    this.#finishUse();
  }

  discard(): void {
    this.#set(undefined);
  }

  #finishUse(): void {
    if (!this.isPersistentCopyFormatMode) this.discard();
  }

  @action #set(source: RangePath | undefined): void {
    this.source = source;
    this.#font = undefined;
    if (!source) this.isPersistentCopyFormatMode = false;
  }
}

export const copyFormatStore = service(CopyFormatStore);
