// @vitest-environment happy-dom
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { cellsWithErrors } from "./cellsWithErrors.ts";
import { explainCellError } from "./explainCellError.ts";
import { findCellError } from "./findCellError.ts";
import { t } from "./messages.ts";

/**
 * B1 is stored as a string but is expected to be explained as an unreadable formula, which
 * `findCellError` does only for cells of the error kind. So opening the workbook has to turn this
 * wrapped formula into an error.
 */
const cells = [
  `<c r="A1" t="e"><f>1/0</f><v>#DIV/0!</v></c>`,
  `<c r="B1" t="str"><f>IFERROR(__xludf.ZORVY_FORMULA("ROUND(A1,1"),"=ROUND(A1,1")</f><v>=ROUND(A1,1</v></c>`,
  `<c r="C1" t="inlineStr"><is><t>да</t></is></c>`,
  `<c r="D1" t="e"><f>1+</f><v>#ERROR!</v></c>`,
  `<c r="E1"><v>2</v></c>`,
  `<c r="F1"><v>5</v></c>`,
];
const list = `<dataValidation type="list" showErrorMessage="1" sqref="C1:E1"><formula1>"да,1,2"</formula1></dataValidation>`;

// D1 shows the order of the checks: its `#ERROR!` would give `error_formula`, but the list that
// covers it is checked first. E1 passes because 2 is in the list, F1 lies outside the list, and G1
// has no cell at all.
it.each([
  ["A1", "div"],
  ["B1", "error_formula"],
  ["C1", undefined],
  ["D1", "error_data_validation"],
  ["E1", undefined],
  ["F1", undefined],
  ["G1", undefined],
] as const)("explains the first problem of %s", async (address, key) => {
  const data = `<sheetData><row r="1">${cells.join("")}</row></sheetData><dataValidations>${list}</dataValidations>`;
  const model = await openWorkbook({ sheets: { A: data } });
  commandManager.load(model);
  const errorCode = key === "error_formula" ? "syntax" : undefined;
  // `toEqual` ignores properties that are `undefined`, so the expected `errorCode: undefined` also
  // matches a result without that property.
  expect(findCellError(model, 0, fromA1Text(address)!)).toEqual(key && { text: t(key), errorCode });
});

it("names the cell that an error comes from, and the cells of a circular reference", async () => {
  const error = (address: string, formula: string, value: string, rest = "") =>
    `<c r="${address}" t="e" ${rest}><f>${formula}</f><v>${value}</v></c>`;
  // Both cells of the circle need this error type, because `findCircle` starts from and continues
  // through only cells that have it.
  const circular = 'xmlns:qix="https://lumoko.com/schemas/document/model" qix:errorType="has-cycle-ref"';
  // A3 leads through `Other!A1` and A2 to A1, where the error arises. A4 also reads errors, in B5
  // and A6, but with 1 in their place the lookup of 5 still fails, so its error is its own.
  const rows = [
    error("A1", "1/0", "#DIV/0!"),
    error("A2", "SUM(A1:A1)", "#DIV/0!"),
    error("A3", "Other!A1*2", "#DIV/0!"),
    error("A4", "VLOOKUP(5,A5:B6,2,0)", "#N/A"),
    `<c r="A5"><v>1</v></c>${error("B5", "NA()", "#N/A")}`,
    error("A6", "C6", "#REF!", circular),
  ];
  const row6 = error("C6", "A6+1", "#REF!", circular);
  const sheetData = rows.map((row, at) => `<row r="${at + 1}">${row}${at === 5 ? row6 : ""}</row>`).join("");
  const model = await openWorkbook({
    sheets: {
      A: `<sheetData>${sheetData}</sheetData>`,
      Other: `<sheetData><row r="1">${error("A1", "A!A2", "#DIV/0!")}</row></sheetData>`,
    },
  });
  commandManager.load(model);
  const explain = (row: number) => explainCellError(model, 0, [row, 0, row, 0]);
  // Index 4 is left out because A5 holds a plain number. The source of A3 is named without a sheet
  // because it is on the sheet of the explained cell, although the chain passes through another
  // one.
  expect([0, 1, 2, 3, 5].map(explain)).toEqual([
    { text: t("div") },
    { text: t("error_from", { cell: "A1", text: t("div") }) },
    { text: t("error_from", { cell: "A1", text: t("div") }) },
    { text: t("na") },
    { text: t("error_circle", { cells: "A6 → C6 → A6" }) },
  ]);
});

it("marks values that violate the validation of their cell, and describes the allowed values", async () => {
  const text = (value: string) => `<c t="inlineStr"><is><t>${value}</t></is></c>`;
  // These are A1 to H1. The empty H1 has a rule but no value, so it must not be reported.
  const row = `<c><v>5</v></c><c><v>12</v></c><c><v>44000</v></c>${text("soon")}<c t="e"><v>#N/A</v></c><c><v>7</v></c>${text("no")}<c/>`;
  const rule = (sqref: string, type: string, formulas: string[], rest = "") =>
    `<dataValidation type="${type}" sqref="${sqref}" ${rest}>${formulas.map((formula, at) => `<formula${at + 1}>${formula}</formula${at + 1}>`).join("")}</dataValidation>`;
  // The first rule has no operator and is expected to mean from 1 to 9, so 5 passes and 12 fails.
  // F1 compares 7 with the value of A1, which is 5, and G1 needs more than two characters but has
  // "no".
  const rules = [
    rule("A1:B1 E1 H1", "whole", ["1", "9"]),
    rule("C1:D1", "date", ["45000"], 'operator="greaterThan" error="A date of this year"'),
    rule("F1", "decimal", ["$A$1"], 'operator="lessThan"'),
    rule("G1", "custom", ["LEN(G1)&gt;2"]),
  ];
  const model = await openWorkbook({
    sheets: { A: `<sheetData><row>${row}</row></sheetData><dataValidations>${rules.join("")}</dataValidations>` },
  });
  commandManager.load(model);
  const found = cellsWithErrors(model, 0, [0, 0, 5, 20]);
  const allowed = (words: string) => ({ text: t("error_invalid_value", { allowed: words }) });
  // E1 comes first because cells of the error kind are collected before the areas with rules. Its
  // whole-number rule doesn't replace the explanation of `#N/A`, as only a list does that. The
  // message of the date rule is used as it is, while the other rules are described in words, with
  // the reference resolved to 5 and the function name translated.
  expect(found.map((cell) => [toA1Text(cell), findCellError(model, 0, cell)])).toEqual([
    ["E1", { text: t("na") }],
    ["B1", allowed("Целое число: от 1 до 9")],
    ["C1", { text: "A date of this year" }],
    ["D1", { text: "A date of this year" }],
    ["F1", allowed("Число: меньше 5")],
    ["G1", allowed("Формула: =ДЛСТР(G1)>2")],
  ]);
});

it("finds the cells to mark, except those that are still loading or show a picture", async () => {
  const more = `<c r="H1" t="e" xmlns:qix="https://lumoko.com/schemas/document/model" qix:errorType="loading"><v>#N/A</v></c>
    <c r="I1" t="e" xmlns:qix="https://lumoko.com/schemas/document/model" qix:zorvyVm="hash"><v>#VALUE!</v></c>
    <c r="J1" t="str"><v>a link</v></c>`;
  const links = `<hyperlinks><hyperlink ref="J1" r:id="rId1"/></hyperlinks>`;
  const model = await openWorkbook({
    sheets: {
      A: `<sheetData><row r="1">${cells.join("")}${more}</row></sheetData><dataValidations>${list}</dataValidations>${links}`,
    },
    parts: {},
  });
  // D1 is found twice, as an error and through the list, but is returned once because the results
  // are keyed by cell.
  expect(cellsWithErrors(model, 0, [0, 0, 5, 20]).map(toA1Text)).toEqual(["A1", "B1", "D1"]);
  // The columns 1 to 2 are B and C, and C1 has an allowed value. The checks are remembered for the
  // model, but only cells within the given range are returned.
  expect(cellsWithErrors(model, 0, [0, 1, 5, 2]).map(toA1Text)).toEqual(["B1"]);
});
