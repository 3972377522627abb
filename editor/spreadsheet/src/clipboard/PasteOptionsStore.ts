import { movesCells } from "@zorvy/instructions";
import type { Range } from "@zorvy/ranges";
import type { PasteKind } from "@zorvy/sheet-operations";
import { action, type HistoryPoint, Initable, observable, service } from "@zorvy/signals";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { othersEdits } from "../editing/OthersEdits.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { pathAfterChange } from "./pathAfterChange.ts";

/** All of what was copied, or one thing of it. */
export type PasteMode = PasteKind | "full";

interface LastPaste {
  readonly mode: PasteMode;
  readonly modes: readonly PasteMode[];
  readonly sheetId: number;
  /** Pastes the same cells at the same place. Returns whether it was done. */
  repeat(mode: PasteMode): Promise<boolean>;
}

interface RememberedPaste extends LastPaste {
  /** What it has filled. */
  readonly range: Range;
  readonly point: HistoryPoint;
}

/** Lets the user choose after a paste what of it he wants, as long as he has done nothing else. */
export class PasteOptionsStore extends Initable {
  @observable.ref accessor #last: RememberedPaste | undefined;

  override init(): void {
    super.init();
    othersEdits.changed((change) => {
      if (this.#last && this.#isDisturbedBy(change, this.#last)) this.#last = undefined;
    });
  }

  get lastPaste(): RememberedPaste | undefined {
    void commandManager.changedAt;
    const isLast = this.#last?.point === commandManager.currentPoint && !formulaBarStore.isEditing;
    return isLast ? this.#last : undefined;
  }

  /** The last step of undo has been this paste. Without one, nothing is offered any more. */
  @action remember(paste: LastPaste | undefined): void {
    const [{ selection: range }, { currentPoint: point }] = [selectionStore, commandManager];
    this.#last = paste && { ...paste, range, point };
  }

  /** Pastes in another way instead, which leaves one step of undo. */
  async switchTo(mode: PasteMode): Promise<void> {
    const { lastPaste } = this;
    if (!lastPaste || lastPaste.mode === mode) return;
    commandManager.undo();
    if (await lastPaste.repeat(mode)) this.remember({ ...lastPaste, mode });
    else commandManager.redo();
  }

  /** Whether the same paste would go to other cells now, or over what was written there since. */
  #isDisturbedBy(change: CommittedChange, { sheetId, range }: RememberedPaste): boolean {
    const sheet = change.before.workbook.sheets.sheet.findIndex((other) => other.sheetId === sheetId);
    return change.steps.some(movesCells) || !pathAfterChange([sheet, ...range], change);
  }
}

export const pasteOptionsStore = service(PasteOptionsStore);
