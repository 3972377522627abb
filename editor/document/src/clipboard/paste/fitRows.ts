import type { Snapshot, TableNode } from "@zorvy/zizove";
import { availableWidth, validGridOf } from "../../positions/availableWidth.ts";
import { visibleCellsIn } from "../../positions/TableRect.ts";
import { divideColumns } from "../../tables/structure/columns.ts";
import { MIN_COLUMN_WIDTH } from "../../tables/structure/grid.ts";

/**
 * Adapts copied rows to a table that they are inserted into, within a command. If they have as many cells as the row
 * `model`, they get its column widths; otherwise they keep their own proportions. The appearance of existing rows
 * doesn't change. Returns the copy with a cell for each column.
 */
export function fitRows(copied: Snapshot, table: TableNode, model: number): Snapshot {
  const { colsCount } = table.meta;
  const widths = validGridOf(table) ?? Array<number>(colsCount).fill(availableWidth(table) / colsCount);
  const tableEnds = endsOf(widths.slice(0, colsCount));
  const rows = cellsOf(copied);
  const starts = startsIn(rows);
  const areas = visibleCellsIn({ table, rows: [model, model], columns: [0, colsCount - 1] });
  const ends =
    areas.length === starts.length
      ? areas.map(({ gridColumn, columns }) => tableEnds[gridColumn + columns - 1]!)
      : alignEnds(endsOfCopied(copied, starts), tableEnds);
  const allEnds = [...new Set([...tableEnds, ...ends])].sort((a, b) => a - b);
  const partsOf = (some: readonly number[]) =>
    some.map((last, index) => {
      const first = some[index - 1] ?? 0;
      const inner = allEnds.filter((end) => end > first && end <= last);
      return inner.map((end, at) => end - (inner[at - 1] ?? first));
    });
  divideColumns(table, partsOf(tableEnds));
  const parts = partsOf(ends);
  const children = rows.map((row) => ({
    children: starts.flatMap((start, index) =>
      parts[index]!.map((_, at) => (at ? { colSpan: 0 } : (row[start] ?? {}))),
    ),
  }));
  return { ...copied, children };
}

/** Returns the cells of a copied table by row. The columns that a row skips at its start are `undefined`. */
export function cellsOf({ children: rows }: Snapshot): (Snapshot | undefined)[][] {
  return rows.map(({ styles, children }: Snapshot) => [
    ...Array(styles?.ownStyles?.trPr?.gridBefore ?? 0),
    ...children,
  ]);
}

export function copiedColumnCountOf(copied: Snapshot): number {
  return cellsOf(copied).reduce((most, row) => Math.max(most, row.length), 1);
}

/**
 * Returns the columns in which a cell or gap begins in any row. Other columns only exist for rows that weren't copied.
 */
function startsIn(rows: (Snapshot | undefined)[][]): number[] {
  const width = Math.max(...rows.map(({ length }) => length));
  const isStart = (column: number) =>
    rows.some((row) => (row[column] ? row[column].colSpan !== 0 : !column || row[column - 1]));
  return [...Array(width).keys()].filter(isStart);
}

/** Returns the right edges of the copied columns that begin at `starts`. */
function endsOfCopied(copied: Snapshot, starts: readonly number[]): number[] {
  const count = copiedColumnCountOf(copied);
  const ends = endsOf(copied.grid?.length >= count ? copied.grid : Array(count).fill(1));
  return [...starts.slice(1), count].map((next) => ends[next - 1]!);
}

/**
 * Scales column edges to the width of a table, and moves them to nearby edges of the table so that no column gets too
 * narrow.
 */
function alignEnds(wanted: readonly number[], tableEnds: readonly number[]): number[] {
  const scale = tableEnds.at(-1)! / wanted.at(-1)!;
  const ends = wanted.map((end) => end * scale);
  for (const tableEnd of tableEnds) {
    const distances = ends.map((end) => Math.abs(end - tableEnd));
    const least = Math.min(...distances);
    if (least < MIN_COLUMN_WIDTH) ends[distances.indexOf(least)] = tableEnd;
  }
  return ends;
}

/** Returns increasing positions, even if the file has columns without a width. */
function endsOf(widths: readonly number[]): number[] {
  let end = 0;
  return widths.map((width) => (end += Math.max(width, 1)));
}
