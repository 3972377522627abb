import { SharingUser } from "@zorvy/instructions/testing";
import { fromA1Text, fromSqref, toA1Text } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { expandRangeOverMergedCells, normalizeMergedCellPath } from "../areas/expandRangeOverMergedCells.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { applyBorders } from "../borders/applyBorders.ts";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { moveLines } from "../clipboard/moveLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setFont } from "../formats/setFont.ts";
import { copySheet } from "../sheets/copySheet.ts";
import { insertRows } from "../shifts/shiftCells.ts";
import { sortRows } from "../sorting/sortRows.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { describeBorders } from "../testing/describeBorders.ts";
import { runOperation } from "../testing/runOperation.ts";
import { answerOf, at, cellAt, contentsOf, edit, mapCells, openSheet, openTable } from "../testing/sheetFixtures.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { type MergeOptions, mergeSelections } from "./mergeSelections.ts";
import { unmergeCells } from "./unmergeCells.ts";

const merge = (ranges: string, options?: MergeOptions) => (context: InstructionContext) =>
  mergeSelections(context, 0, fromSqref(ranges), options);
const refsOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.mergeCells.mergeCell.map(({ ref }) => ref);

const ROWS = `<row r="1"><c r="C1"><v>1</v></c><c r="E1"><f t="shared" si="0" ref="E1:E3">$C1+Data!C1</f></c></row>
  <row r="2"><c r="A2"><v>2</v></c><c r="B2"><v>3</v></c><c r="E2"><f t="shared" si="0"/></c></row>
  <row r="3"><c r="E3"><f t="shared" si="0"/></c></row>`;

test("the first value moves to the root, formulas follow it, and the answer says where others are lost", async () => {
  const before = await openSheet(ROWS);
  expect(answerOf(before, merge("A1:C1 A2:B3"))).toEqual({ ok: true, payload: [cellAt("A2")] });
  expect(contentsOf(edit(before, merge("A1:C2")), "A1:E3")).toEqual([
    "1 . . . =$A1+Data!C1",
    ". . . . =$A1+Data!C2",
    ". . . . =$C3+Data!C3",
  ]);
  expect(contentsOf(edit(before, merge("D2:E2")), "D2:E3")).toEqual(["=$C2+Data!C2 .", ". =$C3+Data!C3"]);
});

test.each<[string, MergeOptions, string[]]>([
  ["A1 H8", {}, ["B2:C3", "F6:G6"]],
  ["C3:D4", {}, ["F6:G6", "B2:D4"]],
  ["A2:C3", { across: true }, ["F6:G6", "A2:C2", "A3:C3"]],
  ["H:I", { across: true }, ["B2:C3", "F6:G6", "H1:I1", "H2:I2", "H3:I3"]],
  ["F:H", { alignCenter: true }, ["B2:C3", "F1:H1048576"]],
])("merging %s with %j leaves %j", async (ranges, options, refs) => {
  const before = await openSheet(ROWS, {
    after: `<mergeCells><mergeCell ref="B2:C3"/><mergeCell ref="F6:G6"/></mergeCells>`,
  });
  const model = edit(before, merge(ranges, options));
  expect(refsOf(model)).toEqual(refs);
  expect(model.worksheet[0]!.sheetData.usedArea![2]).toBeLessThan(10);
});

test("merging is refused for selections that overlap, in a table and in an array", async () => {
  const array = await openSheet(`<row><c><f t="array" ref="A1:A2">{1;2}</f></c></row>`);
  const answers = [
    answerOf(array, merge("C1:D2 D2:E3")),
    answerOf(await openTable(), merge("C3:D4")),
    answerOf(array, merge("A1:B2")),
  ];
  expect(answers).toMatchObject([
    { error: "selections-overlap" },
    { error: "merge-in-table" },
    { error: "part-of-array" },
  ]);
});

test("a merged range has the style of its value and only whole edges, and spreads that when it is taken apart", async () => {
  const thin = { style: "thin" };
  const merged = edit(
    await openSheet(ROWS),
    (context) => setFont(context, [at("C1")], { b: true }),
    (context) =>
      applyBorders(context, [at("A1:C2")], { left: thin, bottom: thin, innerHorizontal: thin, innerVertical: thin }),
    (context) => applyBorders(context, [at("A1:B1")], { top: thin }),
    merge("A1:C2", { alignCenter: true }),
  );
  const looks = (model: SpreadsheetModel) =>
    mapCells(
      "A1:C2",
      (cell) => `${cellFormatAt(model, cell).font.b}/${cellFormatAt(model, cell).alignment.horizontal}`,
    );
  expect(looks(merged)[0]).toBe("true/center true/center true/center");
  expect(describeBorders(merged, "A1:C2")).toEqual(["l . .", "lb b b"]);

  const parted = edit(merged, merge("A5:B5 A6:B6"), (context) => unmergeCells(context, [at("B2:B5")]));
  expect(refsOf(parted)).toEqual(["A6:B6"]);
  expect(looks(parted)[1]).toBe("true/undefined true/undefined true/undefined");
  expect(describeBorders(parted, "A1:C2")).toEqual(["l . .", "lb b b"]);
});

test.each([
  ["C1:D4", [0, 1, 0, 0], {}, "B1:D4"],
  ["C1:D4", [0, 0, 0, 0], {}, "C1:D4"],
  ["C3:E3", [1, 1, 1, 1], {}, "B2:F5"],
  ["C3:E3", [0, 0, 1, 1], {}, "C3:F5"],
  ["C:C", [1, 1, 1, 1], {}, "B:C"],
  ["C1:D4", [1, 1, 1, 1], { hiddenColumns: new Set([1, 2]) }, "C1:D4"],
  ["C1:D4", [1, 1, 1, 1], { hiddenRows: new Set([1]) }, "B1:D4"],
] as const)("%s grows at the edges %j with %j into %s", async (range, edges, hidden, result) => {
  const merges = `<mergeCells><mergeCell ref="B2:C3"/><mergeCell ref="E3:F3"/><mergeCell ref="F2:F5"/></mergeCells>`;
  const index = mergeIndexOf((await openSheet(ROWS, { after: merges })).worksheet[0]!);
  expect(toA1Text(expandRangeOverMergedCells(fromA1Text(range)!, index, edges, hidden))).toBe(result);
});

test("the first cell of a merged range stands for all of it", async () => {
  const merges = `<mergeCells><mergeCell ref="B2:C3"/></mergeCells>`;
  const index = mergeIndexOf((await openSheet(ROWS, { after: merges })).worksheet[0]!);
  const normalized = ["B2", "C3", "B2:B3", "A1"].map((cell) => normalizeMergedCellPath(fromA1Text(cell)!, index));
  expect(normalized.map(toA1Text)).toEqual(["B2:C3", "C3", "B2:B3", "A1"]);
});

test("merging cells leaves alone what another user types into the first one, and so does undo", async () => {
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
    if (typeof act === "string") users[user].replay(act);
    else users[user].edit(runOperation(users[user].model, act)!.cmd.bundle);
    if (!areTogether) send(user);
  };
  turns.forEach(take);
  if (areTogether) for (const [user] of turns) send(user);
  const [shown, other] = users.map(({ model }) => [contentsOf(model, "A1:C2"), refsOf(model)]);
  expect(other).toEqual(shown);
  return { users, send, shown, refused: users.map(({ isRefused }) => isRefused) };
}

const insertRow: Act = (context) => insertRows(context, 0, 1, 1);

test.each<[string, first: 0 | 1, ref: string, Act[]]>([
  ["after", 0, "A1:C2", [write("C2", "77")]],
  ["before", 1, "A1:C2", [write("C2", "77")]],
  ["with its row after", 0, "A1:C3", [insertRow, write("C2", "77")]],
  ["with its row before", 1, "A1:C3", [insertRow, write("C2", "77")]],
])(
  "what one types while another merges the cell counts only once that is undone (it is there %s that)",
  async (_, first, ref, acts) => {
    const merging: Turns = [[0, merge("A1:C2")]];
    const typing = acts.map((act) => [1, act] as const);
    const { users, send, shown } = await share(first ? [...typing, ...merging] : [...merging, ...typing], true);
    expect(shown).toEqual([["1 . .", ". . ."], [ref]]);
    users[0].replay("undo");
    send(0);
    expect(users.map(({ model }) => contentsOf(model, "A1:C2"))).toEqual([
      ["1 . .", ". . 77"],
      ["1 . .", ". . 77"],
    ]);
    users[1].replay("undo");
    expect(contentsOf(users[1].model, "A1:C2")).toEqual(["1 . .", ". . ."]);
  },
);

test.each<[string, Act[]]>([
  ["redoes", [write("C2", "77"), "undo"]],
  ["gets back by undo", [write("C2", "77"), write("C2", "")]],
])("what one %s in cells that another has merged since is refused until these are parted", async (_, acts) => {
  const back = acts.at(-1) === "undo" ? "redo" : "undo";
  const turns = acts.map((act) => [1, act] as const);
  const before = await share([...turns, [0, merge("A1:C2")], [1, back]]);
  expect([before.shown, before.refused]).toEqual([
    [["1 . .", ". . ."], ["A1:C2"]],
    [false, true],
  ]);
  const { shown } = await share([...turns, [0, merge("A1:C2")], [1, back], [0, "undo"], [1, back]]);
  expect(shown).toEqual([["1 . .", ". . 77"], []]);
});

test("a copied sheet keeps the merged cells below which its file has something, also while another user types", async () => {
  const model = await openSheet(`<row><c><v>1</v></c><c><v>2</v></c></row>`, {
    after: `<mergeCells><mergeCell ref="A1:B1"/></mergeCells>`,
  });
  const [copying, typing] = [new SharingUser(model), new SharingUser(model)];
  copying.edit(runOperation(model, (context) => copySheet(context, 0))!.cmd.bundle);
  typing.edit(runOperation(model, (context) => writeCellText(context, cellAt("C2"), "77"))!.cmd.bundle);
  typing.sendTo([copying]);
  const refs = copying.model.worksheet.map((sheet) => sheet!.mergeCells.mergeCell.map(({ ref }) => ref));
  expect(refs).toEqual([["A1:B1"], ["A1:B1"]]);
});

const SIX = ["123", "456"].map((row) => `<row>${[...row].map((v) => `<c><v>${v}</v></c>`).join("")}</row>`).join("");
const moveRow: Act = (context) => moveLines(context, [0, 0, -1, 0, -1], 2);
const sort: Act = (context) => sortRows(context, { area: [0, 0, 0, 1, 2], column: 0, order: { descending: true } });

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
  const result = await share(turns, areTogether, SIX);
  expect([result.shown, result.refused.indexOf(true)]).toEqual([[contents, refs], refused]);
});
