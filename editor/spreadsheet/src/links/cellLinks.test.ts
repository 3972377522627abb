import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, it } from "vitest";
import { linkAt } from "./cellLinks.ts";

it.each([
  [`HYPERLINK("https://a.ru/""x""","a")`, `https://a.ru/"x"`, undefined],
  [`HYPERLINK("#B!C3")`, undefined, "B!C3"],
  [`HYPERLINK("https://"&amp;B1)`, undefined, undefined],
  ["1+1", undefined, undefined],
])("finds where the formula %s leads", async (formula, address, location) => {
  const data = `<sheetData><row r="1"><c r="A1"><f>${formula}</f><v>1</v></c></row></sheetData>`;
  const link = linkAt(await openWorkbook({ sheets: { A: data } }), 0, [0, 0, 0, 0]);
  expect([link?.address, link?.link.location]).toEqual([address, location]);
});
