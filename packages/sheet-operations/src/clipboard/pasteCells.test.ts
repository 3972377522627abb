/*
 * Pastes tables of typed values or raw texts into small sheets and checks the resulting cells,
 * formats, merges and links. `edit` applies its steps in order and returns the resulting model,
 * while `resultOf` gives the answer of a step, such as a refusal. Texts are read with a decimal
 * comma, unless the table itself is written in another notation.
 */
import { fromA1Text } from "@zorvy/ranges";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { at, cellAt, contentsOf, edit, FILTER_XML, openSheet, resultOf } from "../testing/sheetFixtures.ts";
import { type PastedCell, type PastedTable, pasteCells } from "./pasteCells.ts";

test("values are pasted with their formats, and equal values share a string", async () => {
  const before = await openSheet(`<row r="3"><c r="C3"><v>9</v></c></row>`, {
    after: `<mergeCells><mergeCell ref="C3:D4"/></mergeCells>`,
  });
  const format = { font: { b: true }, fill: { rgb: "FFFFFF00" }, borders: { top: { style: "thin" } } };
  const rows: PastedCell[][] = [
    [{ value: "007", format: format }, { value: 0.5, formatCode: "0%" }, { value: true }],
    [{ value: "007" }, { value: { formula: "=@A1:A2" } }, { value: { formula: "=1+" } }],
    [{ value: { error: "#N/A" } }, { text: "12,5%" }, { text: "'a" }],
  ];
  // The merge counts from the first cell of the table as top, left, bottom and right, so [0, 0, 1,
  // 0] pasted at A1 becomes A1:A2.
  const model = edit(before, (context) => pasteCells(context, at("A1"), { rows, merges: [[0, 0, 1, 0]] }));
  const { sheetData, mergeCells } = model.worksheet[0]!;
  // Both cells with 007 hold index 0 of the string table. The incomplete formula =1+ isn't
  // rejected: its text is kept as the value, and the formula is marked with `validation_: false`.
  expect(sheetData.toJSON().row.flatMap(({ c }) => c)).toMatchObject([
    { t: "s", v: { v_: "0" } },
    { v: { v_: "0.5" } },
    { t: "b", v: { v_: "1" } },
    { t: "s", v: { v_: "0" } },
    { f: { v_: "_xlfn.SINGLE(A1:A2)" }, potentialImplicitIntersection: true },
    { f: { validation_: false }, v: { v_: "=1+" } },
    { t: "e", v: { v_: "#N/A" } },
    { v: { v_: "0.125" } },
    { t: "s", v: { v_: "1" } },
  ]);
  expect([[...model.sst.si], cellFormatAt(model, cellAt("B1")).formatCode]).toEqual([["007", "'a"], "0%"]);
  // The array has to match in length, so this also shows that the old merge C3:D4 is gone, because
  // the paste covers C3.
  expect(mergeCells.mergeCell).toMatchObject([{ ref: "A1:A2" }]);
  expect(cellFormatAt(model, cellAt("A1"))).toMatchObject({ font: { b: true }, border: { top: { style: "thin" } } });
  // XFD is the last column of a sheet, so three columns starting at XFC would need one too many.
  expect(resultOf(before, (context) => pasteCells(context, at("XFC1"), { rows }))).toMatchObject({
    error: "paste-leaves-sheet",
  });
});

test("a table is only repeated if it fills the selection exactly, and skips filtered-out rows", async () => {
  const hidden = [3, 4].map((row) => `<row r="${row}" hidden="1"><c r="A${row}"><v>9</v></c></row>`).join("");
  const sheet = await openSheet(hidden, { after: FILTER_XML });
  const rows = [[{ value: 1 }], [{ value: 2 }]];
  const pasted = (selection: string) =>
    contentsOf(
      edit(sheet, (context) => pasteCells(context, [0, ...fromA1Text(selection)!], { rows })),
      "A1:B6",
    );
  // One column fits twice into two, so the table is repeated to the right.
  expect(pasted("A1:B2")).toEqual(["1 1", "2 2", "9 .", "9 .", ". .", ". ."]);
  // Row 2 is the only visible row of this selection. The second value skips the hidden rows 3 and
  // 4, which keep their 9, and lands below the selection in row 5.
  expect(pasted("A2:A4")).toEqual([". .", "1 .", "9 .", "9 .", "2 .", ". ."]);
  expect(pasted("A2:A5")).toEqual(pasted("A2:A4"));
  // The visible rows 1, 2, 5 and 6 hold the two-row table exactly twice.
  expect(pasted("A1:A6")).toEqual(["1 .", "2 .", "9 .", "9 .", "1 .", "2 ."]);
});

test("consecutive cells in a column share their link, and pasting only values keeps existing links", async () => {
  const [link, long] = ["https://example.com", `https://example.com/${"a".repeat(2100)}`];
  const [linked, other] = [
    { value: "a", link },
    { value: "b", link: long },
  ];
  // Reads `sheet` only when called, so the first call has to come after `sheet` is set below.
  // Several tables are pasted one after another over the same range.
  const linksOf = (...tables: PastedTable[]) => {
    const pastes = tables.map((table) => (context: InstructionContext) => pasteCells(context, at("A1:B9"), table));
    return edit(sheet, ...pastes).worksheet[0]!.hyperlinks.hyperlink.map(({ ref, target }) => `${ref} ${target}`);
  };
  const sheet = await openSheet();
  // Column B is missing because its address of more than 2100 characters gets no link, although
  // its value is pasted.
  const links = [`A1:A9 ${link}`];
  expect(linksOf({ rows: [[linked, other]] })).toEqual(links);
  expect(linksOf({ rows: [[linked, other]] }, { rows: [[{ value: "c" }]], keepsLinks: true })).toEqual(links);
});

test.each<PastedCell>([{ text: "12,5%" }, { text: "a\nb" }, { value: "" }, { value: { formula: "=D1" } }])(
  "pasting %j into a range has the same result as pasting it into each cell",
  async (cell) => {
    const text = `<row r="2"><c r="A2" s="2"><v>9</v></c></row>`;
    // The cells take their existing formats from different places: A2 from the cell itself, row 7
    // from the row and column B from the column. Style 2 is the text format and style 1 a date
    // format, so a text such as 12,5% can be read differently from cell to cell.
    const before = await openSheet(`${text}<row r="7" s="1" customFormat="1"/>`, {
      before: `<cols><col min="2" max="2" style="2"/></cols>`,
      styles: `<cellXfs><xf/><xf numFmtId="14"/><xf numFmtId="49"/></cellXfs>`,
    });
    const paste = (place: string) => (context: InstructionContext) =>
      pasteCells(context, at(place), { rows: [[cell]] });
    const places = [1, 2, 3, 4, 5, 6, 7, 8].flatMap((row) => [`A${row}`, `B${row}`]);
    // Both results start from the same sheet, one with a single paste and the other with 16.
    const [atOnce, oneByOne] = [edit(before, paste("A1:B8")), edit(before, ...places.map(paste))];
    expect(atOnce.worksheet[0]!.sheetData.toJSON()).toEqual(oneByOne.worksheet[0]!.sheetData.toJSON());
  },
);

test("rich text with several lines is wrapped", async () => {
  // The line break ends the first run, so no single run shows both lines.
  const richText = { r: [{ t: { v_: "a\n" } }, { t: { v_: "b" } }] };
  const rows = [[{ text: "a\nb", richText }]];
  const model = edit(await openSheet(), (context) => pasteCells(context, at("A1"), { rows }));
  expect(cellFormatAt(model, cellAt("A1")).alignment.wrapText).toBe(true);
});

test("in a table whose amounts are written in another language, prices aren't read as dates", async () => {
  // Alone, 4.5 could be the fourth of May, but 129.99 can't be a date. The full date 14.03.2026 is
  // still read as one and becomes day 46095.
  const rows = ["4.5", "1,200", "129.99", "14.03.2026", "12.5%"].map((text): PastedCell[] => [{ text }]);
  const model = edit(await openSheet(), (context) => pasteCells(context, at("A1"), { rows }));
  expect(contentsOf(model, "A1:A5")).toEqual(["4.5", "1200", "129.99", "46095", "0.125"]);
});

test("in a table whose dates are written in another language, all dates are read correctly and shown in the user's format", async () => {
  // The first date is ambiguous, but 09/30/2026 is only possible with the month first. So
  // 10/12/2026 has to become 46307, the twelfth of October, and 6:00 adds a quarter of a day.
  const rows = ["10/12/2026", "09/30/2026", "09/30/2026 6:00"].map((text): PastedCell[] => [{ text }]);
  const model = edit(await openSheet(), (context) => pasteCells(context, at("A1"), { rows }));
  expect(contentsOf(model, "A1:A3")).toEqual(["46307", "46295", "46295.25"]);
  // This is the code of the built-in short date format, which spreadsheet programs show in the
  // order of the user's region.
  expect(cellFormatAt(model, cellAt("A1"))).toMatchObject({ formatCode: "mm-dd-yy" });
});

test("pasted codes stay unchanged in a column with the text format, even if they have their own formatting", async () => {
  const before = await openSheet("", {
    before: `<cols><col min="1" max="1" style="1"/></cols>`,
    styles: `<cellXfs><xf/><xf numFmtId="49"/></cellXfs>`,
  });
  // Has no number format, so the text format of the column has to survive next to the bold font.
  const format = { font: { b: true } };
  const rows = ["0012", "01.02", "1/2"].map((text): PastedCell[] => [
    { text, format: format },
    { text: "12,5", format: format },
  ]);
  const model = edit(before, (context) => pasteCells(context, at("A1"), { rows }));
  // Only column A has the text format, so 12,5 in column B still becomes a number.
  expect(contentsOf(model, "A1:B3")).toEqual(["0012 12.5", "01.02 12.5", "1/2 12.5"]);
  expect(cellFormatAt(model, cellAt("A1"))).toMatchObject({ formatCode: "@", font: { b: true } });
});
