import type { TableNode } from "@zorvy/zizove";

/** The widths of a table's columns. Files name them, as the last program laid them out. */
export function findColumnWidths(table: TableNode, available: number): readonly number[] {
  const count = table.effectiveColsCount;
  const grid = table.getGrid();
  if (grid && grid.length >= count && grid.some((width) => width > 0)) return grid;
  return Array.from({ length: count }, () => (table.width ?? available) / count);
}
