import { movesCells } from "@zorvy/instructions";
import type { Range } from "@zorvy/ranges";
import type { PasteKind } from "@zorvy/sheet-operations";
import { action, type HistoryPoint, Initable, observable, service } from "@zorvy/signals";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

/** Everything that was copied, or only one aspect of it. */
export type PasteMode = PasteKind | "full";

interface LastPaste {
  readonly mode: PasteMode;
  readonly modes: readonly PasteMode[];
  readonly sheetId: number;
  /** Pastes the same cells at the same place. Returns whether that succeeded. */
  repeat(mode: PasteMode): Promise<boolean>;
}

interface RememberedPaste extends LastPaste {
  /** The pasted cells. */
  readonly range: Range;
  readonly point: HistoryPoint;
}

/** Lets the user change how the last paste was done, until the next edit. */
export class PasteOptionsStore extends Initable {
  @observable.ref accessor #last: RememberedPaste | undefined;

  override init(): void {
    super.init();
    remoteEdits.changed((change) => {
      if (this.#last && this.#isDisturbedBy(change, this.#last)) this.#last = undefined;
    });
  }

  get lastPaste(): RememberedPaste | undefined {
    void commandManager.changedAt;
    const isLast = this.#last?.point === commandManager.currentPoint && !formulaBarStore.isEditing;
    return isLast ? this.#last : undefined;
  }

  /** Stores the paste that was the last undo step, or removes the offer if there was none. */
  @action remember(paste: LastPaste | undefined): void {
    const [{ selection: range }, { currentPoint: point }] = [selectionStore, commandManager];
    this.#last = paste && { ...paste, range, point };
  }

  /** Undoes the paste and repeats it with another mode, in one undo step. */
  async switchTo(mode: PasteMode): Promise<void> {
    const { lastPaste } = this;
    if (!lastPaste || lastPaste.mode === mode) return;
    commandManager.undo();
    if (await lastPaste.repeat(mode)) this.remember({ ...lastPaste, mode });
    else commandManager.redo();
  }

  /** Whether repeating the paste would now fill other cells, or overwrite later edits of other users. */
  #isDisturbedBy(change: CommittedChange, { sheetId, range }: RememberedPaste): boolean {
    const sheet = change.before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
    return change.steps.some(movesCells) || !pathAfterChange([sheet, ...range], change);
  }
}

export const pasteOptionsStore = service(PasteOptionsStore);
