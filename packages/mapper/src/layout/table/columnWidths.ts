import { sum } from "@zorvy/utils";
import type { EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import type { ParagraphCache } from "../paragraph/ParagraphCache.ts";
import { cellMarginsOf, cellTextDirectionOf, countColumnsBefore } from "./cellFrame.ts";
import { type ContentWidthRange, findCellWidthRange } from "./findCellWidthRange.ts";

/**
 * Maximum number of rows that determine the column widths. The first page then doesn't have to wait for thousands of
 * rows.
 */
export const MAX_SAMPLED_ROWS = 50;

/**
 * Minimum average column width of a valid grid, in pixels. Programs that leave the widths to the reader write narrower
 * columns.
 */
const MIN_COLUMN_WIDTH = 8;

/**
 * Additional width for words in pixels. Other programs measure words slightly wider, and would otherwise break off the
 * last letter.
 */
const SPARE_WIDTH = 1;

/** The preferred width of a cell with rotated text, enough for one or two lines. */
const ROTATED_COLUMN_WIDTH = 32;

/**
 * The value for 100 %. Files store percentages in 5,000ths, which are read like other lengths, at 15 units per pixel.
 */
const WHOLE = 5000 / 15;

/**
 * Returns the widths of a table's columns. Files store them in a grid, as calculated by the last program. Unless the
 * widths are fixed, columns are widened for words that would be cut off. Without a valid grid, the widths are
 * calculated from the content.
 */
export function findColumnWidths(
  table: TableNode,
  available: number,
  needOf: (cell: TableCellNode) => ContentWidthRange,
): readonly number[] {
  const asked = table.styles.getTableStyle("tblW");
  const width = resolveWidth(asked, available);
  const isFixed = table.styles.getTableStyle("tblLayout") === "fixed";
  const grid = table.getGrid() ?? [];
  const count = table.effectiveColsCount;
  if (isValidGrid(grid, count)) {
    const widths = width && asked?.type === "pct" ? scale(grid, width) : grid;
    if (isFixed) return widths;
    const needs = findColumnNeeds(table, grid.length, (cell, columns) => (columns === 1 ? needOf(cell) : undefined));
    const wanted = needs.map(({ min: word }, column) => {
      const min = word > widths[column]! ? word + SPARE_WIDTH : word;
      return { min, max: Math.max(min, widths[column]!) };
    });
    const total = Math.max(sum(widths), width ?? Math.min(available, sumOfMaxima(wanted)));
    // If no widths fit all words, the author's widths are kept.
    return sumOfMinima(wanted) > total ? widths : divide(Math.min(total, sumOfMaxima(wanted)), wanted);
  }
  const needs = findColumnNeeds(table, count, (cell) => {
    const own = resolveWidth(cell.preferredWidth, width ?? available);
    if (own && isFixed) return { min: own, max: own };
    const need = needOf(cell);
    const [min, max] = [need.min + SPARE_WIDTH, need.max + SPARE_WIDTH];
    if (own) return { min, max: own };
    return { min: cell.styles.getTableCellStyle("noWrap") ? Math.min(max, available) : min, max };
  });
  return divide(width ?? Math.min(sumOfMaxima(needs), available), needs);
}

/** Whether a grid has valid widths for a number of columns. */
export function isValidGrid(grid: readonly number[], count: number): boolean {
  return grid.length >= count && sum(grid) >= count * MIN_COLUMN_WIDTH;
}

function resolveWidth(width: TableCellNode["preferredWidth"], whole: number): number | undefined {
  if (!width?.w || width.w < 0 || width.type === "auto" || width.type === "nil") return undefined;
  return width.type === "pct" ? (whole * width.w) / WHOLE : width.w;
}

/** Returns the widths for the content and the margins of a cell. */
export function findCellNeed(cell: TableCellNode, paragraphs: ParagraphCache): ContentWidthRange {
  const { start, end } = cellMarginsOf(cell, cell.effectiveTcBorders);
  const margins = start + end + 2 * (cell.tableRow?.cellSpacing ?? 0);
  if (cellTextDirectionOf(cell)) return { min: margins, max: margins + ROTATED_COLUMN_WIDTH };
  const { min, max } = findCellWidthRange(cell, paragraphs);
  return { min: min + margins, max: max + margins };
}

function findColumnNeeds(
  table: TableNode,
  count: number,
  findNeed: (cell: TableCellNode, columns: number) => ContentWidthRange | undefined,
): ContentWidthRange[] {
  const needs = Array.from({ length: count }, () => ({ min: 0, max: 1 }));
  const places: { place: EffectiveCellMeta; column: number }[] = [];
  for (const row of table.effectiveMatrix.slice(0, MAX_SAMPLED_ROWS)) {
    const before = countColumnsBefore(row, count);
    for (const position of row)
      if (position.isVisible) places.push({ place: position, column: before + position.colIndex });
  }
  // A merged cell only adds the width that its columns lack after all narrower cells.
  for (const { place: position, column } of places.sort((a, b) => a.place.columns - b.place.columns)) {
    const need = findNeed(position.positionNode, position.columns);
    if (!need) continue;
    const covered = needs.slice(column, column + position.columns);
    for (const key of ["min", "max"] as const) {
      const lack = Math.max(0, need[key] - sum(covered.map((own) => own[key])));
      for (const own of covered) own[key] += lack / covered.length;
    }
  }
  return needs.map(({ min, max }) => ({ min, max: Math.max(min, max) }));
}

/**
 * Gives each column its minimum width, and distributes the rest in proportion to the additional width that it could
 * use.
 */
function divide(total: number, needs: readonly ContentWidthRange[]): number[] {
  const least = sumOfMinima(needs);
  const most = sumOfMaxima(needs);
  if (total > least && total < most) {
    return needs.map((need) => need.min + ((need.max - need.min) * (total - least)) / (most - least));
  }
  const shares = needs.map((need) => (total < least ? need.min : need.max));
  return scale(shares, total);
}

function sumOfMinima(needs: readonly ContentWidthRange[]): number {
  return sum(needs.map(({ min: least }) => least));
}

function sumOfMaxima(needs: readonly ContentWidthRange[]): number {
  return sum(needs.map(({ max: most }) => most));
}

function scale(widths: readonly number[], total: number): number[] {
  const factor = total / sum(widths);
  return widths.map((width) => width * factor);
}
