// @vitest-environment happy-dom
import { fromA1Text, toA1Text } from "@zorvy/ranges";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { cellsWithErrors } from "./cellsWithErrors.ts";
import { findCellError } from "./findCellError.ts";
import { t } from "./messages.ts";

const cells = [
  `<c r="A1" t="e"><f>1/0</f><v>#DIV/0!</v></c>`,
  `<c r="B1" t="e"><f>1+</f><v>#ERROR!</v></c>`,
  `<c r="C1" t="inlineStr"><is><t>да</t></is></c>`,
  `<c r="D1" t="e"><f>1+</f><v>#ERROR!</v></c>`,
  `<c r="E1"><v>2</v></c>`,
  `<c r="F1"><v>5</v></c>`,
];
const list = `<dataValidation type="list" showErrorMessage="1" sqref="C1:E1"><formula1>"да,1,2"</formula1></dataValidation>`;

it.each([
  ["A1", "div"],
  ["B1", "error_formula"],
  ["C1", undefined],
  ["D1", "error_data_validation"],
  ["E1", undefined],
  ["F1", undefined],
  ["G1", undefined],
] as const)("explains the first thing that is wrong with %s", async (address, key) => {
  const data = `<sheetData><row r="1">${cells.join("")}</row></sheetData><dataValidations>${list}</dataValidations>`;
  const model = await openWorkbook({ sheets: { A: data } });
  expect(findCellError(model, 0, fromA1Text(address)!)).toEqual(key && { text: t(key) });
});

it("finds the cells to mark, and not those that are only late or show a picture", async () => {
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
  expect(cellsWithErrors(model, 0, [0, 0, 5, 20]).map(toA1Text)).toEqual(["A1", "B1", "D1"]);
  expect(cellsWithErrors(model, 0, [0, 1, 5, 2]).map(toA1Text)).toEqual(["B1"]);
});
