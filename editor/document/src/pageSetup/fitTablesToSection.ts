import { sum } from "@zorvy/utils";
import { type ModelTreeNode, ParagraphIdentity, type SectionNode, TableIdentity, type TableNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { availableWidth } from "../places/availableWidth.ts";
import { forgetAskedWidths, narrowGrid } from "../tables/structure/grid.ts";
import { reshape, tracksGrid } from "../tables/structure/reshape.ts";

/** What files lose in rounding, in pixels. */
const SLACK = 0.5;

/** Narrows the tables of a section that are wider than the room that they have, within a command. */
export function fitTablesToSection(section: SectionNode): void {
  for (const table of tablesIn(section)) fitTable(table, availableWidth(table));
}

/** A table comes before those in its cells, whose room depends on it. */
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
  const room = Math.max(available, sum(narrowed));
  if (available <= 0 || Math.max(width, total) <= room + SLACK) return;
  reshape(table, tracksGrid(), () => {
    if (width > room) edit().updateTableStyles(table, { tblW: { w: room, type: "dxa" } });
    if (total <= room) return;
    edit().updateTableGrid(table, narrowed);
    forgetAskedWidths(table);
  });
}
