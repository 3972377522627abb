import { isValidGrid, readSectionSetup } from "@zorvy/mapper";
import { sum } from "@zorvy/utils";
import {
  findAncestor,
  findHeaderFooterOwner,
  type ModelTreeNode,
  SectionIdentity,
  type SectionNode,
  type TableNode,
} from "@zorvy/zizove";
import { cellOf } from "./TableRect.ts";

/**
 * How wide the text is among which a block or a leaf stands: that of its cell, of its section's narrowest column, or of
 * a header's page. It doesn't wait for the layout.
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
  const { columns, width, left, right } = pageSetupAround(node);
  return node.closestRoot.isRoot ? Math.min(...columns.map((column) => column.width)) : width - left - right;
}

/** The widths of a table's columns. Nothing where the file leaves them to the layout. */
export function soundGridOf({ grid, meta }: TableNode): readonly number[] | undefined {
  return grid && isValidGrid(grid, meta.colsCount) ? grid : undefined;
}

/** The paper, margins and columns of the section in which a node stands, or whose header or footer it stands in. */
export function pageSetupAround(node: ModelTreeNode): ReturnType<typeof readSectionSetup> {
  const section = findAncestor(node, SectionIdentity.is) ?? findHeaderFooterOwner(node.closestRoot)?.section;
  return readSectionSetup((section ?? node.root.lastChild) as SectionNode, undefined);
}
