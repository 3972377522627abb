/*
 * Plays out what two users of one workbook end up with when one of them merges cells while the
 * other types, sorts, inserts, cuts or moves there. Most cases go through share, which lets two
 * users start from the same model, takes a list of turns, and passes edits on either after each
 * turn or after the last one. Both models must then show the same cells and merged ranges. The
 * order of sending decides which of two clashing edits holds, so several cases come in both
 * orders. What clashes is refused as a whole, and the tests also look at who was refused.
 */
import { fromSqref } from "@zorvy/ranges";
import {
  buildClipboardRange,
  copySheet,
  type InstructionContext,
  insertRows,
  mergeSelections,
  moveLines,
  sortRows,
  writeCellText,
} from "@zorvy/sheet-operations";
import { at, cellAt, contentsOf, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharingUser } from "../testing/SharingUser.ts";

const merge = (ranges: string) => (context: InstructionContext) => mergeSelections(context, 0, fromSqref(ranges));
const refsOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref);

test("merging cells leaves alone what another user types into the first one, and so does undo", async () => {
  // Both edits are made from this one model, so neither knows of the other. Merging A1:B2 empties
  // B1, and its 2 has to come back with undo although A1 has become 9 in the meantime.
  const model = await openSheet(`<row><c><v>1</v></c><c><v>2</v></c></row>`);
  const [merging, typing] = [new SharingUser(model), new SharingUser(model)];
  typing.edit(runOperation(model, (context) => writeCellText(context, cellAt("A1"), "9"))!.cmd.bundle);
  merging.edit(runOperation(model, merge("A1:B2"))!.cmd.bundle);
  typing.sendTo([merging]);
  expect(contentsOf(merging.model, "A1:B1")).toEqual(["9 ."]);
  merging.replay("undo");
  expect([contentsOf(merging.model, "A1:B1"), refsOf(merging.model)]).toEqual([["9 2"], []]);
});

type Act = ((context: InstructionContext) => unknown) | "undo" | "redo";

const write =
  (cell: string, text: string): Act =>
  (context) =>
    writeCellText(context, cellAt(cell), text);

type Turns = readonly (readonly [user: 0 | 1, act: Act])[];

/** Two users of a sheet with 1 in A1, the first of whom merges cells. Each turn is one of theirs, after which both hear of it. */
async function share(turns: Turns, areTogether = false, rows = `<row><c><v>1</v></c></row>`) {
  const model = await openSheet(rows);
  const users = [new SharingUser(model), new SharingUser(model)] as const;
  const send = (user: 0 | 1) => users[user].sendTo([users[1 - user]!]);
  const take = ([user, act]: (typeof turns)[number]) => {
    // An operation runs on its own user's model as it stands at that turn. One that changes
    // nothing has no edit to pass on and makes the case fail here.
    if (typeof act === "string") users[user].replay(act);
    else users[user].edit(runOperation(users[user].model, act)!.cmd.bundle);
    // Sent at once, the next turn is made by somebody who knows of this one. Otherwise all turns
    // are made blindly and meet only in the loop below.
    if (!areTogether) send(user);
  };
  turns.forEach(take);
  // Sending follows the order of the turns, so whoever has the first turn is heard first. A case
  // picks the edit that comes first by the order in which it lists its turns.
  if (areTogether) for (const [user] of turns) send(user);
  const [shown, other] = users.map(({ model }) => [contentsOf(model, "A1:C2"), refsOf(model)]);
  expect(other).toEqual(shown);
  return { users, send, shown, refused: users.map(({ isRefused }) => isRefused) };
}

/**
 * The new row 2 lies inside A1:C2, so the merged range has to grow to A1:C3, and a 77 typed into
 * C2 afterwards stands in the new row.
 */
const insertRow: Act = (context) => insertRows(context, 0, 1, 1);

test.each<[string, first: 0 | 1, ref: string, Act[]]>([
  ["after", 0, "A1:C2", [write("C2", "77")]],
  ["before", 1, "A1:C2", [write("C2", "77")]],
  ["with its row after", 0, "A1:C3", [insertRow, write("C2", "77")]],
  ["with its row before", 1, "A1:C3", [insertRow, write("C2", "77")]],
])(
  "what one types while another merges the cell counts only once that is undone (it is there %s that)",
  async (_, first, ref, acts) => {
    // The merge is made without knowledge of the 77. Whichever of the two is sent first, the
    // merged cells win and C2 looks empty to both users.
    const merging: Turns = [[0, merge("A1:C2")]];
    const typing = acts.map((act) => [1, act] as const);
    const { users, send, shown } = await share(first ? [...typing, ...merging] : [...merging, ...typing], true);
    expect(shown).toEqual([["1 . .", ". . ."], [ref]]);
    // Parting the cells must bring up the 77 for both users, which shows that the merge has hidden
    // it without losing it.
    users[0].replay("undo");
    send(0);
    expect(users.map(({ model }) => contentsOf(model, "A1:C2"))).toEqual([
      ["1 . .", ". . 77"],
      ["1 . .", ". . 77"],
    ]);
    // The typing is still an edit of its own that its user can take back after all this.
    users[1].replay("undo");
    expect(contentsOf(users[1].model, "A1:C2")).toEqual(["1 . .", ". . ."]);
  },
);

test.each<[string, Act[]]>([
  ["redoes", [write("C2", "77"), "undo"]],
  ["gets back by undo", [write("C2", "77"), write("C2", "")]],
])("what one %s in cells that another has merged since is refused until these are parted", async (_, acts) => {
  // The step that would bring the 77 back is a redo if the last act was an undo, and an undo if
  // the last act had emptied C2.
  const back = acts.at(-1) === "undo" ? "redo" : "undo";
  const turns = acts.map((act) => [1, act] as const);
  const before = await share([...turns, [0, merge("A1:C2")], [1, back]]);
  expect([before.shown, before.refused]).toEqual([
    [["1 . .", ". . ."], ["A1:C2"]],
    [false, true],
  ]);
  // The same step is tried once more after the merge is undone, and now works. A refused replay
  // therefore has to stay available instead of being used up.
  const { shown } = await share([...turns, [0, merge("A1:C2")], [1, back], [0, "undo"], [1, back]]);
  expect(shown).toEqual([["1 . .", ". . 77"], []]);
});

test("a copied sheet keeps the merged cells below which its file has something, also while another user types", async () => {
  // B1 holds a 2 although it is merged with A1, so the file has something in a covered cell.
  const model = await openSheet(`<row><c><v>1</v></c><c><v>2</v></c></row>`, {
    after: `<mergeCells><mergeCell ref="A1:B1"/></mergeCells>`,
  });
  const [copying, typing] = [new SharingUser(model), new SharingUser(model)];
  copying.edit(runOperation(model, (context) => copySheet(context, 0))!.cmd.bundle);
  typing.edit(runOperation(model, (context) => writeCellText(context, cellAt("C2"), "77"))!.cmd.bundle);
  typing.sendTo([copying]);
  // The refs are read from both sheets, since the copy needs the merged range as much as its
  // source does.
  const refs = copying.model.worksheet.map((sheet) => sheet!.mergeCells.mergeCell.map(({ ref }) => ref));
  expect(refs).toEqual([["A1:B1"], ["A1:B1"]]);
});

/**
 * Two rows of three cells, 1 2 3 above 4 5 6, so that a lost or misplaced cell can be told by its
 * number.
 */
const SIX = ["123", "456"].map((row) => `<row>${[...row].map((v) => `<c><v>${v}</v></c>`).join("")}</row>`).join("");
/**
 * Takes the whole first row. The target 2 counts before that row is taken out, so it ends up as
 * row 2 and the cells read 4 5 6, 1 2 3.
 */
const moveRow: Act = (context) => moveLines(context, [0, 0, -1, 0, -1], 2);
/**
 * Descending by the first column puts 4 5 6 above 1 2 3, which differs from the start and so shows
 * whether the sorting took place.
 */
const sort: Act = (context) => sortRows(context, { area: [0, 0, 0, 1, 2], column: 0, order: { descending: true } });

// The last two values are the merged ranges that remain and the user who is refused. In the first
// two cases the other user takes back his own edit at the end, so that anything a refused redo had
// left behind would show against the untouched 1 2 3, 4 5 6.
test.each<[string, boolean, Turns, shown: string[], refs: string[], refused: 0 | 1]>([
  [
    "redoes that over what another has typed",
    false,
    [
      [0, merge("A1:C2")],
      [0, "undo"],
      [1, write("B2", "77")],
      [0, "redo"],
      [1, "undo"],
    ],
    ["1 2 3", "4 5 6"],
    [],
    0,
  ],
  [
    "redoes that over other merged cells",
    false,
    [
      [0, merge("A1:A2")],
      [0, "undo"],
      [1, merge("A2:B2")],
      [0, "redo"],
      [1, "undo"],
    ],
    ["1 2 3", "4 5 6"],
    [],
    0,
  ],
  [
    "redoes that after another has moved a row",
    false,
    [
      [0, merge("A1:A2")],
      [0, "undo"],
      [1, moveRow],
      [0, "redo"],
    ],
    ["4 5 6", "1 2 3"],
    [],
    0,
  ],
  [
    "redoes that after another has cut one of them",
    false,
    [
      [0, merge("A1:A2")],
      [0, "undo"],
      [1, (context) => buildClipboardRange(context, at("A2"), at("C2"), { cut: true })],
      [0, "redo"],
    ],
    ["1 2 3", ". 5 4"],
    [],
    0,
  ],
  [
    "does so before another sorts",
    true,
    [
      [0, merge("A1:C2")],
      [1, sort],
    ],
    ["1 . .", ". . ."],
    ["A1:C2"],
    1,
  ],
  [
    "does so after another has sorted",
    true,
    [
      [1, sort],
      [0, merge("A1:C2")],
    ],
    ["4 5 6", "1 2 3"],
    [],
    0,
  ],
  [
    "does so before another moves a row",
    true,
    [
      [0, merge("A1:A2")],
      [1, moveRow],
    ],
    ["1 2 3", ". 5 6"],
    ["A1:A2"],
    1,
  ],
  [
    "does so after another has moved a row",
    true,
    [
      [1, moveRow],
      [0, merge("A1:A2")],
    ],
    ["4 5 6", "1 2 3"],
    [],
    0,
  ],
])("who merges cells and %s gets all of that or nothing", async (_, areTogether, turns, contents, refs, refused) => {
  // The place of the first true is the number of the refused user. It would be -1 if nobody was
  // refused, which no case expects.
  const result = await share(turns, areTogether, SIX);
  expect([result.shown, result.refused.indexOf(true)]).toEqual([[contents, refs], refused]);
});
