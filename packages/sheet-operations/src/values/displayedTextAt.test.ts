/*
 * Builds one row with a date, a number, text, an error, a boolean and a percentage, then compares
 * its displayed text in three languages.
 */
import { expect, it } from "vitest";
import { setNumberFormat } from "../formats/setNumberFormat.ts";
import { at, edit, mapCells, openSheet } from "../testing/sheetFixtures.ts";
import { displayedTextAt } from "./displayedTextAt.ts";

it("shows cells in their number formats and in the user's language", async () => {
  const model = edit(
    await openSheet(
      `<row r="1"><c r="A1"><v>45366</v></c><c r="B1"><v>1.5</v></c><c r="C1" t="inlineStr"><is><t>a</t></is></c><c r="D1" t="e"><v>#N/A</v></c><c r="E1" t="b"><v>1</v></c><c r="F1"><v>0.15</v></c></row>`,
    ),
    (context) => setNumberFormat(context, [at("A1")], "mm-dd-yy"),
    (context) => setNumberFormat(context, [at("F1")], "0%"),
    (context) => setNumberFormat(context, [at("B1:E1")], '0.00;@"!"'),
  );
  // D1 and E1 also get the custom format, but errors and booleans return before any format is
  // applied, so only B1 and C1 show it.
  const shown = (locale: string) => mapCells("A1:F1", (cell) => displayedTextAt(model, cell, locale));
  expect(shown("ru")).toEqual(["15.03.2024 1,50 a! #Н/Д ИСТИНА 15%"]);
  expect(shown("en")).toEqual(["3/15/2024 1.50 a! #N/A TRUE 15%"]);
  // A built-in percent format has its sign moved to the front for Turkish, so 0.15 becomes %15.
  expect(shown("tr")).toEqual(["15.03.2024 1,50 a! #N/A TRUE %15"]);
});
