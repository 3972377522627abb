import { containsRange, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { hasLockedCell, InstructionContext, keepUnlocked, mergeIndexOf, type Refusal } from "@zorvy/sheet-operations";
import { err, ok, type Result } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { commandManager } from "../../editing/CommandManager.ts";
import { rangeAfter } from "../../editing/cellsAfter.ts";
import { othersEdits } from "../../editing/OthersEdits.ts";
import { sheetContext } from "../../editing/PageSheetContext.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { confirmUnmerge } from "./confirmUnmerge.ts";

/** Pastes into a selection, and returns the range that it has filled. */
export type PasteOperation = (context: InstructionContext, selection: RangePath) => Result<RangePath, Refusal>;

interface PasteOptions {
  /** What the user does, if he doesn't paste. */
  readonly actionName?: string;
  /** The cells that a cut takes away. */
  readonly cut?: RangePath;
  /** The operation leaves the merged cells as they are. */
  readonly keepsMerges?: boolean;
}

/** All that is selected now, or another range of the sheet, for a paste that comes a moment later. */
export class PasteTarget {
  readonly sheetId = sheetsStore.activeSheetId;
  readonly #selection = selectionStore.selection;

  /** The one that keys change comes first. None whose cells were deleted since. */
  #ranges: readonly Range[];

  constructor(ranges: readonly Range[] = [...new Set([selectionStore.selection, ...selectionStore.selections])]) {
    this.#ranges = ranges;
  }

  /** Lets them go with their cells when an edit moves these, until the returned function is called. */
  follow(): () => void {
    return othersEdits.changed((change) => {
      this.#ranges = this.#ranges.flatMap((range) => [rangeAfter(this.sheetId, range, change)].filter((now) => !!now));
    });
  }

  /**
   * Pastes as one step of undo, into each range, and selects what has been filled. What is cut can only go into one.
   * The user is asked first where that would take merged cells apart. Returns whether it was done; if not, the user
   * knows why, and the selection stays.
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
      othersEdits.lostStep.fire("");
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
    // A user who has gone on meanwhile stays where he is.
    if (sheetsStore.activeSheetId === this.sheetId && selectionStore.selection === this.#selection) {
      if (ranges.length === 1) selectionStore.selectResult(rangeOf(pasted.payload[0]!));
    }
    return true;
  }

  get #sheet(): number {
    return sheetsStore.indexOf(this.sheetId);
  }

  /** Only a paste knows what it fills, so on a sheet with merged cells it is tried out first. */
  #cutsMerge(operation: PasteOperation, cut: RangePath | undefined): boolean {
    const [sheet, { model }] = [this.#sheet, commandManager];
    if (!model.worksheet[sheet]?.mergeCells.mergeCell.length) return false;
    return this.#ranges.some((range) => {
      const planned = operation(new InstructionContext(model, sheetContext), [sheet, ...range]);
      return planned.ok && cutsMerge(model, planned.payload, cut);
    });
  }
}

/** Whether a range has some cells of a merged one and not the others. Those that are cut go along. */
function cutsMerge({ worksheet }: SpreadsheetModel, path: RangePath, cut: RangePath | undefined): boolean {
  const moves = (range: readonly [number, number, number, number]) =>
    cut?.[0] === path[0] && containsRange(rangeOf(cut), range);
  const merges = mergeIndexOf(worksheet[path[0]]!).search(rangeOf(path));
  return merges.some(({ range }) => !containsRange(rangeOf(path), range) && !moves(range));
}
