/*
 * Plays out edits of two simulated users who share a workbook, and checks that formulas keep
 * reading a thing whose name the other user changes. The first test runs each series of steps for
 * a sheet, a defined name and a table column, and puts what it observes in the places where the
 * series says what to expect, so that one string comparison checks the order and the results. The
 * second test lets both users give one name to different cells before either has sent anything. In
 * both, edits reach the other user only by an explicit send, and joined changes go through
 * `mendWorkbook`.
 */
import {
  addDefinedName,
  addSheet,
  type InstructionContext,
  renameDefinedName,
  renameSheet,
  writeCellText,
} from "@zorvy/sheet-operations";
import { cellAt, contentsOf, edit, openTable, runOperation, testHost } from "@zorvy/sheet-operations/testing";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { SharingUser } from "../testing/SharingUser.ts";
import { mendWorkbook } from "./mendWorkbook.ts";

/** What gives something that is called Old another name, and a formula that reads it. */
const KINDS = {
  sheet: {
    rename: (context: InstructionContext, name: string) => renameSheet(context, 1, name),
    nameIn: ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet[1]!.name,
    formula: (name: string) => `=${name}!A1+1`,
  },
  "defined name": {
    rename(context: InstructionContext, name: string) {
      const [own] = context.model.workbook.definedNames.definedName;
      // Relies on the name from the setup staying first in the list, also once typing has added
      // `Total`.
      return renameDefinedName(context, { name: own!.name! }, name);
    },
    nameIn: ({ workbook }: SpreadsheetModel) => workbook.definedNames.definedName[0]!.name,
    formula: (name: string) => `=SUM(${name})`,
  },
  "table column": {
    // A column is renamed by writing over its header cell, so this also needs the table to take
    // its column names from there.
    rename: (context: InstructionContext, name: string) => writeCellText(context, cellAt("B1"), name),
    nameIn: ({ worksheet }: SpreadsheetModel) =>
      worksheet[0]!.tableParts.tablePart[0]!.table!.tableColumns!.tableColumn[1]!.name,
    formula: (name: string) => `=SUM(Sales[${name}])`,
  },
};

/** What two users do, and between that the name by which a cell and a defined name read the thing then, for both. */
const SERIES = [
  "0 rename Plan, 0 send, 1 type Plan, 1 send, 0 undo, 0 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -, 1 redo, 1 send, Plan",
  "0 rename Plan, 0 send, 1 type Plan, 1 send, 0 undo, 0 send, Old, 1 undo, 1 send, -, 1 redo, 1 send, Old, 0 redo, 0 send, Plan",
  "0 rename Plan, 0 send, 1 type Plan, 0 undo, 0 send, 1 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -",
  "0 rename Plan, 0 send, 1 type Plan, 0 undo, 1 send, 0 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -",
  "0 rename Plan, 1 type Old, 1 send, 0 send, Plan, 0 undo, 0 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -",
  "0 rename Plan, 1 type Old, 0 send, 1 send, Plan, 0 undo, 0 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -",
  "0 rename Plan, 0 undo, 0 send, 1 type Old, 0 redo, 1 send, 0 send, Plan, 1 undo, 1 send, -, 0 undo, 0 send, 1 redo, 1 send, Old",
  "0 rename Plan, 1 rename Fact, 1 type Fact, 0 send, 1 send, Plan, 0 undo, 0 send, Old, 0 redo, 0 send, Plan, 1 undo, 1 send, -",
  "0 rename Plan, 1 rename Fact, 1 type Fact, 1 send, 0 send, Fact, 1 undo, 1 send, -, 1 redo, 1 send, Fact",
  "0 rename Plan, 0 send, 1 rename Fact, 1 type Fact, 0 undo, 0 send, 1 send, Old, 1 undo, 1 send, -",
];

// Where both users rename, the series expect the name that was sent first: `0 send, 1 send` gives
// Plan, `1 send, 0 send` gives Fact.
test.each(Object.keys(KINDS).flatMap((kind) => SERIES.map((series) => [kind, series] as const)))(
  "a formula follows a %s that another user renames: %s",
  async (kind, series) => {
    const { rename, nameIn, formula } = KINDS[kind as keyof typeof KINDS];
    // The sheet has to be called Old before the defined name can refer to it. All three things
    // bear that name in each case, but only the one of the tested kind is renamed.
    const model = edit(
      await openTable(),
      addSheet,
      (context) => renameSheet(context, 1, "Old"),
      (context) => addDefinedName(context, { name: "Old", ref: "Old!$A$1" }),
      (context) => writeCellText(context, cellAt("B1"), "Old"),
    );
    const users = [0, 1].map(
      () => new SharingUser(model, undefined, undefined, (...change) => mendWorkbook(testHost, ...change)),
    );
    const seen = series.split(", ").map((step) => {
      // `0 rename Plan` splits into user, act and name. A lone word such as `Old` or `-` has no
      // act, and marks a place to look.
      const [at, act, name = ""] = step.split(" ");
      if (!act) {
        const seen = users.flatMap(({ model }) => {
          const name = nameIn(model)!;
          const total = model.workbook.definedNames.definedName.find((own) => own.name === "Total");
          // With the thing called Plan, `=Plan!A1+1` becomes `Plan`, but a formula left behind
          // shows as `=Old!A1+1 for Plan`. A missing `Total` counts like a blank cell.
          return [...contentsOf(model, "A7"), total ? `=${total.v_}` : "."].map((text) =>
            text === "." ? "-" : text === formula(name) ? name : `${text} for ${name}`,
          );
        });
        // One word remains only if cell and defined name agree for both users. Otherwise the
        // joined words can't match the series.
        return [...new Set(seen)].join(" or ");
      }
      const user = users[Number(at)]!;
      const run = (operate: (context: InstructionContext) => unknown) =>
        user.edit(runOperation(user.model, operate)!.cmd.bundle);
      if (act === "send") user.sendTo(users.filter((other) => other !== user));
      else if (act === "rename") run((context) => rename(context, name));
      else if (act === "type")
        run((context) => {
          // Both are written in one operation, so that a single undo takes back the cell and the
          // name.
          writeCellText(context, cellAt("A7"), formula(name));
          addDefinedName(context, { name: "Total", ref: formula(name).slice(1) });
        });
      else user.replay(act as "undo" | "redo");
      return step;
    });
    expect(seen.join(", ")).toBe(series);
  },
);

test("each of two users reads what he has named where both give one name to different cells at the same moment", async () => {
  const model = edit(await openTable(), (context) => addDefinedName(context, { name: "Rate_2", ref: "Data!$A$9" }));
  const users = [0, 1].map(
    () => new SharingUser(model, undefined, undefined, (...change) => mendWorkbook(testHost, ...change)),
  ) as [SharingUser, SharingUser];
  // User 0 names B2 and types in A7, user 1 names B3 and types in A8. These are two edits for
  // each.
  for (const [at, user] of users.entries())
    for (const operate of [
      (context: InstructionContext) => addDefinedName(context, { name: "Rate", ref: `Data!$B$${at + 2}` }),
      (context: InstructionContext) => writeCellText(context, cellAt(`A${at + 7}`), "=Rate*2"),
    ])
      user.edit(runOperation(user.model, operate)!.cmd.bundle);
  const look = () => {
    const seen = users.map(({ model }) => {
      // Leaves out `Rate_2`, which is there from the start and makes the second `Rate` become
      // `Rate_3`.
      const names = model.workbook.definedNames.definedName.slice(1).map(({ name, v_ }) => `${name} ${v_}`);
      return [...contentsOf(model, "A7:A8"), ...names].join(", ");
    });
    return [...new Set(seen)].join(" or ");
  };
  users[0].sendTo([users[1]]);
  users[1].sendTo([users[0]]);
  const both = "=Rate*2, =Rate_3*2, Rate Data!$B$2, Rate_3 Data!$B$3";
  const seen = [look()];
  for (const way of ["undo", "redo"] as const) {
    // Twice, as the name and the formula were separate edits.
    for (const _ of [1, 2]) users[1].replay(way);
    users[1].sendTo([users[0]]);
    seen.push(look());
  }
  expect(seen).toEqual([both, "=Rate*2, ., Rate Data!$B$2", both]);
});
