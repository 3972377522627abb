import { sum } from "@zorvy/utils";
import { type ModelTreeNode, ParagraphIdentity, type SectionNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { availableWidth } from "../positions/availableWidth.ts";
import { canTrackGrid, changeTableStructure } from "../tables/structure/changeTableStructure.ts";
import { discardCellWidths, narrowGrid } from "../tables/structure/grid.ts";

/** Rounding error of lengths in files, in pixels. */
const ROUNDING_TOLERANCE = 0.5;

/** Narrows the tables of a section that are wider than their available width, within a command. */
export function fitTablesToSection(section: SectionNode): void {
  for (const table of tablesIn(section)) fitTable(table, availableWidth(table));
}

/** Yields outer tables before those in their cells, whose available width depends on them. */
function* tablesIn(parent: ModelTreeNode): Generator<TableNode> {
  for (const child of parent.stableChildren) {
    if (TableIdentity.is(child)) yield child;
    if (!child.isLeaf && !ParagraphIdentity.is(child)) yield* tablesIn(child);
  }
}

function fitTable(table: TableNode, available: number): void {
  const { grid = [], width = 0 } = table;
  const total = sum(grid);
  const narrowed = narrowGrid(grid, available);
  const space = Math.max(available, sum(narrowed));
  if (available <= 0 || Math.max(width, total) <= space + ROUNDING_TOLERANCE) return;
  changeTableStructure(table, canTrackGrid(), () => {
    if (width > space) edit().updateTableStyles(table, { tblW: { w: space, type: "dxa" } });
    if (total <= space) return;
    edit().updateTableGrid(table, narrowed);
    discardCellWidths(table);
  });
}
