/*
 * Checks how validations are created, changed, merged, cleared and joined, both ordinary ones and
 * those in the extension list of a sheet. Most tests run an operation on a sheet built from XML
 * and describe what is left as short texts of ranges and formulas. Several save and reopen the
 * workbook first, so the result must also survive being written to a file. Two rules recur: a cell
 * has at most one validation, and relative formulas are rewritten when the first cell of their
 * ranges changes.
 */
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { clearAll } from "../clearing/clearCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { at, edit, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import {
  createDataValidation,
  dataValidationFieldsFromForm,
  mergeDataValidations,
  updateDataValidation,
} from "./dataValidations.ts";
import { repairLists } from "./repairLists.ts";
import { saveValidation } from "./saveValidation.ts";
import { validationsOf } from "./validationIndexOf.ts";

/**
 * One ordinary validation and one in the extension list, both with relative formulas, so that a
 * change of their first cell shows in the formula.
 */
const after = `<dataValidations><dataValidation type="custom" sqref="B2:B4"><formula1>B2>A2</formula1></dataValidation></dataValidations>
  <extLst><ext uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations><x14:dataValidation type="list">
    <x14:formula1><xm:f>Other!C3</xm:f></x14:formula1><xm:sqref>C3:C10</xm:sqref>
  </x14:dataValidation></x14:dataValidations></ext></extLst>`;
const between = { type: "whole", sheetIndex: 0, value: "1", addonValue: "9" };
/**
 * An id consists of the sheet index and the ranges, such as `0-B2:B4`, so it changes when the
 * ranges do.
 */
const update = (id: string, changes: object) => (c: InstructionContext) =>
  updateDataValidation(c, { id, sheetIndex: 0, ...changes });

// In the first case, B1:C3 takes B2 and B3 from the custom rule. Its first cell is then B4, two
// rows lower, so `B2>A2` becomes `B4>A4`. The list loses C3 and moves on by one row to `Other!C4`.
// Moving the custom rule to B3:C10 covers the whole list, which is deleted. In the merge, B2 is
// the first cell, so its rule grows to B2:D4 and the list keeps C5:C10.
test.each<[string, (context: InstructionContext) => unknown, string[]]>([
  [
    "a new validation replaces the others in its cells, and their formulas keep their meaning",
    (c) => createDataValidation(c, { ...between, seqRef: ["B1:C3"] }),
    ["B4 B4>A4", "B1:C3 1 9", "ext C4:C10 Other!C4"],
  ],
  [
    "an update keeps the fields that it doesn't contain",
    update("0-B2:B4", { addonValue: "5" }),
    ["B2:B4 B2>A2 5", "ext C3:C10 Other!C3"],
  ],
  [
    "an updated validation replaces the others in its new cells",
    update("0-B2:B4", { seqRef: ["B3:C10"] }),
    ["B3:C10 B3>A3"],
  ],
  [
    "updating a validation moves it out of the extension list",
    update("0-C3:C10", { viewType: "chip" }),
    ["B2:B4 B2>A2", "C3:C10 Other!C3"],
  ],
  [
    "an update with an unknown id changes nothing",
    update("0-Z1", { value: "1" }),
    ["B2:B4 B2>A2", "ext C3:C10 Other!C3"],
  ],
  [
    "merged cells get the validation of their first cell",
    (c) => mergeDataValidations(c, at("B2:D4")),
    ["B2:D4 B2>A2", "ext C5:C10 Other!C5"],
  ],
  ["clearing cells removes their validations", (c) => clearAll(c, [at("3:20")]), ["B2 B2>A2"]],
])("%s", async (_, operate, expected) => {
  const { worksheet } = await saveAndReopen(edit(await openSheet("", { after }), operate));
  // `ext` marks validations that are still in the extension list. `filter` drops absent parts,
  // such as a missing second formula.
  const descriptions = validationsOf(worksheet[0]!).map(({ node, path }) =>
    [path[0] === "extLst" && "ext", node.sqref, node.formula1?.v_, node.formula2?.v_].filter(Boolean).join(" "),
  );
  expect(descriptions).toEqual(expected);
  // Extension validations come last in the descriptions, so the last one tells whether any remain.
  // Without them, no empty extension entry may be left behind.
  expect(worksheet[0]!.extLst.ext.length > 0).toBe(expected.at(-1)!.startsWith("ext"));
});

// The range with -1 for both rows is the whole column B, which gives the id `0-B1:B1048576`. The
// quote in `5"` is doubled inside the quoted list, and a missing colour is stored as an empty
// text.
test("the form saves a list with its colours, and refuses a list that is too long for other programs", async () => {
  const model = await openSheet("", { sheets: { "Q1 plan": "" } });
  const form = {
    id: "",
    sheetIndex: 0,
    ranges: [[-1, 1, -1, 1] as const],
    colors: new Map([
      ["да", "#00FF00"],
      ["x", undefined],
    ]),
  };
  const listOf = (value: string[]) => dataValidationFieldsFromForm(model, { ...form, type: "list", value });
  const { fields, newId } = listOf(["да", '5"']);
  const { worksheet } = await saveAndReopen(edit(model, (context) => createDataValidation(context, fields)));
  expect(newId).toBe("0-B1:B1048576");
  expect(validationsOf(worksheet[0]!)[0]!.node).toMatchObject({
    formula1: { v_: '"да,5"""' },
    viewType: "arrow",
    colors: [
      { key: "да", color: "#00FF00" },
      { key: "x", color: "" },
    ],
  });
  // The path is sheet 1, rows 0 to 4, column 0. The sheet name needs quotes because it contains a
  // space.
  expect(
    dataValidationFieldsFromForm(model, { ...form, type: "list-range", value: [1, 0, 0, 4, 0] }).fields.value,
  ).toBe("'Q1 plan'!$A$1:$A$5");
  // The limit is 255 characters without the outer quotes, so 256 is the shortest list that is
  // refused.
  expect(resultOf(model, (context) => createDataValidation(context, listOf(["x".repeat(256)]).fields)).ok).toBe(false);
});

// The first save covers two sheets, and a validation can't span them, so E5 gets its own on the
// second sheet. D1 then joins the equal list of A1:A2. The last save has an id, so it turns the
// custom rule into the list and shrinks it to B2:B3; it keeps its place and stays separate from
// the equal list.
test("a saved list creates a validation on each sheet, and extends an equal validation that exists", async () => {
  const model = await openSheet("", { after, sheets: { Other: "" } });
  const list = { id: "", sheetIndex: 0, type: "list", value: ["a", "b"] } as const;
  const save =
    (...paths: string[]) =>
    (context: InstructionContext) =>
      saveValidation(context, { ...list, paths: paths.map((path) => at(path)) });
  const saved = edit(
    model,
    (context) => saveValidation(context, { ...list, paths: [at("A1:A2"), [1, 4, 4, 4, 4]] }),
    save("D1"),
    (context) => saveValidation(context, { ...list, id: "0-B2:B4", paths: [at("B2:B3")] }),
  );
  const descriptions = [0, 1].map((sheet) =>
    validationsOf(saved.worksheet[sheet]!).map(({ node }) => `${node.sqref} ${node.formula1?.v_}`),
  );
  expect(descriptions).toEqual([['B2:B3 "a,b"', 'A1:A2,D1 "a,b"', "C3:C10 Other!C3"], ['E5 "a,b"']]);
});

test("equal lists are joined, also those in extensions, and a list that covers a part of merged cells is extended over all of them", async () => {
  // Each list gets a different `xr:uid`, which must not keep equal lists from being joined.
  const list = (sqref: string, formula: string) =>
    `<dataValidation type="list" allowBlank="1" sqref="${sqref}" xr:uid="{${sqref}}"><formula1>${formula}</formula1></dataValidation>`;
  const extended = (formula: string, sqref: string, type = "list") =>
    `<x14:dataValidation type="${type}" allowBlank="1"><x14:formula1><xm:f>${formula}</xm:f></x14:formula1><xm:sqref>${sqref}</xm:sqref></x14:dataValidation>`;
  // D1 and D2 have different texts but the same meaning, as `E1:E3` moved down one row is `E2:E4`,
  // so they become one list. C3 is part of the merged cells C3:C4 and is extended to C4 as well as
  // joined with C1.
  const lists = [
    ["A1", '"x"'],
    ["C1", "$F$1:$F$3"],
    ["A2:A4", '"x"'],
    ["C3", "$F$1:$F$3"],
    ["D1", "E1:E3"],
    ["D2", "E2:E4"],
  ];
  const content = `<mergeCells><mergeCell ref="C3:C4"/></mergeCells><dataValidations>${lists.map(([sqref, formula]) => list(sqref!, formula!)).join("")}</dataValidations>
    <extLst><ext uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations>${extended("Other!$A$1:$A$3", "B1")}${extended('"x"', "A5")}${extended("Other!B1>0", "B2", "custom")}</x14:dataValidations></ext></extLst>`;
  const { worksheet } = await saveAndReopen(edit(await openSheet("", { after: content }), repairLists));
  expect(validationsOf(worksheet[0]!).map(({ node }) => `${node.sqref} ${node.formula1?.v_}`)).toEqual([
    'A1:A5 "x"',
    "C1,C3:C4 $F$1:$F$3",
    "D1:D2 E1:E3",
    "B1 Other!$A$1:$A$3",
    "B2 Other!B1>0",
  ]);
  // The custom rule of B2 leaves the extensions too, although it isn't a list, so nothing remains
  // there.
  expect(worksheet[0]!.extLst.ext).toEqual([]);
});
