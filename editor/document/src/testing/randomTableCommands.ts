/*
 * Runs table commands with random arguments. Except for `insertTable`, the entries are wrapped by
 * `inTable`, which tries to put the selection into a table and then passes on the selected
 * rectangle. Some callbacks use that rectangle, while others call commands that take no rectangle,
 * so the selection has to be set before either kind runs. Deleting a table happens for only one of
 * three draws, which leaves tables for the other commands.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import { nodesBetween, TableCellIdentity } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { startOf } from "../positions/positions.ts";
import { rectIncludingMerges, selectedRect, type TableRect } from "../positions/TableRect.ts";
import { drawBorders, removeBorders, restyleBorders } from "../tables/formatting/borders.ts";
import { alignCells, fillCells } from "../tables/formatting/formatCells.ts";
import { selectRect } from "../tables/selectRect.ts";
import { stepToCell } from "../tables/stepToCell.ts";
import { insertTableColumns, removeSelectedTableColumns } from "../tables/structure/columns.ts";
import { deleteTable } from "../tables/structure/deleteTable.ts";
import { MIN_COLUMN_WIDTH } from "../tables/structure/grid.ts";
import { insertTable } from "../tables/structure/insertTable.ts";
import { mergeCells, unmergeCells } from "../tables/structure/mergeCells.ts";
import { moveLines } from "../tables/structure/moveLines.ts";
import { resizeColumns, resizeRows } from "../tables/structure/resize.ts";
import { insertTableRowsAction, removeSelectedTableRows, rowsOf } from "../tables/structure/rows.ts";
import type { RandomCommand } from "./randomCommands.ts";

const side = (dice: SeededRandom) => dice.pick(["next", "prev"]);
const pen = { val: "double", sz: 2, color: "FF0000" };

/** The commands for tables. They select random cells first, because few random selections are in a table. */
export const randomTableCommands: Readonly<Record<string, RandomCommand>> = {
  insertTable: { run: (dice) => insertTable(1 + dice.below(4), 1 + dice.below(4)) },
  deleteTable: inTable((dice, { table }) => dice.below(3) || deleteTable(table)),
  drawBorders: inTable((dice) => drawBorders(dice.pick(["all", "outer", "insideH", "left"]), pen)),
  removeBorders: inTable(() => removeBorders()),
  restyleBorders: inTable(() => restyleBorders({ sz: 4 })),
  fillCells: inTable((dice) => fillCells(dice.pick([undefined, "#FFFF00"]))),
  alignCells: inTable((dice) => alignCells(dice.pick(["top", "center", "bottom"]))),
  stepToCell: inTable((dice) => stepToCell(side(dice))),
  insertTableRows: inTable((dice) => insertTableRowsAction(side(dice))),
  insertTableColumns: inTable((dice, rect) => insertTableColumns(side(dice), rect)),
  removeTableRows: inTable(() => removeSelectedTableRows()),
  removeTableColumns: inTable(() => removeSelectedTableColumns()),
  mergeCells: { ...inTable(() => mergeCells()), weight: 2 },
  unmergeCells: inTable(() => unmergeCells()),
  moveTableLines: {
    ...inTable((dice, rect) => {
      const { rowsCount, colsCount } = rect.table.meta;
      const isRowAxis = dice.below(2) === 0;
      // The index may equal the number of lines, because there is one more gap than lines: with 3
      // rows it ranges from 0 to 3.
      moveLines(rect, { isRowAxis, index: dice.below((isRowAxis ? rowsCount : colsCount) + 1) });
    }),
    isMove: true,
  },
  resizeColumns: inTable((dice, { table }) => {
    // Only the length of the grid matters here, as its old widths are ignored. Each new width is
    // between the minimum and 99 above it, and a table without a grid gets one width per column of
    // its `meta`.
    const widths = Array.from(table.grid ?? { length: table.meta.colsCount }, () => MIN_COLUMN_WIDTH + dice.below(100));
    resizeColumns(table, widths, dice.below(3) * 10);
  }),
  resizeRows: inTable((dice, { table, rows }) => resizeRows([[rowsOf(table)[rows[0]]!, dice.below(80)]])),
};

/**
 * Must stay a function declaration: the record above calls it while the module loads, which works
 * only because declarations are hoisted.
 */
function inTable(run: (dice: SeededRandom, rect: TableRect) => unknown): RandomCommand {
  return {
    run(dice) {
      // Without a selected rectangle, cells are chosen in any case. With one, half of the draws
      // keep it, so that several commands in a row can act on the same cells.
      if (!selectedRect() || dice.below(2)) selectCellsAtRandom(dice);
      // Read again because the selection may have moved. It can still be missing, for example in a
      // document without visible cells, and then the command is skipped.
      const rect = selectedRect();
      return rect && run(dice, rect);
    },
  };
}

function selectCellsAtRandom(dice: SeededRandom): void {
  const { head, tail } = commandManager.document;
  // Invisible cells, such as those covered by a merge, are left out, so the starting cell is a
  // visible one.
  const cells = [...nodesBetween(head!, tail!)].filter(TableCellIdentity.is).filter((cell) => !cell.isInvisible);
  if (!cells.length) return;
  const cell = dice.pick(cells);
  const other = cell.meta!.neighbourAt(dice.below(3), dice.below(3));
  // Selects a rectangle for three of four draws if there is a neighbour, widened to include merged
  // cells that it touches. Otherwise the caret goes to the start of the cell, so that commands
  // also run without a range of cells.
  if (other && dice.below(4)) selectRect(rectIncludingMerges([cell, other.positionNode]));
  else editorSelection.setCaret(startOf(cell));
}
