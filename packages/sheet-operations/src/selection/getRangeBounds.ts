import { limitRangeToGrid, MAX_COLUMNS, MAX_ROWS, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import { CellKind, columnRecordAt, type SpreadsheetModel } from "@zorvy/workbook";

/**
 * Returns the data region around a range, which "select all" selects first. Cells that only touch at a corner belong to
 * it.
 */
export function getRangeBounds(
  model: SpreadsheetModel,
  path: RangePath,
  { excludeHiddenCells = false } = {},
): RangePath {
  const worksheet = model.worksheet[path[0]]!;
  const cells = worksheet.sheetData;
  const bounds = [...limitRangeToGrid(rangeOf(path))];
  const isHidden = (side: number, line: number) =>
    excludeHiddenCells && (side % 2 ? columnRecordAt(worksheet, line) : cells.rowProperties(line))?.hidden;
  /**
   * Returns the next row or column outside a side, in the order top, left, bottom, right. Returns the side itself at
   * the edge of the sheet.
   */
  const beyond = (side: number) => {
    const step = side < 2 ? -1 : 1;
    let line = bounds[side]! + step;
    while (isHidden(side, line)) line += step;
    return line >= 0 && line < (side % 2 ? MAX_COLUMNS : MAX_ROWS) ? line : bounds[side]!;
  };
  /** The last cell with content. Its neighbours are usually filled, too, so they are tested first. */
  let [foundRow, foundCol] = [bounds[0]!, bounds[1]!];
  const isFilled = (row: number, col: number) => cells.kindAt(row, col) > CellKind.Blank || !!cells.formulaAt(row, col);
  const hasContent = (range: Range) => {
    const [top, left, bottom, right] = range;
    if (isFilled(clamp(foundRow, top, bottom), clamp(foundCol, left, right))) return true;
    let isFound = false;
    const test = (row: number, col: number) => {
      isFound = isFilled(row, col);
      if (isFound) [foundRow, foundCol] = [row, col];
      return isFound;
    };
    cells.walk(range, test, { byColumns: true });
    return isFound;
  };
  const grow = (side: number) => {
    const line = beyond(side);
    const strip: Range = side % 2 ? [beyond(0), line, beyond(2), line] : [line, beyond(1), line, beyond(3)];
    if (line === bounds[side] || !hasContent(strip)) return false;
    bounds[side] = line;
    return true;
  };

  // Extends each side as far as possible at once, so that the columns next to a long table aren't tested for every row.
  for (let side = 0, settled = 0; settled < 4; side = (side + 1) % 4, settled++) while (grow(side)) settled = 0;
  const [top, left, bottom, right] = bounds.map((line, side) => (path[side + 1]! < 0 ? -1 : line));
  return [path[0], top!, left!, bottom!, right!];
}
