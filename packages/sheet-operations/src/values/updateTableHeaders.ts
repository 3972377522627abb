import { isSameName } from "@zorvy/formulas";
import { fromA1Text, intersectRanges, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { nextFreeNumberedName } from "@zorvy/utils";
import { CellKind, CellStore, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import { renameTableColumns } from "../tables/renameTableColumns.ts";
import { storedTextAt } from "./storedTextAt.ts";

const MAX_NAME_LENGTH = 255;

interface Header {
  readonly index: number;
  readonly table: PartNode<"s:CT_Table">;
  readonly range: Range;
}

/** The header rows of the tables that overlap a range. */
export function findTableHeaders(model: SpreadsheetModel, path: RangePath): Header[] {
  return (model.worksheet[path[0]]?.tableParts.tablePart ?? []).flatMap(({ table }, index): Header[] => {
    const area = fromA1Text(table?.ref ?? "");
    if (!table || !area || table.headerRowCount === 0) return [];
    const [top, left, , right] = limitRangeToGrid(area);
    const range: Range = [top, left, top, right];
    return intersectRanges(range, rangeOf(path)) ? [{ index, table, range }] : [];
  });
}

/**
 * Renames the columns of tables whose header cells have changed. To be called after cells were written. Other programs
 * report a file as damaged unless each header cell has a unique text that is the name of its column, so the header
 * cells are rewritten where needed.
 */
export function updateTableHeaders(context: InstructionContext, path: RangePath): void {
  const [sheet] = path;
  for (const { index, table, range } of findTableHeaders(context.model, path)) {
    const [row, left] = range;
    const [, first, , last] = intersectRanges(range, rangeOf(path))!;
    const before = table.tableColumns?.tableColumn.map(({ name = "" }) => name) ?? [];
    const texts = before.map((name, at) =>
      left + at < first || left + at > last ? name : headerText(context, sheet, row, left + at),
    );
    const isSecond = (name: string, at: number) => before.findIndex((other) => isSameName(other, name)) < at;
    const changed = [...before.keys()].filter((at) => texts[at] !== before[at] || isSecond(before[at]!, at));

    const names = before.map((name, at) => (changed.includes(at) ? "" : name));
    for (const at of changed)
      names[at] = freeName(texts[at] || nextFreeNumberedName(context.host.newNames.column, names), names);
    renameTableColumns(context, sheet, index, names);
  }
  writeTableHeaders(context, path);
}

/** Writes the names of the table columns into the header cells within a range. */
export function writeTableHeaders(context: InstructionContext, path: RangePath): void {
  const [sheet] = path;
  for (const { table, range } of findTableHeaders(context.model, path)) {
    const [row, left] = range;
    const [, first, , last] = intersectRanges(range, rangeOf(path))!;
    const names = table.tableColumns?.tableColumn.map(({ name = "" }) => name) ?? [];
    const worksheet = context.worksheet(sheet);
    const cells = new CellStore();
    for (let col = first; col <= last && col - left < names.length; col++) {
      const name = names[col - left]!;
      const isText =
        worksheet.sheetData.kindAt(row, col) === CellKind.SharedString && !worksheet.sheetData.formulaAt(row, col);
      if (isText && headerText(context, sheet, row, col) === name) continue;
      cells.setCell(row, col, {
        s: styleAt(worksheet, row, col),
        t: "s",
        v: { v_: `${findOrAdd(context, "si", name)}` },
      });
    }
    writeCells(context, sheet, cells);
  }
}

function headerText({ model, host }: InstructionContext, sheet: number, row: number, col: number): string {
  const kind = model.worksheet[sheet]!.sheetData.kindAt(row, col);
  const isText = kind === CellKind.SharedString || kind === CellKind.InlineString;
  return isText ? storedTextAt(model, [sheet, row, col]) : host.displayedText(model, [sheet, row, col]);
}

/** Returns the text, with a number at the end if it is already used. */
function freeName(text: string, taken: readonly string[]): string {
  let name = text.slice(0, MAX_NAME_LENGTH);
  for (let number = 2; taken.some((other) => isSameName(other, name)); number++) {
    name = text.slice(0, MAX_NAME_LENGTH - `${number}`.length) + number;
  }
  return name;
}
