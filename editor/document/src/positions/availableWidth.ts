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
 * Returns the width that is available to a node: that of its cell, of the narrowest column of its section, or of the
 * page of its header or footer. Doesn't depend on the layout.
 */
export function availableWidth(node: ModelTreeNode): number {
  const cell = cellOf(node.parent!);
  if (cell) {
    const table = cell.table!;
    const { gridColumn, columns } = cell.meta!.origin;
    const { start, end } = cell.tcMar;
    const widths = validGridOf(table)?.slice(gridColumn, gridColumn + columns);
    return (widths ? sum(widths) : (availableWidth(table) * columns) / table.meta.colsCount) - start - end;
  }
  const { columns, width, left, right } = pageSetupAround(node);
  return node.closestRoot.isRoot ? Math.min(...columns.map((column) => column.width)) : width - left - right;
}

/** Returns the widths of a table's columns, or `undefined` if the file leaves them to the layout. */
export function validGridOf({ grid, meta }: TableNode): readonly number[] | undefined {
  return grid && isValidGrid(grid, meta.colsCount) ? grid : undefined;
}

/**
 * Returns the page size, margins and columns of the section that contains `node`, directly or in a header or footer.
 */
export function pageSetupAround(node: ModelTreeNode): ReturnType<typeof readSectionSetup> {
  const section = findAncestor(node, SectionIdentity.is) ?? findHeaderFooterOwner(node.closestRoot)?.section;
  return readSectionSetup((section ?? node.root.lastChild) as SectionNode, undefined);
}
