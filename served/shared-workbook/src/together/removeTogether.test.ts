/*
 * Lets one user remove a filter, a list, a conditional format, a picture or a note at the moment
 * when another one changes it or the cells around it. THINGS gives for each kind how to make it,
 * how to remove it and what the other user does, and one test runs every such pair in both orders.
 * The removal has to win, the other user's cells have to stay as he left them, and undo by both
 * has to restore the start. Two further tests cover the opposite: what somebody has written anew
 * or changed survives a removal or an undo that didn't know of it.
 */
import { rangeOf } from "@zorvy/ranges";
import {
  applyFilterColumn,
  buildClipboardRange,
  clearAutoFilter,
  createAutoFilter,
  deleteColumns,
  type InstructionContext,
  insertColumns,
  insertPicture,
  insertRows,
  placeDrawing,
  removeConditionalFormats,
  removeDataValidations,
  removeDrawing,
  saveValidation,
  setNote,
  writeCellText,
} from "@zorvy/sheet-operations";
import {
  addConditionalFormatting,
  at,
  cellAt,
  contentsOf,
  DOT,
  edit,
  findFaults,
  openSheet,
  runOperation,
  testHost,
} from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { doAgain } from "../mending/doAgain.ts";
import { filterAgain } from "../mending/filterAgain.ts";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";

type Operation = (context: InstructionContext) => unknown;

/**
 * A word becomes a cell of its own, as a number if it converts to one other than 0 and as a text
 * otherwise. The result is a header and three rows in A1:B4.
 */
const ROWS = ["Name Sum", "d 4", "b 2", "a 1"]
  .map((row) => `<row>${row.replace(/\w+/g, (text) => `<c t="${+text ? "n" : "str"}"><v>${text}</v></c>`)}</row>`)
  .join("");
const TABLE = `<table id="1" name="T" displayName="T" ref="A1:B4"><autoFilter ref="A1:B4"/><tableColumns>
  <tableColumn id="1" name="Name"/><tableColumn id="2" name="Sum"/></tableColumns></table>`;

/** Cells in A1:B4, as a table or without one. */
function open(isTable: boolean): Promise<SpreadsheetModel> {
  // The second sheet is there as a target for cutting the whole list away from the first one.
  const sheets = { Other: "<sheetData/>" };
  if (!isTable) return openSheet(ROWS, { sheets });
  // The id has to be the one that tablePart names in the sheet, since that is how the sheet finds
  // its table.
  const part = { content: TABLE, type: "table" as const, from: "xl/worksheets/sheet1.xml", id: "rId1" };
  const after = `<tableParts><tablePart r:id="rId1"/></tableParts>`;
  return openSheet(ROWS, { sheets, after, parts: { "xl/tables/table1.xml": part } });
}

/**
 * The sheet in the path of the target is replaced by the given one, so that "D1" can also mean D1
 * of the second sheet.
 */
const put =
  (from: string, to: string, { cut = false, sheet = 0 } = {}): Operation =>
  (context) =>
    buildClipboardRange(context, at(from), [sheet, ...rangeOf(at(to))], { cut });
/**
 * Without a table index this sets the filter of the sheet itself. Column 1 is Sum, so "1" lets
 * just the row of a pass.
 */
const ask =
  (text: string, tableIndex?: number): Operation =>
  (context) =>
    applyFilterColumn(context, { sheet: 0, tableIndex }, { column: 1, matchFilter: { textValues: new Set([text]) } });
/**
 * These fit a sheet's filter and a table's alike. They change its size, its header, its
 * surroundings or its place, so the removal can't rely on the range that it saw.
 */
const filtered = {
  "inserts a row": (context) => insertRows(context, 0, 2),
  "inserts a column": (context) => insertColumns(context, 0, 1),
  "deletes a column": (context) => deleteColumns(context, 0, 1),
  "renames a header": (context) => writeCellText(context, cellAt("A1"), "Who"),
  "types below": (context) => writeCellText(context, cellAt("A5"), "e"),
  "cuts all": put("A1:B4", "D1", { cut: true }),
} satisfies Record<string, Operation>;
/**
 * The first overwrites a cell of A2:A3 with one that has no rule. The second carries the rule to
 * B2, and that copy has to go too when the other user removes the original.
 */
const pasting = { "pastes onto one of its cells": put("B1", "A2"), "copies one of its cells": put("A2", "B2") };
const place = { col: 3, colOff: 0, row: 3, rowOff: 0 };
const LIST = { id: "", sheetIndex: 0, type: "list", value: ["a", "b"] } as const;
/**
 * Its ranges also serve to remove the list, which lies on the same A2:A3.
 */
const RULE = { ranges: [rangeOf(at("A2:A3"))], rule: { type: "expression", formulaList: [{ v_: "B2>1" }] } };

/** What there is to remove, how that is done, and what others do to it. */
const THINGS: Readonly<Record<string, readonly [Operation, Operation, Readonly<Record<string, Operation>>]>> = {
  "a filter": [
    (context) => [createAutoFilter(context, at("A1:B4")), ask("1")(context)],
    (context) => clearAutoFilter(context, { sheet: 0 }),
    {
      ...filtered,
      "cuts all to another sheet": put("A1:B4", "D1", { cut: true, sheet: 1 }),
      "asks for another number": ask("2"),
    },
  ],
  "a table's filter": [
    () => {},
    (context) => clearAutoFilter(context, { sheet: 0, tableIndex: 0 }),
    { ...filtered, "asks for a number": ask("1", 0) },
  ],
  "a list": [
    (context) => saveValidation(context, { ...LIST, paths: [at("A2:A3")] }),
    (context) => removeDataValidations(context, 0, RULE.ranges),
    pasting,
  ],
  "a conditional format": [
    (context) => addConditionalFormatting(context, 0, RULE),
    (context) => removeConditionalFormats(context, 0, RULE.ranges),
    pasting,
  ],
  "a picture": [
    (context) =>
      insertPicture(context, 0, DOT, { colOffset: 0, rowOffset: 0, width: 9, height: 9, rowIndex: 1, colIndex: 0 }),
    (context) => removeDrawing(context, 0, 0),
    {
      "moves it": (context) => {
        // The picture was put in at A2. This moves its upper left corner to D4, so the removal
        // meets a drawing that is no longer where its user saw it.
        const cells = { from: place, to: { ...place, row: 5 } };
        placeDrawing(context, 0, 0, { from: place, cells, offset: { x: 9, y: 9 }, width: 9, height: 9, angle: 0 });
      },
    },
  ],
};

/**
 * Gathers a mark of whatever could be left over, whichever kind is being tested. Sheets and tables
 * without a filter add nothing, so an empty list means that all of it is gone.
 */
const thingsIn = ({ worksheet }: SpreadsheetModel) =>
  worksheet.flatMap((sheet) => [
    ...[sheet!, ...sheet!.tableParts.tablePart.map(({ table }) => table!)].flatMap(
      ({ autoFilter }) => autoFilter?.ref ?? [],
    ),
    ...sheet!.dataValidations.dataValidation.map(({ sqref }) => sqref),
    ...sheet!.conditionalFormatting.map(({ sqref }) => sqref),
    ...sheet!.comments.commentList.comment.map(({ ref }) => ref),
    ...sheet!.drawing.wsDr.anchors.map(({ t_ }) => t_),
  ]);

test.each(Object.entries(THINGS).flatMap(([thing, [, , others]]) => Object.keys(others).map((act) => [thing, act])))(
  "%s is gone that one user removes while another one %s",
  async (thing, act) => {
    const [make, remove, others] = THINGS[thing!]!;
    // Only the table's filter needs a table. The other kinds are made on plain cells by their own
    // first operation.
    const start = edit(await open(thing === "a table's filter"), make);
    // Both edits are made from the same start, so neither user knows of the other's.
    const [removal, other] = [remove, others[act!]!].map((operate) => runOperation(start, operate)!);
    // The columns up to E take in D1:E4, where the list goes when it is cut to D1.
    const contents = (model: SpreadsheetModel) => contentsOf(model, "A1:E6");
    for (const first of [0, 1]) {
      const shared = new SharedWorkbook(
        start,
        (model, steps) => doAgain(model, testHost, steps),
        (...change) => filterAgain(testHost, ...change),
      );
      const look = () => [contents(shared.model), thingsIn(shared.model), ...findFaults(shared.model)];
      // User 0 is the one who removes in both rounds, and first only says whose edit arrives
      // first.
      shared.commitAtOnce(first, [removal!, other!][first]!, [removal!, other!][1 - first]!);
      // A removal touches no contents, so these equal what the other user sees alone. Faults would
      // be added to the end of the list, which therefore has to have just two entries.
      expect(look()).toEqual([contents(other!.model), []]);
      // The second user takes his edit back first, so that the removed thing returns to cells that
      // are in their old places again.
      for (const user of [1, 0]) shared.replay(user, "undo");
      expect(look()).toEqual([contents(start), thingsIn(start)]);
    }
  },
);

test("a note stays that another user has written anew before its removal arrives", async () => {
  const start = edit(await open(false), (context) => setNote(context, cellAt("A2"), "Why?"));
  const [removal, writing] = ["", "So."].map((text) =>
    runOperation(start, (context) => setNote(context, cellAt("A2"), text)),
  );
  const shared = new SharedWorkbook(start, (model, steps) => doAgain(model, testHost, steps));
  // The new text arrives first and the removal, which only knew "Why?", comes after it. Obeying it
  // would delete a text that its user has never seen.
  shared.commitAtOnce(1, writing!, removal!);
  const [note] = shared.model.worksheet[0]!.comments.commentList.comment;
  expect(note?.text?.t?.v_).toBe("So.");
});

test("undo removes nothing new that another user has changed since or at that moment", async () => {
  const start = await open(false);
  const list: Operation = (context) => saveValidation(context, { ...LIST, paths: [at("A2:A3")] });
  // The id names the sheet and the range of the list that is there, so this alters it instead of
  // adding a second one. That is why a single formula is expected below.
  const change: Operation = (context) =>
    saveValidation(context, { ...LIST, id: "0-A2:A3", paths: [at("A2:A3")], value: ["c"] });
  const formulas = ({ worksheet }: SpreadsheetModel) =>
    worksheet[0]!.dataValidations.dataValidation.map(({ formula1 }) => formula1?.v_);
  // If the change is known, it reaches the first user before his undo. If not, he has already
  // removed his list when he hears of the change, and it has to come back to him.
  for (const isKnown of [true, false]) {
    const users = [new SharingUser(start), new SharingUser(start)] as const;
    const send = (from: 0 | 1) => users[from].sendTo([users[1 - from]!]);
    users[0].edit(runOperation(start, list)!.cmd.bundle);
    send(0);
    users[1].edit(runOperation(users[1].model, change)!.cmd.bundle);
    if (isKnown) send(1);
    users[0].replay("undo");
    if (!isKnown) send(1);
    send(0);
    // The formula of a list is its values in quotation marks, so c stands there as "c" with them.
    for (const { model } of users) expect(formulas(model)).toEqual(['"c"']);
  }
});
