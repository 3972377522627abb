import { copyToRow, referenceTransformForSorting, SameRowFormulas, SheetNames, SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  MAX_COLUMNS,
  type Range,
  type RangePath,
  rangeOf,
  type Span,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import {
  CellStore,
  createFromObject,
  inheritedStyleAt,
  type PartNode,
  rowStyleOf,
  type WorksheetNode,
} from "@zorvy/workbook";
import { type MergedRange, mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { findSubtotalGroups } from "../areas/subtotals.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { FilterLocation } from "../filters/autoFilter.ts";
import { ColumnCells, TEXT_COLOR } from "../filters/ColumnCells.ts";
import { findOrAddColor } from "../filters/FilterColumnModel.ts";
import { EditedField } from "../following/EditedField.ts";
import { subtractSpans } from "../lines/spans.ts";
import { unmergeCells } from "../merges/unmergeCells.ts";
import { hiddenSpans } from "../sizes/setRowsColumnsVisibility.ts";
import { areEquivalentItems } from "../styles/findOrAdd.ts";
import { extendFilter } from "../tables/extendTables.ts";
import { moveWithRows } from "./moveWithRows.ts";
import { orderRows, type SortOrder } from "./orderRows.ts";
import { requireSortable } from "./requireSortable.ts";

export interface Sorting {
  /** The cells to sort, without a header row. */
  readonly area: RangePath;
  /** The index of the column on the sheet. */
  readonly column: number;
  readonly order: SortOrder;
  /** The filter or table that contains the area. Adjacent columns can be sorted with it. */
  readonly place?: FilterLocation;
}

/**
 * Sorts rows with their formats, links, comments and drop-down lists. Formulas still refer to their own row. Hidden
 * rows stay in place, because users couldn't tell which rows are hidden afterwards. Subtotals also stay in place, and
 * each group is sorted separately. Ranges that are merged across rows are unmerged: `mergesSplitBySorting` returns them
 * in advance.
 */
export function sortRows(
  context: InstructionContext,
  { area: path, column, order, place }: Sorting,
): Result<undefined, "array-in-sort" | "tears-table" | "tears-pivot-table"> {
  const [sheet] = path;
  const used = context.worksheet(sheet).sheetData.usedArea;
  const area = used && intersectRanges(limitRangeToGrid(rangeOf(path)), [0, 0, used[2], MAX_COLUMNS - 1]);
  if (!area) return ok();
  const allowed = requireSortable(context.model, [sheet, ...area]);
  if (!allowed.ok) return allowed;

  if (place && place.tableIndex === undefined) extendFilter(context, sheet);
  unmergeCells(
    context,
    mergesSplitBySorting(context.worksheet(sheet), area).map(({ range }) => [sheet, ...range]),
  );
  const groups = findSubtotalGroups(context.model, sheet, area);
  const grouped = groups.map((span) => visibleRows(context.worksheet(sheet), span));
  const rows = grouped.flat();
  if (!rows.length) return ok();
  const sources = grouped.flatMap((own) => orderRows(context, sheet, column, own, order));
  const places = new Map(sources.map((from, at) => [from, rows[at]!]));
  const moves = new Map([...places].filter(([from, to]) => from !== to));
  if (moves.size) {
    writeSortedCells(context, sheet, area, moves, places);
    moveWithRows(context, sheet, area, moves);
  }
  // Other programs would include the subtotals when they repeat the sort.
  if (groups.length === 1) recordSorting(context, sheet, area, { column, order, place }, rows[0]!);
  return ok();
}

/**
 * Returns the merged ranges that sorting would split. Those within a single row move with it, and those in hidden rows
 * stay.
 */
export function mergesSplitBySorting(worksheet: WorksheetNode, area: Range): MergedRange[] {
  const merges = mergeIndexOf(worksheet)
    .search(area)
    .filter(({ range }) => range[0] !== range[2] || !containsRange(limitRangeToGrid(area), range));
  const hidden = merges.length ? hiddenSpans(worksheet, "rows") : [];
  return merges.filter(({ range: [top, , bottom] }) => subtractSpans([top, bottom], hidden).length > 0);
}

function visibleRows(worksheet: WorksheetNode, [top, bottom]: Span): number[] {
  const rows: number[] = [];
  for (const [first, last] of subtractSpans([top, bottom], hiddenSpans(worksheet, "rows")))
    for (let row = first; row <= last; row++) rows.push(row);
  return rows;
}

function writeSortedCells(
  context: InstructionContext,
  sheet: number,
  area: Range,
  moves: ReadonlyMap<number, number>,
  places: ReadonlyMap<number, number>,
): void {
  const worksheet = context.worksheet(sheet);
  const { sheetData } = worksheet;
  const cells = CellStore.fork(sheetData.slice(area));
  const follow = referenceTransformForSorting([sheet, ...area], SheetNames.of(context.model));
  const ownRows = new SameRowFormulas();
  const hasRowStyles = [...moves.keys()].some((row) => rowStyleOf(sheetData.rowProperties(row)) !== undefined);
  for (let col = area[1]; col <= Math.min(area[3], sheetData.usedArea![3]); col++) {
    for (const [from, to] of moves) {
      if (hasRowStyles && !sheetData.kindAt(from, col))
        cells.setCell(to, col, { s: inheritedStyleAt(worksheet, from, col) });
      else copyToRow(cells, to, col, sheetData, from, follow, ownRows);
    }
  }
  const merges = mergeIndexOf(worksheet)
    .search(area)
    .filter(({ range }) => moves.has(range[0]));
  context.add({
    t: SheetOp.UpdateCells,
    path: [sheet, ...area],
    rows: cells,
    movedRows: [...places],
    ...(merges.length && {
      mergedCellsToDelete: merges.map(({ ref }) => ({ ref })),
      mergedCellsToInsert: merges.map(({ range: [row, left, , right], index }) => {
        const to = moves.get(row)!;
        return { ref: toA1Text([to, left, to, right]), index };
      }),
    }),
  });
}

/** Saves the sort column in the file. For a filter or table, this must be one of its own columns. */
function recordSorting(
  context: InstructionContext,
  sheet: number,
  area: Range,
  { column, order, place }: Omit<Sorting, "area">,
  firstRow: number,
): void {
  const table = place?.tableIndex === undefined ? [] : ["tableParts", "tablePart", place.tableIndex, "table"];
  const holder = place && !table.length ? ["autoFilter"] : table;
  const list =
    place && fromA1Text(new EditedField<string>(context, ["worksheet", sheet, ...holder, "ref"]).value ?? "");
  const sorted = list ? intersectRanges(area, limitRangeToGrid(list)) : area;
  if (!sorted || column < sorted[1] || column > sorted[3]) return;
  const state = new EditedField<PartNode<"s:CT_SortState"> | undefined>(context, [
    "worksheet",
    sheet,
    ...holder,
    "sortState",
  ]);
  const ref = toA1Text([area[0], column, area[2], column]);
  const condition =
    "color" in order
      ? {
          ref,
          sortBy: order.color,
          dxfId: findOrAddColor(context, firstColor(context, [sheet, firstRow, column], order)),
        }
      : { ref, descending: order.descending || undefined };
  const next = createFromObject("s:CT_SortState", { ref: toA1Text(sorted), sortCondition: [condition] });
  if (!areEquivalentItems(state.value, next)) state.set(next);
}

/** Returns the colour of the first row. */
function firstColor(
  context: InstructionContext,
  [sheet, top, column]: CellPath,
  { color: kind, first }: Extract<SortOrder, { color: string }>,
): string | undefined {
  const cells = new ColumnCells(context.model, context.host, sheet, column, [top, top]);
  if (kind === "cellColor") return cells.fillColorAt(top);
  const colors = cells.fontColorsAt(top);
  const color = colors.find((other) => other === first?.slice(-6).toUpperCase()) ?? colors[0];
  return color === TEXT_COLOR && cells.hasAutomaticColor(top) ? undefined : color;
}
