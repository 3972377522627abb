import { sum } from "@zorvy/utils";
import { type EffectiveCellMeta, type TableCellNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import { firstBlock, nextBlock } from "../flow/blocks.ts";
import type { ParagraphStore } from "../paragraph/ParagraphStore.ts";
import { wordAt } from "../paragraph/words.ts";

/** So many rows decide the widths of a table without a grid. Its first page doesn't wait for thousands more. */
export const SAMPLED_ROWS = 50;

/** Programs that leave the widths to the reader write grids of columns narrower than this. */
const LEAST_COLUMN = 8;

/** Files count shares in 5,000ths, and these are read like any length, 15 to a pixel. */
const WHOLE = 5000 / 15;

/** The widths between which content is worth laying out: that of its longest word, and that of its longest paragraph. */
interface Need {
  least: number;
  most: number;
}

/**
 * The widths of a table's columns. Files name them as the last program fitted them to the content. Only where they don't
 * is that done here.
 */
export function findColumnWidths(table: TableNode, available: number, paragraphs: ParagraphStore): readonly number[] {
  const asked = table.styles.getTableStyle("tblW");
  const width = resolveWidth(asked, available);
  const grid = table.getGrid() ?? [];
  const count = table.effectiveColsCount;
  if (grid.length >= count && sum(grid) >= count * LEAST_COLUMN) {
    return width && asked?.type === "pct" ? scale(grid, width) : grid;
  }
  const needs = findColumnNeeds(table, width ?? available, paragraphs);
  const least = sum(needs.map(({ least }) => least));
  const most = sum(needs.map(({ most }) => most));
  const total = width ?? Math.min(most, available);
  if (total > least && total < most) {
    return needs.map((need) => need.least + ((need.most - need.least) * (total - least)) / (most - least));
  }
  return scale(
    needs.map((need) => (total <= least ? need.least : need.most)),
    total,
  );
}

/** The columns of the grid that a row leaves empty before its first cell. */
export function columnsBefore([place]: readonly EffectiveCellMeta[]): number {
  return Math.max(0, place?.positionNode.tableRow?.styles.getTableRowStyle("gridBefore") ?? 0);
}

function resolveWidth(width: TableCellNode["preferredWidth"], whole: number): number | undefined {
  if (!width?.w || width.w < 0 || width.type === "auto" || width.type === "nil") return undefined;
  return width.type === "pct" ? (whole * width.w) / WHOLE : width.w;
}

function scale(widths: readonly number[], total: number): number[] {
  const factor = total / sum(widths);
  return widths.map((width) => width * factor);
}

function findColumnNeeds(table: TableNode, width: number, paragraphs: ParagraphStore): Need[] {
  const isFixed = table.styles.getTableStyle("tblLayout") === "fixed";
  const needs = Array.from({ length: table.effectiveColsCount }, () => ({ least: 1, most: 1 }));
  const places = table.effectiveMatrix.slice(0, SAMPLED_ROWS).flatMap((row) => row.filter((place) => place.isVisible));
  // A merged cell only adds what its columns lack after those that have one to themselves.
  for (const { positionNode: cell, colIndex, columns } of places.sort((a, b) => a.columns - b.columns)) {
    const asked = resolveWidth(cell.preferredWidth, width);
    const need = isFixed && asked ? { least: asked, most: asked } : findCellNeed(cell, paragraphs);
    if (asked) need.most = Math.max(asked, need.least);
    else if (cell.styles.getTableCellStyle("noWrap")) need.least = need.most;
    const covered = needs.slice(colIndex, colIndex + columns);
    for (const key of ["least", "most"] as const) {
      const lack = Math.max(0, need[key] - sum(covered.map((column) => column[key])));
      for (const column of covered) column[key] += lack / covered.length;
    }
  }
  return needs.map(({ least, most }) => ({ least, most: Math.max(least, most) }));
}

/** The room that the content of a cell asks for along its lines, with the margins. */
export function findCellNeed(cell: TableCellNode, paragraphs: ParagraphStore): Need {
  let least = 0;
  let most = 0;
  for (let block = firstBlock(cell); block; block = nextBlock(block)) {
    if (TableIdentity.is(block)) {
      least = Math.max(least, sum(block.getGrid() ?? []));
      most = Math.max(most, least || Number.MAX_SAFE_INTEGER);
      continue;
    }
    const paragraph = paragraphs.read(block);
    const { text, format } = paragraph;
    const indents = Math.max(0, format.start + format.end + Math.max(0, format.firstLine));
    let length = indents;
    for (let at = 0; at < text.length; ) {
      const { width, space, to } = wordAt(paragraph, at);
      at = to;
      least = Math.max(least, indents + width);
      length += width + space;
    }
    most = Math.max(most, length);
  }
  const { start, end } = cell.tcMar;
  // One pixel more keeps a border or a rounding from taking the last letter's room.
  return { least: least + start + end + 1, most: most + start + end + 1 };
}
