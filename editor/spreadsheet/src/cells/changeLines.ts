import type { RangePath, Span } from "@zorvy/ranges";
import type { InstructionContext, Refusal } from "@zorvy/sheet-operations";
import { ok, type Result } from "@zorvy/utils";
import { changeCells } from "../editing/changeCells.ts";
import { type RowsOrColumns, selectedLines } from "../selection/selectedLines.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/**
 * Changes the rows or columns of the selected cells in one undo step. Starts with the last ones, so that the positions
 * of the others stay valid. Returns whether the change was made.
 */
export function changeLines(
  name: string,
  lines: RowsOrColumns,
  change: (context: InstructionContext, span: Span, sheet: number) => Result<unknown, Refusal> | void,
): boolean {
  const sheet = sheetsStore.activeSheetIndex;
  const spans = selectedLines(lines).toReversed();
  const paths = spans.map(
    ([first, last]): RangePath => (lines === "rows" ? [sheet, first, -1, last, -1] : [sheet, -1, first, -1, last]),
  );
  return changeCells(name, paths, (context) => {
    for (const span of spans) {
      const answer = change(context, span, sheet);
      if (answer && !answer.ok) return answer;
    }
    return ok();
  });
}
