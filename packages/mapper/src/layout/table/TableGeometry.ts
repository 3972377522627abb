import type { EffectiveCellMeta, TableCellNode, TableNode } from "@zorvy/zizove";
import type { LayoutChanges } from "../document/LayoutChanges.ts";
import type { TableLayout } from "../PageLayout.ts";
import { findColumnWidths, MAX_SAMPLED_ROWS } from "./columnWidths.ts";
import type { ContentWidthRange } from "./findCellWidthRange.ts";

/** The data that all rows of a table share, as plain values that can be compared quickly. */
export interface TableGeometry {
  /** The left edge of the table, relative to the surrounding text. */
  readonly x: number;
  readonly alignment: TableLayout["alignment"];
  /** The positions of the column boundaries, relative to the left edge of the table. */
  readonly edges: readonly number[];
  /** How far the table extends to the left of its indent. */
  readonly overhang: number;
  /** The number of header rows, which are repeated on each page. */
  readonly headerCount: number;
}

/**
 * From this compatibility mode on, the indent determines the left edge of the table. In older files, it determines the
 * start of the text in the first cell.
 */
const EDGE_AT_INDENT = 15;

export function findTableGeometry(
  table: TableNode,
  available: number,
  isNested: boolean,
  { compatibility }: LayoutChanges,
  needOf: (cell: TableCellNode) => ContentWidthRange,
): TableGeometry {
  const matrix = table.effectiveMatrix;
  const first = matrix[0]?.[0]?.positionNode;
  const hangsOver = first && !isNested && compatibility.mode < EDGE_AT_INDENT;
  const { start: overhang, end } = hangsOver ? first.tcMar : { start: 0, end: 0 };
  const edges = [0];
  for (const width of findColumnWidths(table, available + overhang + end, needOf)) {
    edges.push(edges.at(-1)! + Math.max(0, width));
  }
  const free = available - edges.at(-1)!;
  const { position } = table;
  const asked = position ? position.tblpXSpec : (first?.tableRow?.jc ?? table.styles.getTableStyle("jc"));
  const indent = position ? Math.min(position.tblpX ?? 0, Math.max(0, free)) : table.indent;
  const alignment = asked === "center" ? asked : asked === "end" || asked === "right" ? "end" : "start";
  const x = alignment === "center" ? free / 2 : alignment === "end" ? free + end : indent - overhang;
  return { x, alignment, edges, overhang, headerCount: isNested ? 0 : countHeaders(matrix) };
}

/** Returns 0 if all rows are header rows. */
function countHeaders(matrix: readonly (readonly EffectiveCellMeta[])[]): number {
  const count = matrix
    .slice(0, MAX_SAMPLED_ROWS)
    .findIndex(([position]) => position?.positionNode.tableRow?.styles.getTableRowStyle("tblHeader") !== true);
  return Math.max(0, count);
}
