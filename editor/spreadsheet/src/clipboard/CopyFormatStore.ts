import type { RangePath } from "@zorvy/ranges";
import { pasteSpecial } from "@zorvy/sheet-operations";
import { action, Initable, observable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { PasteTarget } from "./paste/PasteTarget.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

/** Two presses of the control within this time are a double one. */
const DOUBLE_PRESS_MS = 400;

/** The format painter: gives what the user selects next the formats of what was selected before. The clipboard stays as it is. */
export class CopyFormatStore extends Initable {
  /** Whose formats are copied. Nothing while the painter is off. */
  @observable.ref accessor source: RangePath | undefined;
  /** It stays on when it has been used. */
  @observable.ref accessor isPersistentCopyFormatMode = false;
  #startedAt = 0;

  override init(): void {
    super.init();
    commandManager.onDocumentUpdated((change) => {
      const path = this.source && pathAfterChange(this.source, change);
      if (path !== this.source) this.#set(path);
    });
  }

  get isCopyFormatMode(): boolean {
    return this.source !== undefined;
  }

  /** Switches the painter on for one use, and off again. Right after it was switched on, it makes it stay on. */
  @action toggleCopyFormatMode(): void {
    if (this.isCopyFormatMode && performance.now() - this.#startedAt < DOUBLE_PRESS_MS) {
      this.isPersistentCopyFormatMode = true;
      return;
    }
    this.#startedAt = performance.now();
    this.#set(this.isCopyFormatMode ? undefined : [sheetsStore.activeSheetIndex, ...selectionStore.selection]);
  }

  /** Formats what is selected now, as one step of undo. */
  async applyFormatSettings(): Promise<void> {
    const { source } = this;
    if (!source) return;
    const isDone = await new PasteTarget().paste(
      (context, selection) => pasteSpecial(context, source, selection, "styles"),
      { keepsMerges: true },
    );
    if (isDone && !this.isPersistentCopyFormatMode) this.discard();
  }

  discard(): void {
    this.#set(undefined);
  }

  @action #set(source: RangePath | undefined): void {
    this.source = source;
    if (!source) this.isPersistentCopyFormatMode = false;
  }
}

export const copyFormatStore = service(CopyFormatStore);
