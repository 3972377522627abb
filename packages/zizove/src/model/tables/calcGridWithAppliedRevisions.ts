import { compareStructural } from "@zorvy/signals";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import type { TableNode } from "./TableNode.ts";

/**
 * The widths of a table's columns, and those from before a revision that hasn't been accepted or rejected yet.
 */
export interface TableGrids {
  grid: readonly number[] | undefined;
  orignialGrid: readonly number[] | undefined;
}

/** The revisions of a column. An inserted or deleted cell counts for its whole column. */
class ColumnRevisions {
  isInserted = false;
  isDeleted = false;
  /** Whether these revisions are being accepted or rejected. */
  resolvesInsertion = false;
  resolvesDeletion = false;

  static of(table: TableNode, resolved: ReadonlySet<RevisionNode> | undefined): ColumnRevisions[] {
    const columns: ColumnRevisions[] = [];
    for (const row of table.meta.matrix) {
      for (const { positionNode, gridColumn } of row) {
        const { ins, del } = positionNode;
        const column = (columns[gridColumn] ??= new ColumnRevisions());
        if (ins) column.isInserted = true;
        if (del) column.isDeleted = true;
        if (ins && (!resolved || resolved.has(ins))) column.resolvesInsertion = true;
        if (del && (!resolved || resolved.has(del))) column.resolvesDeletion = true;
      }
    }
    return columns;
  }
}

const unchanged = new ColumnRevisions();
/** The width in pixels for an inserted column without one. */
const defaultWidth = 100;

/**
 * Returns the widths of a table's columns after accepting or rejecting revisions: those in `resolved`, or all revisions
 * of columns.
 */
export function calcGridWithAppliedRevisions(
  table: TableNode,
  accept: boolean,
  resolved?: ReadonlySet<RevisionNode>,
): TableGrids {
  const { grid, orignialGrid } = table;
  const { change } = table.styles.ownStyles;
  const resolvesTable = change !== undefined && resolved?.has(change) === true;
  const revisions = ColumnRevisions.of(table, resolved);
  const newGrid: number[] = [];
  const newOriginalGrid: number[] = [];
  let originalIndex = 0;
  let staysOpen = false;

  const count = Math.max(grid?.length ?? 0, orignialGrid?.length ?? 0, revisions.length);
  for (let index = 0; index < count; index++) {
    const column = revisions[index] ?? unchanged;
    const width = grid?.[index];
    // The original grid has no entry for an inserted column.
    const originalWidth = column.isInserted ? undefined : orignialGrid?.[originalIndex++];
    if (accept ? column.resolvesDeletion : column.resolvesInsertion) continue;

    const staysInserted = column.isInserted && !column.resolvesInsertion;
    if (staysInserted || (column.isDeleted && !column.resolvesDeletion)) staysOpen = true;
    if (width !== undefined) newGrid.push(resolvesTable && !accept ? (originalWidth ?? width) : width);
    if (staysInserted) continue;
    if (column.resolvesInsertion) newOriginalGrid.push(width ?? defaultWidth);
    else if (originalWidth !== undefined) {
      newOriginalGrid.push(resolvesTable && accept ? (width ?? originalWidth) : originalWidth);
    }
  }

  const isWithoutGrid = resolvesTable && !accept && orignialGrid?.length === 0 && !staysOpen;
  const keepsOriginal =
    staysOpen || (!resolvesTable && (!resolved || !grid || !compareStructural(newGrid, newOriginalGrid)));
  return {
    grid: grid && !isWithoutGrid ? newGrid : undefined,
    orignialGrid: orignialGrid && keepsOriginal ? newOriginalGrid : undefined,
  };
}
