/*
 * Runs selection and formatting commands on small tables drawn as text, where a slash starts a new
 * row, < continues the cell to its left, ^ the cell above, and _ leaves a gap. Results are read
 * back from the shared editor selection and settings store, so each test opens its own table
 * first.
 */
import { expect, it } from "vitest";
import { selectedRect } from "../positions/TableRect.ts";
import { cellWith, openTable } from "../testing/sketchedTables.ts";
import { alignCells, fillCells } from "./formatting/formatCells.ts";
import { selectTable, selectTableColumn, selectTableRow } from "./selectRect.ts";
import { tableSettingsStore } from "./TableSettingsStore.ts";

it.each([
  ["all columns of the merged cell at their top", "a < b / c d e", selectTableColumn, [0, 1], [0, 1]],
  ["a single column even if a lower cell is merged across it", "a b / c < / e d", selectTableColumn, [0, 2], [1, 1]],
  ["the right column of the grid in a row that begins late", "a b / _ d", selectTableColumn, [0, 1], [1, 1]],
  ["the first row of the merged cell at the left", "a b / ^ d", selectTableRow, [0, 0], [0, 1]],
])("a command selects %s", async (_, sketch, select, rows, columns) => {
  select(cellWith(await openTable(sketch, "a"), "d"));
  // Row selection passes columns 0 to Infinity, but the rectangle read back ends at the last real
  // column, here 1.
  const rect = selectedRect()!;
  expect([rect.rows, rect.columns]).toEqual([rows, columns]);
});

it("the controls display what the selected cells have in common, and nothing outside a table", async () => {
  const editor = await openTable("a b", "ab");
  alignCells("bottom");
  editor.select("|a").run(() => fillCells("#FF0000"));
  expect(tableSettingsStore.values).toMatchObject({ vAlign: "bottom", background: "#FF0000" });
  selectTable(selectedRect()!.table);
  // Only a was filled, so the background drops out once b is selected too, while the alignment
  // applied to both remains.
  expect([tableSettingsStore.values, tableSettingsStore.canMerge]).toEqual([{ vAlign: "bottom" }, true]);
  editor.select("|end");
  expect([tableSettingsStore.values, tableSettingsStore.isTableSelectionMode]).toEqual([{}, false]);
  // The object must stay the same, so that typing doesn't rerender the controls.
  const { values } = tableSettingsStore;
  editor.select("e|nd");
  expect(tableSettingsStore.values).toBe(values);
});
