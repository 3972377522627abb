import { type RangePath, rangeOf } from "@zorvy/ranges";
import { hasLockedCell, type InstructionContext, type Refusal } from "@zorvy/sheet-operations";
import { err, type Result } from "@zorvy/utils";
import { commandManager } from "../../editing/CommandManager.ts";
import { selectionStore } from "../../grid/SelectionStore.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";

/** What is selected now, for a paste that comes a moment later. */
export class PasteTarget {
  readonly #sheetId = sheetsStore.activeSheetId;
  readonly #selection = selectionStore.selection;

  /**
   * Runs an operation that pastes there as one step of undo, and selects what it has filled. Neither that nor the `source`, which
   * it changes too, may have locked cells. Answers whether it was done; if not, the user is told why and the selection stays.
   */
  paste(
    source: readonly RangePath[],
    operation: (context: InstructionContext, selection: RangePath) => Result<RangePath, Refusal>,
  ): boolean {
    const sheet = sheetsStore.sheets.findIndex(({ sheetId }) => sheetId === this.#sheetId);
    if (sheet < 0) return false;
    const { model } = commandManager;
    const pasted = commandManager.change({ actionName: "paste" }, (context): Result<RangePath, Refusal> => {
      const result = operation(context, [sheet, ...this.#selection]);
      const isLocked = result.ok && [...source, result.payload].some((path) => hasLockedCell(model, path));
      return isLocked ? err("locked-cells") : result;
    });
    if (!pasted?.ok) return false;
    // A user who has gone on meanwhile stays where he is.
    if (sheetsStore.activeSheetId === this.#sheetId && selectionStore.selection === this.#selection) {
      const range = rangeOf(pasted.payload);
      selectionStore.updateSelection(range, { activeCell: [Math.max(range[0], 0), Math.max(range[1], 0)] });
    }
    return true;
  }
}
