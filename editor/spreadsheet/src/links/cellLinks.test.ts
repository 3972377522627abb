/*
 * Checks which target `linkAt` finds for a cell whose link comes from its formula.
 */
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { linkAt } from "./cellLinks.ts";

// The tests share `commandManager`, so the services are destroyed after each.
afterEach(() => service.destroy());

// The formulas are put into XML, hence `&amp;`. Doubled quotes stand for one, and a leading #
// makes the target a location.
it.each([
  [`HYPERLINK("https://a.ru/""x""","a")`, `https://a.ru/"x"`, undefined],
  [`HYPERLINK("#B!C3")`, undefined, "B!C3"],
  [`HYPERLINK("https://"&amp;B1,"x")`, "https://b.ru", undefined],
  [`IF(B1="",1,HYPERLINK(B1,"x"))`, "b.ru", undefined],
  ["1+1", undefined, undefined],
])("finds the target of the formula %s", async (formula, address, location) => {
  const data = `<sheetData><row r="1"><c r="A1"><f>${formula}</f><v>1</v></c><c r="B1" t="str"><v>b.ru</v></c></row></sheetData>`;
  commandManager.load(await openWorkbook({ sheets: { A: data } }));
  const link = linkAt(commandManager.model, 0, [0, 0, 0, 0]);
  expect([link?.address, link?.link.location]).toEqual([address, location]);
});
