import type { EffectiveCellMeta, TableNode } from "@zorvy/zizove";
import type { Changes } from "../document/Changes.ts";
import type { TableLayout } from "../PageLayout.ts";
import type { ParagraphStore } from "../paragraph/ParagraphStore.ts";
import { findColumnWidths, SAMPLED_ROWS } from "./columnWidths.ts";

/** What all rows of a table have in common: plain values, to see at once whether they have changed. */
export interface TableGeometry {
  /** Where the table begins, from the left of the text around it. */
  readonly x: number;
  readonly alignment: TableLayout["alignment"];
  /** Where each column begins, from the left of the table, and where the last one ends. */
  readonly edges: readonly number[];
  /** How far the table stands left of its indent. */
  readonly overhang: number;
  /** The rows at the top that head each of the table's pages. */
  readonly headerCount: number;
}

/**
 * From this generation of files on, the edge of a table stands at its indent. Before, the text of its first cell did.
 */
const EDGE_AT_INDENT = 15;

export function findTableGeometry(
  { changes, paragraphs }: { readonly changes: Changes; readonly paragraphs: ParagraphStore },
  table: TableNode,
  available: number,
  isNested: boolean,
): TableGeometry {
  const matrix = table.effectiveMatrix;
  const first = matrix[0]?.[0]?.positionNode;
  const hangsOver = first && !isNested && changes.compatibility.mode < EDGE_AT_INDENT;
  const { start: overhang, end } = hangsOver ? first.tcMar : { start: 0, end: 0 };
  const edges = [0];
  for (const width of findColumnWidths(table, available + overhang + end, paragraphs)) {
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

/** A table that is all header has none. */
function countHeaders(matrix: readonly (readonly EffectiveCellMeta[])[]): number {
  const count = matrix
    .slice(0, SAMPLED_ROWS)
    .findIndex(([place]) => place?.positionNode.tableRow?.styles.getTableRowStyle("tblHeader") !== true);
  return Math.max(0, count);
}
