/*
 * Checks that deleting a stretch of a filtered list in one go gives the same workbook as deleting
 * its visible runs one by one, both right after the deletion and after an undo behind another
 * user's edits. Random workbooks are built from a seed, sent through `deleteAndUndo` once per way,
 * and compared after `spelledOut` has replaced shared formulas by their texts.
 */
import { formulaTextAt, SheetOp } from "@zorvy/instructions";
import { MAX_ROWS, type Span } from "@zorvy/ranges";
import { deleteRows, type InstructionContext, insertRows, unfilteredRows } from "@zorvy/sheet-operations";
import { assertSame, runOperation, SheetDice } from "@zorvy/sheet-operations/testing";
import { CellStore, type SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";

const ROWS = 60;

/** A filtered list with formulas of all kinds, a table below it, and a sheet that refers to both. */
function randomWorkbook(dice: SheetDice) {
  // Lines run up to 70, past the 60 rows of the list and over the table in rows 63 to 65, and now
  // and then to the end of the sheet, so references can start or end outside what is deleted.
  const line = () => (dice.oneIn(12) ? MAX_ROWS : 1 + dice.below(ROWS + 10));
  const reference = () => {
    const [top, bottom] = [line(), line()].sort((a, b) => a - b);
    return dice.pick([`A${top}`, `$A$${top}`, `A${top}:B$${bottom}`, `${top}:${bottom}`, "A:A", "Sales[a]"]);
  };
  const value = () => dice.pick(["</c>", "<v>1</v></c>"]);
  // Row 1 holds the text and the range of a shared formula; the other rows name just its index.
  // Deleting row 1 therefore takes away the cell that the rest depend on.
  const shared = (r: number, si: number, column: string, text: string) =>
    `<c r="${column}${r}"><f t="shared" si="${si}"${r === 1 ? ` ref="${column}1:${column}${ROWS}">${text}</f>` : "/>"}${value()}`;
  const rowsOf = (row: (r: number) => string) => Array.from({ length: ROWS }, (_, at) => row(at + 1)).join("");
  const list = rowsOf(
    (r) => `<row r="${r}" hidden="${dice.below(2)}">
      <c r="B${r}" t="str"><f>SUM(${reference()},Sums!${reference().replace("Sales[a]", "A1")})</f><v>x</v></c>
      ${shared(r, 0, "C", "A1*2")}${shared(r, 1, "D", dice.pick(["A3", "SUM(A$1:A1)", "$A$9"]))}
      <c r="E${r}"><f${dice.oneIn(5) ? ` t="array" ref="E${r}"` : ""}>${reference()}</f>${value()}</row>`,
  );
  const sums = rowsOf(
    (r) => `<row r="${r}"><c r="A${r}"><f>List!A${line()}+${reference()}</f></c>${shared(r, 0, "B", "List!A1")}</row>`,
  );
  return openWorkbook({
    sheets: {
      List: `<sheetData>${list}</sheetData>
        <autoFilter ref="A1:E${ROWS}"><filterColumn colId="0"><filters blank="1"/></filterColumn></autoFilter>
        <tableParts><tablePart r:id="table"/></tableParts>`,
      Sums: `<sheetData>${sums}</sheetData>`,
    },
    parts: {
      "xl/tables/table1.xml": {
        content: `<table id="1" displayName="Sales" ref="G63:G65" headerRowCount="0"><tableColumns><tableColumn id="1" name="a"/></tableColumns></table>`,
        type: "table",
        from: "xl/worksheets/sheet1.xml",
        id: "table",
      },
    },
  });
}

/** Cells may go on sharing a formula that fits them in the end, though it wouldn't have between two deletions. */
function spelledOut(model: SpreadsheetModel) {
  const worksheet = model.worksheet.map((sheet) => {
    // Texts are read from the original cells and written to a fork, so replacing one formula can't
    // change what the next is derived from.
    const [cells, sheetData] = [sheet!.sheetData, CellStore.fork(sheet!.sheetData)];
    cells.walkFormulas((row, col, { t }) => {
      if (t === "shared") sheetData.setFormula(row, col, { v_: formulaTextAt(cells, row, col)! });
    });
    return { ...sheet, sheetData };
  });
  return { ...model, worksheet };
}

/** The workbook after a deletion, and after it is undone behind another user's formula and new row. */
function deleteAndUndo(model: SpreadsheetModel, runs: readonly Span[]) {
  const shared = new SharedWorkbook(model);
  const edit = (user: number, operate: (context: InstructionContext) => unknown) =>
    shared.commit(user, runOperation(shared.model, operate)!);
  // The runs go into a single commit, so one undo brings them back together.
  edit(0, (context) => {
    for (const run of runs) expect(deleteRows(context, 0, ...run).ok).toBe(true);
  });
  const deleted = shared.model;
  edit(1, (context) =>
    context.add({
      t: SheetOp.UpdateCells,
      path: [0, 9, 1, 9, 1],
      rows: [{ r: 10, c: [{ r: "B10", f: { v_: "A15" } }] }],
    }),
  );
  // This row goes into the second sheet, which formulas of the list refer to, so those that the
  // undo restores have to allow for it in both ways.
  edit(1, (context) => insertRows(context, 1, 5));
  shared.replay(0, "undo");
  return [deleted, shared.model].map(spelledOut);
}

test("the visible rows of a filtered list go, and come back, as they would run by run", async () => {
  for (let seed = 1; seed <= 10; seed++) {
    const dice = new SheetDice(seed);
    const model = await randomWorkbook(dice);
    // The last index falls within the list (51), on its end (59), on the table's first row (62) or
    // on the end of the sheet. The runs are reversed to go from the bottom up, as a deletion would
    // otherwise shift the runs still to come.
    const rows: Span = [dice.below(4), dice.pick([ROWS - 9, ROWS - 1, ROWS + 2, MAX_ROWS - 1])];
    const runs = unfilteredRows(model.worksheet[0]!, rows).reverse();
    assertSame(deleteAndUndo(model, [rows]), deleteAndUndo(model, runs), `With seed ${seed}`);
  }
});
