import { sum } from "@zorvy/utils";
import type { TableNode, TableRowNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { canTrackGrid, changeTableStructure } from "./changeTableStructure.ts";
import { setGrid } from "./grid.ts";

/** Sets column widths that don't depend on the contents, and moves the table's left edge by `shift`. */
export const resizeColumns = command(
  { actionName: "resizeTableColumns" },
  (table: TableNode, widths: readonly number[], shift: number = 0) =>
    changeTableStructure(table, canTrackGrid(), () => {
      const tblW = { w: sum(widths), type: "dxa" };
      const tblInd = { w: table.indent + shift, type: "dxa" };
      edit().updateTableStyles(table, { tblW, tblLayout: "fixed", ...(shift && { tblInd }) });
      setGrid(table, widths);
    }),
);

/** Sets the height of table rows. It stays exact if it was, otherwise it is a minimum. */
export const resizeRows = command(
  { actionName: "resizeTableRows" },
  (heights: readonly (readonly [row: TableRowNode, height: number])[]) =>
    changeTableStructure(heights[0]![0].table!, canTrackGrid(), () => {
      for (const [row, val] of heights) {
        const hRule = row.heightRule === "exact" ? "exact" : "atLeast";
        edit().updateTableRowStyles(row, { trHeight: { val, hRule } });
      }
    }),
);
