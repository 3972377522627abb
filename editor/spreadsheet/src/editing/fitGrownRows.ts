import { rowFitter } from "@zorvy/grid";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { fitRowHeights, type InstructionContext } from "@zorvy/sheet-operations";

/** So many rows are measured at once. Of others that are too low, only the sheet in the window knows the height that they need. */
const MOST_ROWS = 400;

/** Gives the rows of a range whose cells have changed the height that they need, where one may need more than a line. */
export function fitGrownRows(context: InstructionContext, path: RangePath): void {
  const [sheet] = path;
  const { mayGrow } = rowFitter(context.model, sheet);
  const rows = new Set<number>();
  context.worksheet(sheet).sheetData.walk(rangeOf(path), (row, col) => {
    if (!rows.has(row) && mayGrow(row, col)) rows.add(row);
    return rows.size === MOST_ROWS;
  });
  for (const row of rows) fitRowHeights(context, [sheet, row, -1, row, -1]);
}
