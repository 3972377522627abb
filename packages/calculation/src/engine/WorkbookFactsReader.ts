/*
 * Translates the workbook model into what formulas ask for: stored values, defined names, table
 * references, formats and the visibility of rows. Sheets are addressed by their index in the
 * model, and a missing sheet reads as empty in the value methods. Sheet names are collected at
 * construction, while names and tables are resolved on first use and then kept, so later changes
 * of these in the model don't show in the same reader. Table references are resolved in two steps,
 * rows from the keywords of the specifier and columns from its column names, which together give
 * one range.
 */
import { isSameName, specifierColumns } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, containsCell, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import {
  cellFormatAt,
  columnSpans,
  defaultColumnWidth,
  filteredRows,
  resolveDefinedName,
  styleAt,
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel, textOfRichText } from "@zorvy/workbook";
import type { Formula } from "../formula/Formula.ts";
import type { TableNode } from "../formula/FormulaNode.ts";
import type { CellFormatInfo, PivotFilter, WorkbookFacts } from "../functions/FunctionImplementation.ts";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError } from "../values/FormulaError.ts";
import type { Scalar } from "../values/Value.ts";
import type { FormulaLibrary } from "./FormulaLibrary.ts";
import { findPivotCell } from "./findPivotCell.ts";
import { serialNumberOfIsoDate } from "./serialNumberOfIsoDate.ts";

type TablePlace = { readonly sheet: number; readonly range: Range; readonly table: Table };
type Table = NonNullable<SpreadsheetModel["worksheet"][number]>["tableParts"]["tablePart"][number]["table"];

/** Reads the properties of a workbook that calculations need, with the stored results of formulas. */
export class WorkbookFactsReader implements Omit<WorkbookFacts, "fileName" | "resolve" | "follow" | "isSubtotal"> {
  readonly sheetNames: readonly string[];
  readonly date1904: boolean;
  /**
   * Keys are in lowercase, so callers must pass a lowercase name to find a sheet.
   */
  readonly #sheets = new Map<string, number>();
  /**
   * Names without a meaning are kept as undefined, so they aren't resolved again.
   */
  readonly #names = new Map<string, Formula | undefined>();
  #tables: readonly TablePlace[] | undefined;

  constructor(
    readonly model: SpreadsheetModel,
    readonly library: FormulaLibrary,
  ) {
    // A sheet without a name keeps its place in the list, because the position is the sheet's
    // index.
    this.sheetNames = model.workbook.sheets.sheet.map(({ name = "" }) => name);
    this.sheetNames.forEach((name, sheet) => this.#sheets.set(name.toLowerCase(), sheet));
    this.date1904 = model.workbook.workbookPr?.date1904 ?? false;
  }

  sheetNamed(name: string): number | undefined {
    return this.#sheets.get(name);
  }

  /** Returns the stored value of a cell. */
  storedValueAt(sheet: number, row: number, column: number): Scalar {
    const cells = this.model.worksheet[sheet]?.sheetData;
    switch (cells?.kindAt(row, column)) {
      case CellKind.Number:
        return cells.numberAt(row, column);
      case CellKind.Boolean:
        return cells.numberAt(row, column) === 1;
      // The cell holds an index into the shared strings, not the text.
      case CellKind.SharedString:
        return textOfRichText(this.model.sst.si.at(cells.numberAt(row, column)));
      case CellKind.Text:
      case CellKind.InlineString:
        return cells.textAt(row, column)!;
      case CellKind.Error:
        return FormulaError.parse(cells.textAt(row, column)!);
      case CellKind.Date:
        return serialNumberOfIsoDate(cells.textAt(row, column)!);
      default:
        return null;
    }
  }

  storedValuesIn(sheet: number, range: Range): ArrayValue {
    // Limiting comes first because the size of the array follows from the bounds. Both ends are
    // included: rows 2 to 4 give 3 rows.
    const [top, left, bottom, right] = limitRangeToGrid(range);
    return ArrayValue.from(bottom - top + 1, right - left + 1, (row, column) =>
      this.storedValueAt(sheet, top + row, left + column),
    );
  }

  /** Visits the stored values of a range. */
  walk(sheet: number, range: Range, visit: (value: Scalar, row: number, column: number) => void): void {
    const visitCell = (row: number, column: number) => {
      const value = this.storedValueAt(sheet, row, column);
      if (value !== null) visit(value, row, column);
    };
    this.model.worksheet[sheet]?.sheetData.walk(range, visitCell, { byColumns: range[1] === range[3] });
  }

  /** Returns the meaning of a defined name on a sheet. `name` is in lowercase. */
  definedName(name: string, sheet: number): Formula | undefined {
    // The sheet is part of the key because the same name can have different meanings on different
    // sheets.
    const key = `${sheet} ${name}`;
    if (!this.#names.has(key)) {
      const text = resolveDefinedName(this.model, name, sheet);
      // The text is parsed as if it were in the first cell, so relative addresses in it count from
      // row 0, column 0.
      this.#names.set(key, text ? this.library.get(text, 0, 0) : undefined);
    }
    return this.#names.get(key);
  }

  /**
   * Returns the cells of a table reference, or `undefined` if there are none. `row` is used for references to the
   * current row.
   */
  findTableCells({ table: name, specifier }: TableNode, sheet: number, row: number): [number, Range] | undefined {
    this.#tables ??= this.#findTables();
    // A named table is found on any sheet, with its display name preferred. Without a name, the
    // first table on the formula's sheet whose rows include the current one is used, whatever the
    // column.
    const place = this.#tables.find((other) =>
      name
        ? isSameName(other.table!.displayName ?? other.table!.name, name)
        : other.sheet === sheet && isInRows(other, row),
    );
    if (!place) return undefined;
    const { table, range } = place;
    const lines = tableRows(specifier, place, row);
    if (!lines) return undefined;
    const columns = specifierColumns(specifier).map((column) =>
      (table!.tableColumns?.tableColumn ?? []).findIndex((other) =>
        isSameName(columnText(other.name), columnText(column)),
      ),
    );
    // One unknown column name makes the whole reference invalid.
    if (columns.includes(-1)) return undefined;
    // No column name means the full width, one name a single column, and two names the span
    // between them. For a table in columns 2 to 5, these indexes give columns 2 to 5 without
    // names, 3 to 3 for index 1, and 2 to 4 for indexes 2 and 0, because the order of the names
    // doesn't matter.
    const [first = 0, last = columns.length ? first : range[3] - range[1]] = columns;
    return [place.sheet, [lines[0], range[1] + Math.min(first, last), lines[1], range[1] + Math.max(first, last)]];
  }

  #findTables(): TablePlace[] {
    return this.model.worksheet.flatMap((worksheet, sheet) =>
      (worksheet?.tableParts.tablePart ?? []).flatMap(({ table }) => {
        // Tables whose reference gives no range are left out, so they can't be found by name
        // either.
        const range = fromA1Text(table?.ref ?? "");
        return range ? [{ sheet, range: limitRangeToGrid(range), table }] : [];
      }),
    );
  }

  formulaAt(sheet: number, row: number, column: number): string | undefined {
    const cells = this.model.worksheet[sheet]?.sheetData;
    const text = cells && formulaTextAt(cells, row, column);
    return text ? `=${text}` : undefined;
  }

  cellFormatAt(sheet: number, row: number, column: number): CellFormatInfo {
    const { formatCode, alignment } = cellFormatAt(this.model, [sheet, row, column]);
    const style = styleAt(this.model.worksheet[sheet]!, row, column);
    // Cells count as locked unless their style says otherwise.
    const isLocked = this.model.styleSheet.cellXfs.xf[style]?.protection?.locked ?? true;
    return { formatCode, horizontal: alignment.horizontal, isLocked };
  }

  columnWidthAt(sheet: number, column: number): number {
    const worksheet = this.model.worksheet[sheet]!;
    // The sheet must exist here. A column without its own width gets the default width of the
    // sheet, so a width of 9 becomes 8 after the margins are subtracted and the rest is rounded
    // down.
    const [run] = columnSpans(worksheet, [column, column]);
    if (run?.column?.hidden) return 0;
    // The width includes margins of five pixels, at seven pixels per digit.
    return Math.floor((run?.column?.width ?? defaultColumnWidth(worksheet)) - 5 / 7);
  }

  findPivotCell(cell: CellPath, data: string, filters: readonly PivotFilter[]): CellPath | undefined {
    return findPivotCell(this.model, cell, data, filters);
  }

  isRowHidden(sheet: number, row: number): boolean {
    return this.model.worksheet[sheet]?.sheetData.rowProperties(row)?.hidden ?? false;
  }

  isRowFiltered(sheet: number, row: number): boolean {
    const worksheet = this.model.worksheet[sheet];
    // Being hidden isn't enough, because rows can also be hidden without a filter.
    return worksheet !== undefined && this.isRowHidden(sheet, row) && filteredRows(worksheet, [row, row]).length > 0;
  }
}

function isInRows({ range }: TablePlace, row: number): boolean {
  // The table's own first column is passed, so only the row decides.
  return containsCell(range, row, range[1]);
}

/** Returns the first and last row of a table specifier. */
function tableRows(specifier: string, { range, table }: TablePlace, row: number): [number, number] | undefined {
  // One header row and no totals row are assumed if the table doesn't say. With rows 0 to 10, one
  // header row and one totals row, the data is in rows 1 to 9.
  const first = range[0] + (table!.headerRowCount ?? 1);
  const last = range[2] - (table!.totalsRowCount ?? 0);
  // The current row must be a data row, so a formula beside the header or totals gets no cells.
  if (/\[\s*@/.test(specifier) || /\[#this row\]/i.test(specifier)) {
    return row >= first && row <= last ? [row, row] : undefined;
  }
  // The number sign is required, so a column that is called "data" isn't taken for the keyword.
  const has = (keyword: string) => new RegExp(`\\[\\s*#${keyword}\\s*\\]`, "i").test(specifier);
  if (has("all")) return [range[0], range[2]];
  const parts: [number, number][] = [];
  if (has("headers")) parts.push([range[0], first - 1]);
  // Data is the default if no other part is named. Parts are added from top to bottom, because the
  // result runs from the start of the first to the end of the last.
  if (has("data") || !(has("headers") || has("totals"))) parts.push([first, last]);
  if (has("totals")) parts.push([last + 1, range[2]]);
  const lines: [number, number] = [parts[0]![0], parts.at(-1)![1]];
  // A part that the table lacks has its end before its start. Without a header row, a table
  // starting at row 4 gives 4 to 3 for its headers, and so no cells.
  return lines[0] <= lines[1] ? lines : undefined;
}

/** Returns the name of a column as written in formulas. Line breaks have several notations. */
function columnText(name = ""): string {
  // Both sides of a comparison pass through here, so "Net_x000a_Sales" in the file matches "Net
  // Sales" in a formula.
  return name.replace(/_x000[da]_|\s+/gi, " ").trim();
}
