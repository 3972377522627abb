import { createTextComparer, foldCase } from "@zorvy/i18n";
import { type CellPath, fromA1Text, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { CellKind, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { SheetContext } from "../context/SheetContext.ts";
import { filterConditionsOf, hasFilterCondition } from "../lines/filteredRows.ts";
import { findWholeFilterRange } from "../tables/extendTables.ts";
import type { FilterLocation } from "./autoFilter.ts";
import { ColumnCells, PICTURE_TEXT } from "./ColumnCells.ts";
import { type FilterColumnModel, toFilterColumnModel } from "./FilterColumnModel.ts";
import { rowTestOf } from "./rowTestOf.ts";
import { rowsBelowHeader } from "./setVisibleRows.ts";

/** The filter of a sheet or of a table. */
export interface SheetFilter {
  readonly place: FilterLocation;
  /** Includes the header row. Never contains -1. */
  readonly range: Range;
  /** The columns with a condition, and those without a button, relative to the first column. */
  readonly filtered: ReadonlySet<number>;
  readonly withoutButton: ReadonlySet<number>;
}

/** A value of the column. Values that only differ in case are the same. */
export interface FilterValue {
  /** As in the conditions of a column. Empty for empty cells. */
  readonly text: string;
  readonly label: string;
  /** Whether the value represents all pictures in cells. It has no label. */
  readonly isPicture?: boolean;
  /** The number of rows with this value that the conditions of other columns don't hide. */
  readonly count: number;
  /** Whether the current condition of the column includes the value. */
  readonly isChosen: boolean;
}

export interface FilterColor {
  /** As "#RRGGBB". `undefined` for cells without a colour. */
  readonly color?: string;
  readonly count: number;
}

type ValueType = "date" | "number" | "text";

/** The choices for filtering a column. */
export interface FilterColumnChoices {
  readonly values: readonly FilterValue[];
  /** Empty if all cells have the same colour. */
  readonly fillColors: readonly FilterColor[];
  readonly fontColors: readonly FilterColor[];
  /** The most frequent type of value. `undefined` for an empty column. */
  readonly dominantType?: ValueType;
  readonly hasNumber: boolean;
  readonly hasDate: boolean;
  /** The current condition, without the list of values. */
  readonly condition: FilterColumnModel;
}

export function filtersOf(model: SpreadsheetModel, sheet: number): SheetFilter[] {
  const worksheet = model.worksheet[sheet]!;
  const toFilter = (filter: PartNode<"s:CT_AutoFilter"> | undefined, tableIndex?: number): SheetFilter[] => {
    const range = fromA1Text(filter?.ref ?? "");
    const columnsWith = (test: (column: PartNode<"s:CT_FilterColumn">) => boolean) =>
      new Set(filter!.filterColumn.filter(test).map(({ colId = 0 }) => colId));
    return range
      ? [
          {
            place: { sheet, tableIndex },
            range: limitRangeToGrid(range),
            filtered: columnsWith(hasFilterCondition),
            withoutButton: columnsWith(({ hiddenButton, showButton }) => !!hiddenButton || showButton === false),
          },
        ]
      : [];
  };
  return [
    ...toFilter(worksheet.autoFilter),
    ...worksheet.tableParts.tablePart.flatMap(({ table }, index) => toFilter(table?.autoFilter, index)),
  ];
}

/** Reads the choices of a column. `column` is relative to the first one of the filter. */
export function readFilterColumn(
  model: SpreadsheetModel,
  host: SheetContext,
  { sheet, tableIndex }: FilterLocation,
  column: number,
): FilterColumnChoices {
  const worksheet = model.worksheet[sheet]!;
  const filter =
    tableIndex === undefined ? worksheet.autoFilter : worksheet.tableParts.tablePart[tableIndex]!.table!.autoFilter!;
  const range =
    tableIndex === undefined ? findWholeFilterRange(model, sheet)! : limitRangeToGrid(fromA1Text(filter.ref!)!);
  const rows = rowsBelowHeader(worksheet, range);
  const cellsOf = (col: number) => new ColumnCells(model, host, sheet, range[1] + col, rows);
  const conditions = filterConditionsOf(filter);
  const others = conditions
    .filter(({ colId = 0 }) => colId !== column)
    .map((other) => rowTestOf(cellsOf(other.colId ?? 0), other));
  const own = conditions.find(({ colId = 0 }) => colId === column);
  const cells = cellsOf(column);
  const passes = own ? rowTestOf(cells, own) : () => true;

  /** Filters contain the English names of errors and booleans. */
  const labelOf = ([, row, col]: CellPath, text: string) => {
    const kind = worksheet.sheetData.kindAt(row, col);
    const isNamed = kind === CellKind.Boolean || kind === CellKind.Error;
    return isNamed ? host.displayedText(model, [sheet, row, col]) : text;
  };
  const values = new Map<string, Draft>();
  const colors = { fill: new Map<string | undefined, number>(), font: new Map<string | undefined, number>() };
  const counts = { date: 0, number: 0, text: 0 };
  let last: CellPath | undefined;
  for (let row = rows[0]; row <= rows[1]; row++) {
    const cell = cells.cellOf(row);
    const isShown = others.every((test) => test(row));
    const text = cells.textAt(row);
    const key = foldCase(text);
    let value = values.get(key);
    if (!value) {
      const isPicture = text === PICTURE_TEXT;
      const label = isPicture ? "" : labelOf(cell, text);
      value = { text, label, isPicture, count: 0, isChosen: passes(row), number: cells.numberAt(row) };
      values.set(key, value);
    }
    if (isShown) value.count++;

    if (isShown) {
      const fill = cells.fillColorAt(row);
      colors.fill.set(fill, (colors.fill.get(fill) ?? 0) + 1);
      for (const font of cells.fontColorsAt(row)) colors.font.set(font, (colors.font.get(font) ?? 0) + 1);
    }
    if (cell !== last && text) counts[value.number === undefined ? "text" : cells.isDateAt(row) ? "date" : "number"]++;
    last = cell;
  }
  const types = (Object.keys(counts) as ValueType[]).filter((type) => counts[type]);
  return {
    values: sorted([...values.values()], host.locale),
    fillColors: toColors(colors.fill),
    fontColors: toColors(colors.font),
    dominantType: types.sort((a, b) => counts[b] - counts[a])[0],
    hasNumber: counts.number + counts.date > 0,
    hasDate: counts.date > 0,
    condition: own ? { ...toFilterColumnModel(model, own, range), matchFilter: undefined } : { column },
  };
}

type Draft = { -readonly [Field in keyof FilterValue]: FilterValue[Field] } & { number: number | undefined };

/** Sorts numbers first, then text, pictures, and empty cells last. */
function sorted(values: readonly Draft[], locale: string): FilterValue[] {
  const compare = createTextComparer(locale);
  const numbers = values.filter(({ number }) => number !== undefined);
  const texts = values.filter(({ number, text, isPicture }) => number === undefined && text && !isPicture);
  return [
    ...numbers.sort((a, b) => a.number! - b.number!),
    ...texts.sort((a, b) => compare(a.text, b.text)),
    ...values.filter(({ isPicture }) => isPicture),
    ...values.filter(({ number, text }) => number === undefined && !text),
  ];
}

function toColors(counts: ReadonlyMap<string | undefined, number>): FilterColor[] {
  if (counts.size < 2) return [];
  return [...counts].map(([hex, count]) => ({ color: hex && `#${hex}`, count }));
}
