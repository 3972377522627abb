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

/** The maximum time between the two clicks of a double click on the control. */
const DOUBLE_PRESS_MS = 400;

/** The format painter: applies the formatting of one selection to the next one. Doesn't use the clipboard. */
export class CopyFormatStore extends Initable {
  /** The range whose formatting is copied, or `undefined` while the painter is off. */
  @observable.ref accessor source: RangePath | undefined;
  /** The font of the selected text, if the painter was switched on while a cell was edited. */
  @observable.ref accessor #font: SegmentFont | undefined;
  /** Whether the painter stays on after it was used. */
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

  /** Switches the painter on for one use, or off. A second call right after the first keeps the painter on. */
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

  /** Formats the selection, in one undo step. */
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

  /** Formats the text that was selected in the edited cell. */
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
