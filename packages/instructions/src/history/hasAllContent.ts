import { CellKind, type SpreadsheetModel, walkChanges } from "@zorvy/workbook";

/** Whether all that was typed into the cells of a workbook is still in another one, wherever it stands there. */
export function hasAllContent(after: SpreadsheetModel, before: SpreadsheetModel): boolean {
  const missing = new Map<string, number>();
  const count = (content: string | undefined, by: number) => {
    if (content !== undefined) missing.set(content, (missing.get(content) ?? 0) + by);
  };
  for (const [at, sheet] of before.worksheet.entries()) {
    const next = after.worksheet[at];
    if (sheet && next && sheet !== next)
      walkChanges(sheet.sheetData, next.sheetData, (row, col) => {
        count(contentAt(before, at, row, col), 1);
        count(contentAt(after, at, row, col), -1);
      });
  }
  return [...missing.values()].every((surplus) => surplus <= 0);
}

/** Nothing of formulas, which follow the cells that they name. */
function contentAt({ worksheet, sst }: SpreadsheetModel, sheet: number, row: number, col: number): string | undefined {
  const cells = worksheet[sheet]!.sheetData;
  const kind = cells.kindAt(row, col);
  if (kind <= CellKind.Blank || cells.formulaAt(row, col)) return undefined;
  const number = cells.numberAt(row, col);
  return JSON.stringify(kind === CellKind.SharedString ? sst.si.at(number!) : [number, cells.textAt(row, col)]);
}
