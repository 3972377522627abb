/*
 * Checks that sheets keep distinct names, their places and the formulas that read them while two
 * users add, delete, rename, copy and move them. Some tests hand both edits to a SharedWorkbook.
 * Others let two SharingUser objects exchange edits step by step, because the outcome depends on
 * who has heard of what before an undo. The last test tries every short series of operations,
 * takes back all of it and compares the order of the sheets with the start.
 */
import {
  addSheet,
  copySheet,
  deleteSheet,
  type InstructionContext,
  moveSheet,
  renameDefinedName,
  renameSheet,
  setCellValues,
} from "@zorvy/sheet-operations";
import { contentsOf, openSheet, runOperation } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharedWorkbook } from "../testing/SharedWorkbook.ts";
import { SharingUser } from "../testing/SharingUser.ts";

/**
 * The names come in the order of the sheets, so comparing this text checks places as well as
 * names.
 */
const namesOf = ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet.map(({ name }) => name).join();

test("two users who add a sheet at the same moment both have theirs, and what they have put there", async () => {
  const model = await openSheet("");
  // Both calls start from the same model, so each user gets a sheet named Sheet1. The value also
  // picks the row of the formula on the first sheet, A2 for 1 and A3 for 2, so that the two
  // formulas don't overwrite each other.
  const add = (value: number) =>
    runOperation(model, (context) => {
      const sheet = addSheet(context);
      setCellValues(context, [
        { path: [sheet, 0, 0], value },
        { path: [0, value, 0], value: { formula: "=Sheet1!A1" } },
      ]);
    })!;
  const shared = new SharedWorkbook(model);
  // The second Sheet1 has to become Sheet2 on arrival, and the formula that came with it has to
  // follow, or A3 would read the first user's sheet.
  shared.commitAtOnce(0, add(1), add(2));
  expect([namesOf(shared.model), ...contentsOf(shared.model, "A2:A3")]).toEqual([
    "Data,Sheet1,Sheet2",
    "=Sheet1!A1",
    "=Sheet2!A1",
  ]);
});

// Names that differ only in case count as the same, so plan takes the name of Plan. If user 0
// undoes first, his sheet comes back as Plan (2). Once user 1 gives the name up, before or after
// that, it is Plan again, and the formula has to follow each time.
test.each([
  [[0], "Data,Plan (2),plan", "='Plan (2)'!A1"],
  [[1, 0], "Data,Plan,Other", "=Plan!A1"],
  [[0, 1], "Data,Plan,Other", "=Plan!A1"],
])("a deleted sheet comes back under another name only while its own is taken: undo by %j", async (users, ...after) => {
  const model = await openSheet(`<row r="1"><c r="A1"><f>Plan!A1</f></c></row>`, {
    sheets: { Plan: "<sheetData/>", Other: "<sheetData/>" },
  });
  const shared = new SharedWorkbook(model);
  const commit = (user: number, operate: (context: InstructionContext) => unknown) =>
    shared.commit(user, runOperation(shared.model, operate)!);
  commit(0, (context) => deleteSheet(context, 1));
  // With Plan gone, index 1 is the sheet Other.
  commit(1, (context) => renameSheet(context, 1, "plan"));
  for (const user of users) shared.replay(user, "undo");
  expect([namesOf(shared.model), ...contentsOf(shared.model, "A1")]).toEqual(after);
});

test.each<[string, number, string]>([
  ["another name", 0, "Own"],
  ["the name that he gives to another one", 1, "Theirs"],
])("who has been refused %s for a sheet doesn't get it when the other user takes his back", async (_, sheet, name) => {
  const model = await openSheet(`<row r="1"><c r="A1"><f>Other!A1</f></c></row>`, {
    sheets: { Other: "<sheetData/>" },
  });
  // The refused renaming may have been sent before the other user takes his back, or it may still
  // wait with its user. In neither case may it take effect once the name is free.
  for (const isSent of [true, false]) {
    const [other, own] = [new SharingUser(model), new SharingUser(model)];
    const rename = (user: SharingUser, at: number, to: string) =>
      user.edit(runOperation(user.model, (context) => renameSheet(context, at, to))!.cmd.bundle);
    // Both rename without knowing of each other, and the other user is heard first. In one case
    // they want the same sheet, in the other the same name for different sheets.
    rename(own, sheet, name);
    rename(other, 0, "Theirs");
    other.sendTo([own]);
    if (isSent) own.sendTo([other]);
    other.replay("undo");
    other.sendTo([own]);
    own.sendTo([other]);
    // Undo and redo mustn't bring the refused renaming back to life either.
    for (const way of ["undo", "redo"] as const) own.replay(way);
    own.sendTo([other]);
    for (const user of [other, own])
      expect([namesOf(user.model), ...contentsOf(user.model, "A1")]).toEqual(["Data,Other", "=Other!A1"]);
  }
});

/**
 * Each key is a series of steps, a user and what he does, and its value is the name that has to
 * hold at the end. User 0 always renames to Plan and user 1 to Fact. In the first series the undo
 * of user 0 changes nothing visible, as Fact has replaced his name, and the undo of user 1 then
 * leads back to Plan. In the third one Old was back before Fact arrived, so Fact is refused.
 */
const SERIES = {
  "0 rename, 0 send, 1 rename, 1 send, 0 undo, 0 send, 1 undo, 1 send": "Plan",
  "0 rename, 0 send, 1 rename, 0 undo, 1 send, 0 send": "Fact",
  "0 rename, 0 send, 1 rename, 0 undo, 0 send, 1 send": "Old",
  "0 rename, 1 rename, 0 send, 1 send": "Plan",
  "0 rename, 1 rename, 0 send, 1 send, 0 undo, 0 send": "Old",
};

test.each(Object.entries(SERIES))(
  "all formulas know a sheet and cells that two users rename: %s",
  async (series, name) => {
    // The formula names both the sheet and the cells, and the defined name refers to the sheet
    // too, so a renaming that misses one of these places shows.
    const model = await openSheet(`<row r="1"><c r="A1"><f>Old!A1+OldCells</f></c></row>`, {
      sheets: { Old: "<sheetData/>" },
      workbook: `<definedNames><definedName name="OldCells">Old!$A$1</definedName></definedNames>`,
    });
    const renamings: ((context: InstructionContext, name: string) => unknown)[] = [
      (context, name) => renameSheet(context, 1, name),
      (context, name) => {
        // The current name is looked up at each call, because it may already be another one than
        // OldCells.
        const [cells] = context.model.workbook.definedNames.definedName;
        return renameDefinedName(context, { name: cells!.name! }, `${name}Cells`);
      },
    ];
    // The same series runs once for the sheet and once for the defined name, as both have to
    // follow the same rules.
    const seen = renamings.map((rename) => {
      const users = [new SharingUser(model), new SharingUser(model)];
      for (const [at, act] of series.split(", ").map((step) => step.split(" "))) {
        const user = users[Number(at)]!;
        if (act === "send") user.sendTo(users.filter((other) => other !== user));
        else if (act === "undo") user.replay("undo");
        else
          user.edit(runOperation(user.model, (context) => rename(context, at === "0" ? "Plan" : "Fact"))!.cmd.bundle);
      }
      return users.map((user) => {
        const [cells] = user.model.workbook.definedNames.definedName;
        return [namesOf(user.model), cells!.name, cells!.v_, ...contentsOf(user.model, "A1")].join(" ");
      });
    });
    // With Plan, the first text reads "Data,Plan OldCells Plan!$A$1 =Plan!A1+OldCells". Renaming
    // one kind has to leave the other as it was.
    const [sheet, cells] = [
      `Data,${name} OldCells ${name}!$A$1 =${name}!A1+OldCells`,
      `Data,Old ${name}Cells Old!$A$1 =Old!A1+${name}Cells`,
    ];
    expect(seen).toEqual([
      [sheet, sheet],
      [cells, cells],
    ]);
  },
);

const last = ({ model }: InstructionContext) => model.worksheet.length - 1;
const add = (context: InstructionContext) => addSheet(context);
const copy = (context: InstructionContext) => copySheet(context, 0);
const move = (context: InstructionContext) => moveSheet(context, last(context), 0);
const remove = (context: InstructionContext) => deleteSheet(context, last(context));

test.each([
  ["move them", [move], 2],
  ["add, copy and delete them", [add, copy, remove], 3],
])("all sheets are in their places again once two users who %s have undone that", async (_, operations, length) => {
  const model = await openSheet("", { sheets: { Other: "<sheetData/>" } });
  // Each user can do each of the operations, which gives two acts for moving and six for the rest.
  const acts = [0, 1].flatMap((user) => operations.map((operate) => ({ user, operate })));
  const wrong: string[] = [];
  // Extends a series by each act until it has the wanted length, and then runs it with both orders
  // of undoing. That makes 2² · 2 = 8 runs for moving and 6³ · 2 = 432 for the other case.
  const tryBehind = (before: typeof acts) => {
    for (const act of acts) {
      const series = [...before, act];
      if (series.length < length) tryBehind(series);
      else for (const first of [0, 1]) wrong.push(...findWrongOrder(model, series, [first, 1 - first]));
    }
  };
  tryBehind([]);
  // Failures are collected instead of stopping at the first one, so the message shows all series
  // that go wrong.
  expect(wrong).toEqual([]);
});

function findWrongOrder(
  model: SpreadsheetModel,
  series: readonly { readonly user: number; readonly operate: (context: InstructionContext) => unknown }[],
  undoing: readonly number[],
): string[] {
  const shared = new SharedWorkbook(model);
  const seen = series.map(({ user, operate }) => {
    const applied = runOperation(shared.model, operate);
    // An operation that changes nothing in the present state gives no edit and is passed over. The
    // series is still described by its names.
    if (applied) shared.commit(user, applied);
    return `${user}: ${namesOf(shared.model)}`;
  });
  // One user takes back everything before the other one begins. The loop ends when replay reports
  // that there was nothing more to undo.
  for (const user of undoing) while (shared.replay(user, "undo"));
  const names = namesOf(shared.model);
  // The result is empty if the order is right. Otherwise it is one text with the names after each
  // step, which is enough to follow the series by hand.
  return names === namesOf(model) ? [] : [[...seen, `undone by ${undoing}: ${names}`].join("; ")];
}
