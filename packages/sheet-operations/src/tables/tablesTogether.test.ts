/*
 * Checks that a small list, either a table or a filtered range, ends up the same for two users who
 * edit it before they see each other's steps. The cases pair one user's operations with the
 * other's and give the expected list as text. `editTogether` plays most of them in both orders,
 * with undo and redo, and `listIn` turns a model into the text that is compared. The last two
 * tests don't use it: one sets up its own users, and the other needs only a single edit.
 */
import { SharingUser } from "@zorvy/instructions/testing";
import { ShiftAxis } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { pasteCells } from "../clipboard/pasteCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { createAutoFilter } from "../filters/autoFilter.ts";
import { doAgain } from "../sheets/doAgain.ts";
import { mendWorkbook } from "../sheets/mendWorkbook.ts";
import { deleteCells, deleteColumns, deleteRows, insertColumns, insertRows } from "../shifts/shiftCells.ts";
import { findFaults } from "../testing/findFaults.ts";
import { runOperation, testHost } from "../testing/runOperation.ts";
import { at, cellAt, contentsOf, edit, openSheet } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";

type Operation = (context: InstructionContext) => unknown;

const type =
  (cell: string, text: string): Operation =>
  (context) =>
    writeCellText(context, cellAt(cell), text);
/**
 * The source is fixed to the three rows the list starts with, so a row that was typed below them
 * isn't part of the copy or cut.
 */
const put =
  (to: string, cut: boolean): Operation =>
  (context) =>
    buildClipboardRange(context, at("A1:B3"), at(to), { cut });

/**
 * The column names have to equal the header cells that `openList` writes into A1 and B1.
 */
const TABLE = `<table id="1" displayName="Costs" ref="A1:B3"><autoFilter ref="A1:B3"/><tableColumns>
  <tableColumn id="1" name="Item"/><tableColumn id="2" name="Cost"/></tableColumns></table>`;

/** A list in A1:B3, and the sum of its costs far below. */
async function openList(isTable: boolean): Promise<SpreadsheetModel> {
  // A word that converts to a number other than zero becomes a numeric cell, any other a string:
  // "Rent 5" gives a string cell "Rent" and a numeric cell 5.
  const rows = ["Item Cost", "Rent 5", "Food 7"].map(
    (row) => `<row>${row.replace(/\w+ ?/g, (text) => `<c t="${+text ? "n" : "str"}"><v>${text.trim()}</v></c>`)}</row>`,
  );
  const part = { content: TABLE, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId1" } as const;
  // The `r:id` here must equal the `id` of the part above, as it ties the sheet to its table.
  const table = { after: `<tableParts><tablePart r:id="rId1"/></tableParts>`, parts: { "xl/tables/table1.xml": part } };
  const model = await openSheet(rows.join(""), isTable ? table : {});
  // A table already has its filter in its own XML, so for a table this operation does nothing.
  const filter: Operation = (context) => isTable || createAutoFilter(context, at("A1:B3"));
  return edit(model, filter, type("B20", "=SUM(B2:B3)"));
}

/** Where the list is, its rows, and the last cell that a formula reads of a table if it isn't the last one there. */
function listIn(model: SpreadsheetModel): string {
  const { autoFilter, tableParts } = model.worksheet[0]!;
  const [table] = tableParts.tablePart;
  const ref = table?.table?.ref ?? autoFilter.ref!;
  // The sum starts in B20 but moves with inserted and deleted rows and columns, so it is searched
  // for in the cells around that. `read[1]` is the end of its range, "B3" for `=SUM(B2:B3)`, and
  // is undefined if `#REF!` is found first.
  const read = /:(\w+)\)|#REF!/.exec(contentsOf(model, "A18:C22").join()) ?? [];
  // For a table in A1:B3 a sum that ends at B3 adds nothing to the text. A sum that stopped at B2
  // would add "B2", and a broken one "#REF!", so the comparison with the expected list fails.
  const missed = table && !ref.endsWith(`:${read[1]}`) ? [read[1] ?? read[0]] : [];
  return [ref, ...contentsOf(model, ref), ...missed, ...findFaults(model)].join(", ");
}

/**
 * The other user's operations, then the list expected if the own user's steps are sent first, then
 * the one if the other's are. Without the last, both orders must give the same list.
 */
type Case = readonly [Operation[], typedFirst: string, typedSecond?: string];

/** What comes of two users' edits, whoever is the first, and again once they have undone and redone them. */
function editTogether(start: SpreadsheetModel, own: Operation[], [other, ...lists]: Case): void {
  const edits = [own, other];
  // Each order gets new users that begin with the same `start`, so nothing is left over from the
  // round before.
  for (const first of [0, 1]) {
    const users = edits.map(
      () =>
        new SharingUser(
          start,
          (model, steps) => doAgain(model, testHost, steps),
          undefined,
          (...change) => mendWorkbook(testHost, ...change),
        ),
    );
    const expectList = (list: string) => expect(users.map(({ model }) => listIn(model))).toEqual([list, list]);
    const replay = (user: number, way: "undo" | "redo") => {
      // Each operation was one edit, so a user has to replay as many times as it has operations to
      // take back or repeat them all.
      for (const _ of edits[user]!) users[user]!.replay(way);
      users[user]!.sendTo([users[1 - user]!]);
    };
    // Both users finish all their operations before anything is sent. A later operation of a user
    // runs on the model its earlier ones left, as deleting the row that was just typed requires.
    for (const [user, operations] of edits.entries())
      for (const operate of operations) users[user]!.edit(runOperation(users[user]!.model, operate)!.cmd.bundle);
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    const both = lists[first] ?? lists[0];
    expectList(both);
    // The first undo goes backwards, with the later user beginning, and the one at the end goes in
    // the order of sending. Either way the list from the start must come back.
    for (const user of [1 - first, first]) replay(user, "undo");
    expectList(listIn(start));
    for (const user of [first, 1 - first]) replay(user, "redo");
    expectList(both);
    for (const user of [first, 1 - first]) replay(user, "undo");
    expectList(listIn(start));
  }
}

/**
 * The own user always types "Gym" and 30 into row 4. If both users fill that row, the first one
 * keeps it and the other's entry moves below: Taxi comes to row 5 if Gym was first, and Gym to row
 * 5 if Taxi was. Notes typed further down must not become part of the list.
 */
const besideNewRow: Readonly<Record<string, Case>> = {
  "types another entry there": [
    [type("A4", "Taxi"), type("B4", "9")],
    "A1:B5, Item Cost, Rent 5, Food 7, Gym 30, Taxi 9",
    "A1:B5, Item Cost, Rent 5, Food 7, Taxi 9, Gym 30",
  ],
  "pastes two rows there": [
    [(context) => pasteCells(context, at("A4"), { rows: [[{ value: "Taxi" }], [{ value: "Bus" }]] })],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi ., Bus .",
    "A1:B6, Item Cost, Rent 5, Food 7, Taxi ., Bus ., Gym 30",
  ],
  "fills only the other cell, and writes a note below": [
    [type("B4", "9"), type("A5", "Итого"), type("A6", "Note")],
    "A1:B5, Item Cost, Rent 5, Food 7, Gym 30, . 9",
    "A1:B5, Item Cost, Rent 5, Food 7, . 9, Gym 30",
  ],
  "types two entries there": [
    [type("A4", "Taxi"), type("A5", "Bus"), type("B4", "9")],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, Taxi 9, Bus .",
    "A1:B6, Item Cost, Rent 5, Food 7, Taxi 9, Bus ., Gym 30",
  ],
  "types another one and deletes its row": [
    [type("A4", "Taxi"), (context) => deleteRows(context, 0, 3)],
    "A1:B4, Item Cost, Rent 5, Food 7, Gym 30",
  ],
  "types another one and inserts a row before it": [
    [type("A4", "Taxi"), (context) => insertRows(context, 0, 3)],
    "A1:B6, Item Cost, Rent 5, Food 7, Gym 30, . ., Taxi .",
    "A1:B6, Item Cost, Rent 5, Food 7, . ., Taxi ., Gym 30",
  ],
  "deletes a row": [[(context) => deleteRows(context, 0, 1)], "A1:B3, Item Cost, Food 7, Gym 30"],
  "inserts a row": [[(context) => insertRows(context, 0, 2)], "A1:B5, Item Cost, Rent 5, . ., Food 7, Gym 30"],
  "moves it away": [[put("E1", true)], "A1:B4, Item Cost, Rent 5, Food 7, Gym 30", "E1:F3, Item Cost, Rent 5, Food 7"],
};

// Only the names go into the parameters, because they make up the test title. The operations are
// looked up by `act` in the test.
test.each(
  Object.keys(besideNewRow).flatMap((act) => [true, false].map((isTable) => [isTable ? "table" : "filter", act])),
)("a %s takes in what one user types below it while another one %s", async (kind, act) => {
  const start = await openList(kind === "table");
  editTogether(start, [type("A4", "Gym"), type("B4", "30")], besideNewRow[act!]!);
});

test("of two rows that are typed at once below a list, where only one is blank, the second has no place at all", async () => {
  // The note in A5 leaves row 4 as the only blank one, so the later entry can't move down as in
  // the tests above. It must be missing from the list as a whole, also its 9 in B4.
  const start = edit(await openList(true), type("A5", "Note"));
  const taxi: Case = [
    [type("B4", "9"), type("A4", "Taxi")],
    "A1:B4, Item Cost, Rent 5, Food 7, Gym .",
    "A1:B4, Item Cost, Rent 5, Food 7, Taxi 9",
  ];
  editTogether(start, [type("A4", "Gym")], taxi);
});

// Different columns keep both new names. If both users choose "Sum", the first one gets it and the
// other column keeps its old name, so the table never has two columns of one name.
test.each<[string, ...Case]>([
  ["types below", [type("A4", "Gym")], "A1:B4, Item Sum, Rent 5, Food 7, Gym ."],
  ["deletes a row", [(context) => deleteRows(context, 0, 1)], "A1:B2, Item Sum, Food 7"],
  ["names another one", [type("A1", "What")], "A1:B3, What Sum, Rent 5, Food 7"],
  [
    "gives another one that name",
    [type("A1", "Sum")],
    "A1:B3, Item Sum, Rent 5, Food 7",
    "A1:B3, Sum Cost, Rent 5, Food 7",
  ],
])("a column of a table gets its name while another user %s", async (_, ...other) => {
  editTogether(await openList(true), [type("B1", "Sum")], other);
});

const LIST = "A1:B3, Item Cost, Rent 5, Food 7";

// Two single deletions together take all the data, yet one blank row must stay below the header.
// Where "Gym" is typed first, the table has grown to A1:B4, and removing only A1:A3 sideways would
// tear it, so the list stays whole. In the last case 7 moves up to row 2 and the 9 typed in A4
// follows to row 3.
test.each<[string, Operation[], ...Case]>([
  [
    "each delete one of its last two rows",
    [(context) => deleteRows(context, 0, 1)],
    [(context) => deleteRows(context, 0, 2)],
    "A1:B2, Item Cost, . .",
  ],
  ["copy it and type where the copy's header comes", [put("E1", false)], [type("F1", "Gym")], LIST],
  [
    "delete a column's cells and type below it",
    [(context) => deleteCells(context, at("A1:A3"), ShiftAxis.X)],
    [type("A4", "Gym")],
    "A1:A3, Cost, 5, 7",
    "A1:B4, Item Cost, Rent 5, Food 7, Gym .",
  ],
  [
    "delete a row, and a column before they type below it",
    [(context) => deleteRows(context, 0, 1)],
    [(context) => deleteColumns(context, 0, 0), type("A4", "9")],
    "A1:A3, Cost, 7, 9",
  ],
])("a table agrees with its cells when two users %s", async (_, own, ...other) => {
  editTogether(await openList(true), own, other);
});

test.each([0, 1])(
  "a table loses one column and gets another when two users do that at once (user %i is first)",
  async (first) => {
    const start = edit(await openList(true), type("A21", "=SUM(Costs[Cost])"), (context) =>
      insertColumns(context, 0, 2),
    );
    // Both start from Item and Cost: the new column goes between them and Item is deleted, so the
    // blank column comes before Cost in either order.
    const edits: Operation[] = [(context) => insertColumns(context, 0, 1), (context) => deleteColumns(context, 0, 0)];
    const users = edits.map((operate) => {
      const user = new SharingUser(start, undefined, undefined, (...change) => mendWorkbook(testHost, ...change));
      user.edit(runOperation(start, operate)!.cmd.bundle);
      return user;
    });
    for (const user of [first, 1 - first]) users[user]!.sendTo([users[1 - user]!]);
    const lists = users.map(({ model }) => [listIn(model), ...findFaults(model)].join());
    expect(lists).toEqual([lists[0], lists[0]]);
    expect(lists[0]).toBe("A1:B3, Column1 Cost, . 5, . 7");
    // Who deletes first may have to wait for the other one to undo his new column.
    for (const user of [1, 0, 1]) {
      users[user]!.replay("undo");
      users[user]!.sendTo([users[1 - user]!]);
    }
    expect(users.map(({ model }) => listIn(model))).toEqual([listIn(start), listIn(start)]);
  },
);

test("formulas that read only data of a table read its blank row once all of that is deleted", async () => {
  const start = edit(await openList(true), type("A20", "=$B$3+C3"));
  // Rows 2 and 3 are deleted but the table keeps a blank row 2, so the formulas move up by just
  // one row, to row 19. `$B$3` and the sum then read B2, while C3 lies outside the table and
  // becomes an error.
  expect(
    contentsOf(
      edit(start, (context) => deleteRows(context, 0, 1, 2)),
      "A19:B19",
    ),
  ).toEqual(["=$B$2+#REF! =SUM(B2:B2)"]);
});
