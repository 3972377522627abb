import { createTextComparer } from "@zorvy/i18n";
import type { Range } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { ColumnCells, TEXT_COLOR } from "../filters/ColumnCells.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

/** Sorts by values, or by the colour of cells or text. */
export type SortOrder =
  | { readonly descending: boolean }
  /** Rows with the colour `first`, as "#RRGGBB", come first. Without it, rows are grouped by colour. */
  | { readonly color: "cellColor" | "fontColor"; readonly first?: string };

/** The sort key of a row. Keys with different ranks are sorted by rank, regardless of their values. */
interface Key {
  readonly row: number;
  readonly rank: number;
  readonly value: number | string;
}

const BLANK = 4;
const RANKS: Readonly<Partial<Record<CellKind, number>>> = {
  [CellKind.Number]: 0,
  [CellKind.Boolean]: 2,
  [CellKind.Error]: 3,
  [CellKind.Blank]: BLANK,
  [CellKind.None]: BLANK,
};
const TEXT = 1;

/** Sorts rows by one of their columns. The sort is stable. */
export function orderRows(
  context: InstructionContext,
  sheet: number,
  column: number,
  rows: readonly number[],
  order: SortOrder,
): number[] {
  const keys =
    "color" in order ? colorKeys(context, sheet, column, rows, order) : valueKeys(context.model, sheet, column, rows);
  const direction = "descending" in order && order.descending ? -1 : 1;
  const compare = createTextComparer(context.host.locale);
  keys.sort((a, b) => {
    if (a.rank !== b.rank) return (a.rank - b.rank) * (a.rank === BLANK || b.rank === BLANK ? 1 : direction);
    if (a.value === b.value) return 0;
    return (typeof a.value === "string" ? compare(a.value, b.value as string) : a.value - Number(b.value)) * direction;
  });
  return keys.map(({ row }) => row);
}

/** An empty text counts as an empty cell, because formulas can't return one. */
function valueKeys(model: SpreadsheetModel, sheet: number, column: number, rows: readonly number[]): Key[] {
  const worksheet = model.worksheet[sheet]!;
  const { sheetData } = worksheet;
  const span: Range = [rows[0]!, column, rows.at(-1)!, column];
  const roots = new Map(
    mergeIndexOf(worksheet)
      .search(span)
      .map(({ range }) => [range[0], range[1]]),
  );
  return rows.map((row) => {
    const col = roots.get(row) ?? column;
    const rank = RANKS[sheetData.kindAt(row, col)] ?? TEXT;
    if (rank === BLANK) return { row, rank, value: 0 };
    if (rank !== TEXT) return { row, rank, value: rank === RANKS[CellKind.Error] ? 0 : sheetData.numberAt(row, col) };
    const value = storedTextAt(model, [sheet, row, col]);
    return value ? { row, rank, value } : { row, rank: BLANK, value: 0 };
  });
}

function colorKeys(
  { model, host }: InstructionContext,
  sheet: number,
  column: number,
  rows: readonly number[],
  { color: kind, first }: Extract<SortOrder, { color: string }>,
): Key[] {
  const cells = new ColumnCells(model, host, sheet, column, [rows[0]!, rows.at(-1)!]);
  const isFill = kind === "cellColor";
  const wanted = first?.slice(-6).toUpperCase();
  // Cells without a colour come last.
  const places = new Map<string | undefined, number>([[isFill ? undefined : TEXT_COLOR, rows.length]]);
  return rows.map((row) => {
    const colors = isFill ? [cells.fillColorAt(row)] : cells.fontColorsAt(row);
    if (wanted) return { row, rank: 0, value: colors.includes(wanted) ? 0 : 1 };
    const color = colors.length > 1 ? colors.join() : colors[0];
    if (!places.has(color)) places.set(color, places.size);
    return { row, rank: 0, value: places.get(color)! };
  });
}
