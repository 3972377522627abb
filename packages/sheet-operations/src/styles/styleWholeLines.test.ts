/*
 * Pastes or inserts blank formatted cells over whole rows, columns or sheets, then checks both the
 * look and the number of stored cells. Each case names an operation, places that must be bold
 * afterwards and places that must not be. Places at the far edges of the grid show that the style
 * reaches the end of a line, while the cell limit shows that it was stored on the line itself.
 */
import { fromA1Text, WHOLE_SHEET } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { pasteCells } from "../clipboard/pasteCells.ts";
import { pasteSpecial } from "../clipboard/pasteSpecial.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { insertRows } from "../shifts/shiftCells.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { cellFormatAt } from "./cellFormat.ts";

/**
 * Style 1 is the bold one, so a bold result means that this style or an equal one was applied.
 */
const styles = `<fonts><font/><font><b/></font></fonts><cellXfs><xf/><xf fontId="1"/></cellXfs>`;
/** A2 is bold and empty. On the second sheet, all columns are bold. */
const rows = `<row r="2"><c r="A2" s="1" t="n"/></row><row r="9"><c r="C9"><v>5</v></c></row>`;
/**
 * Plain rows pasted here must override the bold columns, which needs a style on the rows even
 * though it is the default one.
 */
const sheets = { Other: `<cols><col min="1" max="16384" style="1" width="9"/></cols><sheetData/>` };
const blank = { value: "", format: { font: { b: true } } };

test.each<[string, string, string, (context: InstructionContext) => unknown]>([
  [
    "pasting an empty cell on rows",
    "A4 XFD6",
    "A7 XFD3 C9",
    (context) => buildClipboardRange(context, at("A2"), at("4:6")),
  ],
  [
    "pasting an empty cell on columns",
    "D1 E1048576",
    "F1 C9",
    (context) => buildClipboardRange(context, at("A2"), at("D:E")),
  ],
  [
    "pasting an empty cell on a sheet",
    "A1 XFD1048576",
    "",
    (context) => buildClipboardRange(context, at("A2"), at("A:XFD")),
  ],
  [
    "pasting an empty cell to the right",
    "A2 B2 XFD2",
    "A3",
    (context) => buildClipboardRange(context, at("A2"), at("B2:XFD2")),
  ],
  [
    "pasting the format of an empty cell on rows",
    "A4 XFD6",
    "A7 XFD3",
    (context) => pasteSpecial(context, at("A2"), at("4:6"), "styles"),
  ],
  [
    "pasting the format of an empty cell on a column",
    "D1 D1048576",
    "E1",
    (context) => pasteSpecial(context, at("A2"), at("D:D"), "styles"),
  ],
  [
    "pasting an empty cell of another program",
    "A4 XFD6",
    "A7",
    (context) => pasteCells(context, at("4:6"), { rows: [[blank]] }),
  ],
  [
    "pasting an empty row",
    "Other!A1 Other!XFD8",
    "Other!B4 Other!XFD6",
    (context) => buildClipboardRange(context, at("3:5"), [1, 3, -1, 5, -1]),
  ],
  [
    "inserting a row below one that was filled cell by cell",
    "A4 XFD4 A5 XFD5",
    "A6",
    (context) => {
      // Row index 3 is row 4, and 16,384 entries fill it up to XFD. Its style is therefore in the
      // cells and not in the row, which the inserted row 5 must cope with.
      const entries = Array.from({ length: 16_384 }, (_, col) => ({ path: [0, 3, col] as const, value: "", style: 1 }));
      setCellValues(context, entries, { isRectangle: true });
      insertRows(context, 0, 4);
    },
  ],
])("%s needs no additional cells", async (_, bold, others, operate) => {
  const model = edit(await openSheet(rows, { styles, sheets }), operate);
  const isBold = (place: string) => {
    const [sheet, text] = place.startsWith("Other!") ? [1, place.slice(6)] : [0, place];
    const [row, col] = fromA1Text(text)!;
    return cellFormatAt(model, [sheet, row, col]).font.b === true;
  };
  // Filtering for the places that fail makes a failed test name them.
  expect(bold.split(" ").filter((place) => !isBold(place))).toEqual([]);
  // Splitting an empty list gives one empty text, which has to be skipped.
  expect(others.split(" ").filter((place) => place && isBold(place))).toEqual([]);
  // In the last case, one row is full.
  let count = 0;
  for (const { sheetData } of model.worksheet.map((sheet) => sheet!)) sheetData.walk(WHOLE_SHEET, () => void count++);
  // One full row has 16,384 cells, so a second one would exceed the limit with 32,768.
  expect(count).toBeLessThan(20_000);
});
