/*
 * Checks that strict conversion fails in both directions when a required attribute, property,
 * child or text is absent, and when a value can't be parsed. Each row of the table goes through
 * reading and writing, and both have to report the same message. The first row is complete and
 * expects no failure.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { expect, it } from "vitest";
import "../spreadsheet.ts";
import { get, table } from "../types/table.ts";
import { dataDeserialize } from "./dataDeserialize.ts";
import { dataSerialize } from "./dataSerialize.ts";

table(
  "strict",
  "plain",
  `
CT_Note  = string!
`,
);

/**
 * Has every attribute that its type requires, so a row or test breaks exactly one thing by
 * overriding a single key.
 */
const sheet: OOJSON = { t_: "s:sheet", name: "One", sheetId: "1", "r:id": "rId1" };
const workbook = (...sheets: OOJSON[]): OOJSON => ({ t_: "s:workbook", c_: [{ t_: "s:sheets", c_: sheets }] });

it.each<[string, OOJSON, string | undefined]>([
  ["s:CT_Workbook", workbook(sheet), undefined],
  ["s:CT_Workbook", { t_: "s:workbook" }, "Property s:sheets is missing in s:workbook<s:CT_Workbook>"],
  ["s:CT_Workbook", workbook(), "Child s:sheet is missing in s:sheets<s:CT_Sheets>"],
  ["s:CT_Sheet", { ...sheet, "r:id": undefined }, "Attribute r:id is missing in s:sheet<s:CT_Sheet>"],
  ["ct:CT_Override", { t_: "ct:Override" }, "Attribute ContentType is missing in ct:Override<ct:CT_Override>"],
  ["strict:CT_Note", { t_: "strict:note" }, "Content is missing in strict:note<strict:CT_Note>"],
])("a strict conversion requires the mandatory fields of %s (%#)", (type, element, message) => {
  // Read without `strict`, so the gap survives into the typed element and the writer has to find
  // it on its own.
  const typed = dataSerialize(element, get(type));
  expect(failureOf(() => dataSerialize(element, get(type), { strict: true }))).toBe(message);
  expect(failureOf(() => dataDeserialize(typed, get(type), { strict: true }))).toBe(message);
});

it("a strict conversion throws for an invalid value", () => {
  const element = { ...sheet, sheetId: "first" };
  expect(failureOf(() => dataSerialize(element, get("s:CT_Sheet"), { strict: true }))).toBe(
    "Value first cannot be parsed as number",
  );
});

function failureOf(convert: () => unknown): string | undefined {
  try {
    convert();
    return undefined;
  } catch (error) {
    // Drops the class name that `String(error)` puts in front, as in "MissingElementError: Child
    // s:sheet…", leaving the bare message.
    return String(error).replace(/^\w+: /, "");
  }
}
