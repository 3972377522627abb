/*
 * Checks that concurrent edits around autofilters converge, whichever user's changes arrive first.
 * Most tests give two users the same starting model, run an operation on each one's own copy, pass
 * the resulting bundle to `edit`, and then exchange changes with `sendTo` in both orders. The
 * remaining test commits to one `SharedWorkbook` instead. Each user or workbook is built with a
 * callback that hands its changes to `filterAgain`, and the assertions compare filter conditions
 * and hidden rows, often again after undo and redo.
 */
import {
  applyFilterColumn,
  buildClipboardRange,
  clearAutoFilter,
  createAutoFilter,
  deleteColumns,
  deleteRows,
  type InstructionContext,
  insertColumns,
  insertRows,
  setCellValues,
  writeCellText,
} from "@zorvy/sheet-operations";
import {
  at,
  cellAt,
  contentsOf,
  edit,
  findFaults,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { filterAgain } from "../mending/filterAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * Binds the range first, so that the result fits in a list of operations that take nothing but a
 * context.
 */
const create =
  (range: string): Operation =>
  (context) =>
    createAutoFilter(context, at(range));
const ask: Operation = (context) =>
  applyFilterColumn(context, { sheet: 0 }, { column: 0, matchFilter: { textValues: new Set(["1"]) } });

test.each<[string, readonly Operation[]]>([
  ["deletes its columns", [(context) => deleteColumns(context, 0, 1)]],
  ["deletes its rows", [(context) => deleteRows(context, 0, 0, 4)]],
  ["makes one, too", [create("A1:C5"), ask]],
])("a new filter and its conditions come and go together where another user %s at that moment", async (_, theirs) => {
  // Each row repeats its own number in three cells, so the text "1" occurs only in the first row,
  // whichever column the filter is on.
  const rows = [1, 2, 3, 4, 5].map((row) => `<row>${`<c><v>${row}</v></c>`.repeat(3)}</row>`);
  const model = await openSheet(rows.join(""));
  for (const first of [0, 1]) {
    const users = [0, 1].map(() => new SharingUser(model, undefined, (...change) => filterAgain(testHost, ...change)));
    // The index from `entries()` is the user: 0 makes the filter and asks, 1 does what the test
    // case names.
    for (const [user, operations] of [[create("B1:B5"), ask], theirs].entries())
      for (const operate of operations) {
        // Runs on the user's current model rather than the common start, because `ask` needs the
        // filter that the step before it has made.
        const applied = runOperation(users[user]!.model, operate);
        if (applied) users[user]!.edit(applied.cmd.bundle);
      }
    // The empty act splits into a single empty string, so `way` is undefined and the first round
    // only exchanges the edits. User 0 has two steps, making the filter and asking, hence his two
    // undos and two redos in a row.
    for (const act of ["", "1 undo", "0 undo", "0 undo", "0 redo", "0 redo", "1 redo", "1 undo"]) {
      const [user, way] = act.split(" ");
      if (way) users[Number(user)]!.replay(way as "undo");
      // Both send after every act, so the next undo or redo starts from models that have already
      // met.
      for (const from of [first, 1 - first]) users[from]!.sendTo([users[1 - from]!]);
      const [one, other] = users.map((each) => each.model);
      expect([...findFaults(one!)], `${first} is first, ${act}`).toEqual([]);
      expect(other!.worksheet[0]!.autoFilter).toEqual(one!.worksheet[0]!.autoFilter);
    }
  }
});

test("a filter that somebody has removed doesn't come along with its cells to another sheet, or back, until he undoes that", async () => {
  const model = await openSheet("<row><c><v>1</v></c></row><row><c><v>2</v></c></row>", {
    after: `<autoFilter ref="A1:A2"/>`,
    sheets: { Other: "<sheetData/>" },
  });
  // The cut moves A1:A2 to the second sheet, and the filter on those cells goes along.
  const cut = (context: InstructionContext) =>
    buildClipboardRange(context, at("A1:A2"), [1, 0, 0, 1, 0], { cut: true });
  for (const way of ["redo", "undo"] as const) {
    const shared = new SharedWorkbook(model, undefined, (...change) => filterAgain(testHost, ...change));
    const filters = () => shared.model.worksheet.map((sheet) => sheet!.autoFilter.ref);
    // For "redo" the cut is undone first, so the filter is removed on sheet 0 and the cells then
    // go to sheet 1. For "undo" it is removed on sheet 1 and the cells then return to sheet 0.
    const [from, to] = way === "redo" ? [0, 1] : [1, 0];
    shared.commit(0, runOperation(model, cut)!);
    if (way === "redo") shared.replay(0, "undo");
    shared.commit(1, runOperation(shared.model, (context) => clearAutoFilter(context, { sheet: from }))!);
    shared.replay(0, way);
    // The 1 proves that the cells did move, so the missing filters aren't just the result of a
    // replay that did nothing.
    expect([shared.model.worksheet[to]!.sheetData.numberAt(0, 0), filters()]).toEqual([1, [undefined, undefined]]);
    shared.replay(1, "undo");
    // The filter comes back where its cells are now, not on the sheet where it was removed.
    expect(filters()[to]).toBe("A1:A2");
  }
});

const TABLE = `<table id="1" displayName="Costs" ref="A1:C3"><autoFilter ref="A1:C3"/><tableColumns>
  <tableColumn id="1" name="Item"/><tableColumn id="2" name="Cost"/><tableColumn id="3" name="Count"/></tableColumns></table>`;

/** A list with a filter, how that is asked for some costs, and which columns it asks then, with the rows that it hides. */
async function openList(isTable: boolean) {
  // A word that converts to a nonzero number becomes a numeric cell, anything else a string: "Rent
  // 5 1" gives one text and two numbers.
  const rows = ["Item Cost Count", "Rent 5 1", "Food 7 2"].map(
    (row) => `<row>${row.replace(/\w+ ?/g, (text) => `<c t="${+text ? "n" : "str"}"><v>${text.trim()}</v></c>`)}</row>`,
  );
  const part = { content: TABLE, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } as const;
  const list = isTable
    ? { after: `<tableParts><tablePart r:id="rId1"/></tableParts>`, parts: { "xl/tables/table1.xml": part } }
    : { after: `<autoFilter ref="A1:C3"/>` };
  const place = isTable ? { sheet: 0, tableIndex: 0 } : { sheet: 0 };
  return {
    start: await openSheet(rows.join(""), list),
    askFor:
      (...costs: string[]): Operation =>
      (context) =>
        applyFilterColumn(context, place, { column: 1, matchFilter: { textValues: new Set(costs) } }),
    // Sums up the filter as text: asking for "5" hides Food in zero-based row 2 and gives "Cost
    // 2". `colId` counts from the filter's first column, so `headers` must be the header row as it
    // stands in that model. Row 3 lies below the list and is checked for rows added there.
    asked({ worksheet: [sheet] }: SpreadsheetModel, headers: readonly string[]): string {
      const { filterColumn = [] } = (isTable ? sheet!.tableParts.tablePart[0]!.table!.autoFilter : sheet!.autoFilter)!;
      const hidden = [1, 2, 3].filter((row) => sheet!.sheetData.rowProperties(row)?.hidden);
      return [...filterColumn.map(({ colId }) => headers[colId!]), ...hidden].join(" ");
    },
  };
}

test.each([
  ["inserts a column before it", (context: InstructionContext) => insertColumns(context, 0, 1), "Cost 2"],
  ["deletes the column before it", (context: InstructionContext) => deleteColumns(context, 0, 0), "Cost 2"],
  ["deletes it", (context: InstructionContext) => deleteColumns(context, 0, 1), ""],
])("a filter asks what a user wants of the column that he means while another one %s", async (_, change, both) => {
  for (const isTable of [false, true]) {
    const { start, askFor, asked } = await openList(isTable);
    // The second start already asks for 7 and so hides Rent, which shows whether an earlier
    // condition is replaced or restored properly.
    for (const before of [start, edit(start, askFor("7"))])
      for (const first of [0, 1]) {
        const users = [askFor("5", "6"), change].map((operate) => {
          const user = new SharingUser(before, undefined, (...steps) => filterAgain(testHost, ...steps));
          user.edit(runOperation(before, operate)!.cmd.bundle);
          return user;
        });
        const expectAsked = (wanted: string) => {
          const seen = users.map(({ model }) => asked(model, contentsOf(model, "A1:D1")[0]!.split(" ")));
          expect(seen, `table: ${isTable}, first: ${first}`).toEqual([wanted, wanted]);
        };
        for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
        expectAsked(both);
        // Who hears of the deletion too late is told that nothing has come of it.
        const isTold = !both && first === 1;
        expect(users.map(({ isRefused }) => isRefused)).toEqual([isTold, false]);
        users[1]!.replay("undo");
        users[1]!.sendTo([users[0]!]);
        // Undoing the deletion brings back the column with user 0's condition, unless that was
        // refused. Then the state from before returns: nothing, or "Cost 1" where 7 had been asked
        // for.
        expectAsked(isTold ? asked(before, ["Item", "Cost"]) : "Cost 2");
        users[1]!.replay("redo");
        users[1]!.sendTo([users[0]!]);
        expectAsked(both);
      }
  }
});

test.each<[string, Operation?]>([
  ["has added a row", (context) => writeCellText(context, cellAt("A4"), "Taxi")],
  ["has set the same one"],
])("no row stays hidden once a user has undone a filter, and another one, who %s, that", async (_, change) => {
  for (const isTable of [false, true]) {
    const { start, askFor, asked } = await openList(isTable);
    for (const first of [0, 1])
      for (const undone of [0, 1]) {
        // Without an operation of his own, the second user asks for the same cost as the first.
        const users = [askFor("5"), change ?? askFor("5")].map((operate) => {
          const user = new SharingUser(start, undefined, (...steps) => filterAgain(testHost, ...steps));
          user.edit(runOperation(start, operate)!.cmd.bundle);
          return user;
        });
        for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
        // Each undo is sent at once, so the second user undoes his step knowing of the first undo.
        for (const user of [undone, 1 - undone]) {
          users[user]!.replay("undo");
          users[user]!.sendTo([users[1 - user]!]);
        }
        const seen = users.map(({ model }) => asked(model, ["Item", "Cost"]));
        expect(seen, `table: ${isTable}, first: ${first}, undone first: ${undone}`).toEqual(["", ""]);
      }
  }
});

// The titles are also the scripts: the test splits them at the commas and carries out the acts in
// that order.
test.each([
  ["filter, delete, insert, type, 0 sends, 1 sends", 1],
  ["filter, delete, insert, type, 1 sends, 0 sends", 1],
  ["insert, filter, 1 sends, delete, type, 0 sends, 1 sends", 1],
  ["filter, delete, insert, type, 0 sends, 1 sends", 2],
  ["filter, delete, insert, type, 1 sends, 0 sends", 2],
  ["insert, filter, 1 sends, delete, type, 0 sends, 1 sends", 2],
])(
  "a row that another user inserts and fills in isn't hidden by a filter of that moment: %s, %i",
  async (order, value) => {
    const rows = [9, 1, 2, 1, 2, 1, 2].map((value) => `<row><c><v>${value}</v></c></row>`);
    const model = await openSheet(rows.join(""), { after: `<autoFilter ref="A1:A7"/>` });
    const users = [0, 1].map(() => new SharingUser(model, undefined, (...change) => filterAgain(testHost, ...change)));
    // In each order, user 1 types before user 0 sends his deletion, so A7 is still the inserted
    // row. Acts not listed here, such as "0 sends", take the user from their first digit.
    const operations: Record<string, [user: number, Operation]> = {
      filter: [0, ask],
      delete: [0, (context) => deleteRows(context, 0, 1, 3)],
      insert: [1, (context) => insertRows(context, 0, 6)],
      type: [1, (context) => setCellValues(context, [{ path: cellAt("A7"), value }])],
    };
    for (const act of order.split(", ")) {
      const [user, operate] = operations[act] ?? [Number(act[0])];
      if (operate) users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
      else users[user]!.sendTo([users[1 - user]!]);
    }
    for (const { model } of users) {
      const { sheetData } = model.worksheet[0]!;
      const isShown = (_: string, row: number) => !sheetData.rowProperties(row)?.hidden;
      // Deleting 1, 2, 1 and inserting before the last row leaves 9, 2, 1, the new value, 2. The
      // filter for "1" hides both old 2s, yet the new row stays visible even when its value is 2.
      // The index serves as row number because the range starts in the first row.
      expect(contentsOf(model, "A1:A6").filter(isShown)).toEqual(["9", "1", `${value}`]);
    }
  },
);
