import { readSectionSetup } from "@zorvy/mapper";
import { sum } from "@zorvy/utils";
import {
  findAncestor,
  findHeaderFooterOwner,
  type ModelTreeNode,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { soundGridOf } from "./structure/grid.ts";
import { cellOf } from "./TableRect.ts";

/**
 * How wide the text is among which a block or a leaf stands: that of its cell, of its section's narrowest column, or of a
 * header's page. It doesn't wait for the layout.
 */
export function availableWidth(node: ModelTreeNode): number {
  const cell = cellOf(node.parent!);
  if (cell) {
    const table = cell.table!;
    const { gridColumn, columns } = cell.meta!.origin;
    const { start, end } = cell.tcMar;
    const widths = soundGridOf(table)?.slice(gridColumn, gridColumn + columns);
    return (widths ? sum(widths) : (availableWidth(table) * columns) / table.meta.colsCount) - start - end;
  }
  const section = findAncestor(node, SectionIdentity.is) as SectionNode | undefined;
  if (section) return Math.min(...readSectionSetup(section, undefined).columns.map(({ width }) => width));
  const owner = findHeaderFooterOwner(node.closestRoot)?.section ?? (node.root.lastChild as SectionNode);
  const { width, left, right } = readSectionSetup(owner, undefined);
  return width - left - right;
}
