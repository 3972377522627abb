/*
 * Runs the operations on defined names against a workbook with two sheets. Rate exists once for
 * the whole workbook and once for sheet Two, where the second hides the first. The tests check
 * which formulas a rename reaches, what is left after saving and reopening, and the reason given
 * for each refused name.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook, saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { edit, openTable, resultOf } from "../testing/sheetFixtures.ts";
import { addDefinedName, removeDefinedName, renameDefinedName, updateDefinedName } from "./definedNames.ts";

/**
 * The formula has the name alone in another case, after a sheet, as a call, after another workbook
 * and inside a string. The last two must stay unchanged by a rename.
 */
const sheet = `<sheetData><row><c><f>rate + One!Rate+Two!Rate(1)+[1]!Rate&amp;"Rate"</f></c></row></sheetData>
  <dataValidations><dataValidation sqref="B1"><formula1>Rate</formula1></dataValidation></dataValidations>`;
const open = () =>
  openWorkbook({
    sheets: { One: sheet, Two: sheet },
    workbook: `<definedNames><definedName name="Rate">1</definedName><definedName name="Rate" localSheetId="1">2</definedName>
      <definedName name="Twice" localSheetId="1">Rate*2</definedName></definedNames>`,
  });

const namesOf = ({ workbook }: SpreadsheetModel) =>
  workbook.definedNames.definedName.map(({ name, localSheetId = "", v_ }) => `${localSheetId}${name}=${v_}`);

// On Two, a plain `rate` means that sheet's own name. Renaming the workbook's name therefore
// changes `rate` and `One!Rate` on One, but only `One!Rate` on Two, and Twice keeps Rate*2.
test.each([
  [
    undefined,
    ["Tax=1", "1Rate=2", "1Twice=Rate*2"],
    ['Tax + One!Tax+Two!Rate(1)+[1]!Rate&"Rate" Tax', 'rate + One!Tax+Two!Rate(1)+[1]!Rate&"Rate" Rate'],
  ],
  [
    1,
    ["Rate=1", "1Tax=2", "1Twice=Tax*2"],
    ['rate + One!Rate+Two!Tax(1)+[1]!Rate&"Rate" Rate', 'Tax + One!Rate+Two!Tax(1)+[1]!Rate&"Rate" Tax'],
  ],
])("renaming the name of sheet %s changes the formulas that refer to it", async (sheetIndex, names, formulas) => {
  const model = edit(await open(), (context) => renameDefinedName(context, { name: "Rate", sheetIndex }, "Tax"));
  expect(namesOf(model)).toEqual(names);
  expect(
    model.worksheet.map(
      (own) => `${own!.sheetData.formulaAt(0, 0)!.v_} ${own!.dataValidations.dataValidation[0]!.formula1!.v_}`,
    ),
  ).toEqual(formulas);
});

test("names are added, changed and removed", async () => {
  const model = edit(await open(), (context) => {
    addDefinedName(context, { name: "Ставка.1", sheetIndex: 0, ref: "One!$A$1" });
    // `sheetIndex` is present but undefined, so the name moves to the whole workbook, and the next
    // call has to look it up without a sheet.
    updateDefinedName(context, { name: "Ставка.1", sheetIndex: 0 }, { sheetIndex: undefined });
    updateDefinedName(context, { name: "Ставка.1" }, { ref: "5" });
    removeDefinedName(context, { name: "Rate", sheetIndex: 1 });
  });
  expect(namesOf(await saveAndReopen(model))).toEqual(["Rate=1", "1Twice=Rate*2", "Ставка.1=5"]);
  // Setting a value that is already there gives back the very same model object.
  expect(edit(model, (context) => updateDefinedName(context, { name: "Rate" }, { ref: "1" }))).toBe(model);
});

const add = (name: string) => (context: InstructionContext) => addDefinedName(context, { name, ref: "1" });

// 256 letters are one more than the limit. ZZZ9999999 lies outside the grid but still reads as a
// cell. Renaming to "twice" fails because Twice on sheet Two would hide the workbook's name there.
test.each<[string, string, (context: InstructionContext) => unknown, (() => Promise<SpreadsheetModel>)?]>([
  ["an empty name", "defined-name-required", add(" ")],
  ["a long name", "defined-name-too-long", add("a".repeat(256))],
  ["a name that begins with a digit", "defined-name-begins-wrong", add("1st")],
  ["a name with a space", "defined-name-has-signs", add("a b")],
  ...["Q1", "ZZZ9999999", "r2c", "true"].map((name): [string, string, ReturnType<typeof add>] => [
    name,
    "defined-name-reserved",
    add(name),
  ]),
  ["a name that only differs in case", "name-taken", add("RATE")],
  ["the name of a table", "name-taken", add("sales"), openTable],
  [
    "moving a name to a sheet that has it",
    "name-taken",
    (c) => updateDefinedName(c, { name: "Rate" }, { sheetIndex: 1 }),
  ],
  ["a name that would be hidden by another one", "name-taken", (c) => renameDefinedName(c, { name: "Rate" }, "twice")],
])("%s is refused with %s", async (_, reason, operate, opened = open) => {
  expect(resultOf(await opened(), operate)).toEqual({ ok: false, error: reason });
});
