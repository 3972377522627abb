import { containsRange, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { hasLockedCell, InstructionContext, keepUnlocked, mergeIndexOf, type Refusal } from "@zorvy/sheet-operations";
import { err, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../../editing/CommandManager.ts";
import { rangeAfterChange } from "../../editing/cellsAfterChange.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { remoteEdits } from "../../editing/RemoteEdits.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { confirmUnmerge } from "./confirmUnmerge.ts";

/** Pastes into a selection, and returns the filled range. */
export type PasteOperation = (context: InstructionContext, selection: RangePath) => Result<RangePath, Refusal>;

interface PasteOptions {
  /** The name of the action, if it isn't a paste. */
  readonly actionName?: string;
  /** The cut cells, which the paste moves. */
  readonly cut?: RangePath;
  /** Whether the operation never splits merged ranges. */
  readonly keepsMerges?: boolean;
}

/** The selected ranges, or other ranges of the sheet, for a paste that happens after an asynchronous step. */
export class PasteTarget {
  readonly sheetId = sheetsStore.activeSheetId;
  readonly #selection = selectionStore.selection;

  /** The primary range comes first. Ranges whose cells are deleted are removed. */
  #ranges: readonly Range[];

  constructor(ranges: readonly Range[] = [...new Set([selectionStore.selection, ...selectionStore.selections])]) {
    this.#ranges = ranges;
  }

  /** Adjusts the ranges to edits that move their cells, until the returned function is called. */
  follow(): () => void {
    return remoteEdits.changed((change) => {
      this.#ranges = this.#ranges.flatMap((range) =>
        [rangeAfterChange(this.sheetId, range, change)].filter((now) => !!now),
      );
    });
  }

  /**
   * Pastes into each range in one undo step, and selects the filled cells. Cut cells are pasted only into the first
   * range. Asks for confirmation first if merged ranges would be split. Returns whether the paste was done; otherwise
   * the user has seen the reason, and the selection stays.
   */
  async paste(
    operation: PasteOperation,
    { cut, keepsMerges, actionName = "paste" }: PasteOptions = {},
  ): Promise<boolean> {
    const mayUnmerge =
      keepsMerges || !this.#cutsMerge(operation, cut) || (await confirmUnmerge({ isDrag: actionName !== "paste" }));
    const [sheet, ranges, { model }] = [this.#sheet, cut ? this.#ranges.slice(0, 1) : this.#ranges, commandManager];
    if (!mayUnmerge) return false;
    if (sheet < 0 || !ranges.length) {
      remoteEdits.targetLost.fire("");
      return false;
    }
    const pasted = commandManager.change({ actionName }, (context): Result<RangePath[], Refusal> => {
      const filled: RangePath[] = [];
      for (const range of ranges) {
        const result = operation(context, [sheet, ...range]);
        if (!result.ok) return result;
        filled.push(result.payload);
      }
      const changed = [...filled, ...(cut ? [cut] : [])];
      if (changed.some((path) => hasLockedCell(model, path))) return err("locked-cells");
      keepUnlocked(context, changed);
      return ok(filled);
    });
    if (!pasted?.ok) return false;
    // If the user has selected something else since, that selection stays.
    if (sheetsStore.activeSheetId === this.sheetId && selectionStore.selection === this.#selection) {
      if (ranges.length === 1) selectionStore.selectResult(rangeOf(pasted.payload[0]!));
    }
    return true;
  }

  get #sheet(): number {
    return sheetsStore.indexOf(this.sheetId);
  }

  /**
   * Whether the paste would split merged ranges. Only the operation knows which cells it fills, so it is tried out on a
   * copy.
   */
  #cutsMerge(operation: PasteOperation, cut: RangePath | undefined): boolean {
    const [sheet, { model }] = [this.#sheet, commandManager];
    if (!model.worksheet[sheet]?.mergeCells.mergeCell.length) return false;
    return this.#ranges.some((range) => {
      const planned = operation(new InstructionContext(model, sheetContext), [sheet, ...range]);
      return planned.ok && cutsMerge(model, planned.payload, cut);
    });
  }
}

/** Whether a range contains only a part of a merged range that isn't moved by the cut itself. */
function cutsMerge({ worksheet }: SpreadsheetModel, path: RangePath, cut: RangePath | undefined): boolean {
  const moves = (range: readonly [number, number, number, number]) =>
    cut?.[0] === path[0] && containsRange(rangeOf(cut), range);
  const merges = mergeIndexOf(worksheet[path[0]]!).search(rangeOf(path));
  return merges.some(({ range }) => !containsRange(rangeOf(path), range) && !moves(range));
}
