import { clamp, sum } from "@zorvy/utils";
import { type Snapshot, TableCellIdentity, TableIdentity, TableRowIdentity } from "@zorvy/zizove";
import { CELL_MARGIN } from "../../tables/structure/grid.ts";
import { isParagraph, newParagraph } from "../Fragment.ts";
import { cellParagraph } from "./readFormatting.ts";

/** The maximum that other applications open. */
const MAX_TABLE_COLUMNS = 63;

/** A table cell as defined in HTML. */
export interface HtmlCell {
  readonly blocks: Snapshot[];
  readonly colSpan: number;
  /** 0 means up to the end of the table. */
  readonly rowSpan: number;
  readonly width: number | undefined;
  /** The part of `width` that is padding at the sides. */
  readonly padding: number;
  readonly tcPr: Snapshot;
}

/** The total width of the columns from `start` up to, but excluding, `end`. */
interface ColumnSpanWidth {
  readonly start: number;
  readonly end: number;
  readonly width: number;
}

/** Creates a table with a cell at each position of its grid. `columnWidths` come from the `col` elements. */
export function buildTable(rows: readonly HtmlCell[][], columnWidths: readonly (number | undefined)[]): Snapshot {
  const matrix: Snapshot[][] = rows.map(() => []);
  const ranges: ColumnSpanWidth[] = columnWidths.flatMap((width, start) =>
    width ? { start, end: start + 1, width } : [],
  );
  // How much each column must grow so that the text keeps its width with our cell margins.
  const missingMargins: number[] = [];
  for (const [top, cells] of rows.entries()) {
    const row = matrix[top]!;
    let start = 0;
    let last: Snapshot | undefined;
    for (const { blocks, colSpan, rowSpan, width, padding, tcPr } of cells) {
      while (row[start]) start++;
      if (start >= MAX_TABLE_COLUMNS) {
        (last ?? row[0]!).children.push(...blocks);
        continue;
      }
      let end = start + 1;
      while (end < Math.min(start + colSpan, MAX_TABLE_COLUMNS) && !row[end]) end++;
      const bottom = clamp(top + (rowSpan || rows.length), top + 1, rows.length);
      for (let y = top; y < bottom; y++) {
        for (let x = start; x < end; x++) {
          matrix[y]![x] = { ...newCell(tcPr), colSpan: x > start ? 0 : 1, rowSpan: x === start && y > top ? 0 : 1 };
        }
      }
      (last = row[start]!).children = blocks;
      if (width) ranges.push({ start, end, width });
      missingMargins[start] = Math.max(missingMargins[start] ?? 0, 2 * CELL_MARGIN - padding);
    }
  }
  const count = matrix.reduce((most, { length }) => Math.max(most, length), 1);
  const children = matrix.map((row) => {
    const cells = Array.from({ length: count }, (_, x) => row[x] ?? newCell({}));
    for (const { children } of cells) if (!isParagraph(children.at(-1))) children.push(emptyParagraph());
    return { _typeName: TableRowIdentity._typeName, children: cells };
  });
  const grid = solveColumnWidths(ranges, count)?.map((width, column) => width + (missingMargins[column] ?? 0));
  return { _typeName: TableIdentity._typeName, grid, children };
}

function emptyParagraph(): Snapshot {
  return { ...newParagraph(), styles: { ownStyles: { pPr: cellParagraph } } };
}

function newCell(tcPr: Snapshot): Snapshot {
  return { _typeName: TableCellIdentity._typeName, styles: { ownStyles: { tcPr } }, children: [] };
}

/** Returns the column widths, or `undefined` unless the cells determine all of them. */
function solveColumnWidths(ranges: readonly ColumnSpanWidth[], count: number): number[] | undefined {
  const widths = Array<number>(count).fill(0);
  for (const { start, end, width } of ranges) if (end === start + 1 && start < count) widths[start] = width;
  const spanning = [...new Map(ranges.map((range) => [`${range.start} ${range.end}`, range])).values()];
  for (let isFound = true; isFound; ) {
    isFound = false;
    for (const { start, end, width } of spanning) {
      const known = widths.slice(start, end);
      const rest = width - sum(known);
      if (known.filter((width) => !width).length !== 1 || rest <= 0) continue;
      widths[start + known.indexOf(0)] = rest;
      isFound = true;
    }
  }
  return widths.every(Boolean) ? widths : undefined;
}
