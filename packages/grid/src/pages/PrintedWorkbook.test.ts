/*
 * Checks how sheets are divided into pages: where the pages end, which blank ones are left out,
 * how they are numbered and which drawings they show. The tests open small workbooks from XML and
 * pass them to `PrintedWorkbook` with one tiny paper size, so that expected pages can be worked
 * out by hand. At this size, A1:E5 fills the first page, A6:E10 is below it and F1 starts the next
 * page to the right.
 */
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { cellText } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterAll, beforeAll, expect, test } from "vitest";
import { PrintedWorkbook } from "./PrintedWorkbook.ts";

beforeAll(() => void service.override(fontRuler, FileRuler));
afterAll(() => service.destroy());

/** A page has space for five columns of 64 pixels, and for five rows of 20 pixels. */
const setup = {
  width: 340,
  height: 120,
  margins: { left: 10, right: 10, top: 10, bottom: 10 },
  scale: "Regular",
  showsGridLines: false,
} as const;

const settings = { setupOf: () => setup, conditionsOn: () => undefined, fileName: "" };

/**
 * Cells refer to the formats in `cellXfs` by index: 1 has a white fill, 2 a yellow one, and 3 is
 * aligned to the right.
 */
const STYLES = `<fonts><font><sz val="11"/><name val="Calibri"/></font></fonts>
  <fills><fill/><fill/><fill><patternFill patternType="solid"><fgColor rgb="FFFFFFFF"/></patternFill></fill>
  <fill><patternFill patternType="solid"><fgColor rgb="FFFFFF00"/></patternFill></fill></fills>
  <borders><border/></borders><cellXfs><xf/><xf fillId="2"/><xf fillId="3"/>
  <xf><alignment horizontal="right"/></xf></cellXfs>`;

/**
 * Returns the printed range of each page of the first sheet in printing order, for example
 * "A1:E2".
 */
async function pagesOf(sheet: string, definedNames = ""): Promise<string[]> {
  const model = await openWorkbook({ sheets: { A: sheet }, workbook: definedNames, styles: STYLES });
  const pages = new PrintedWorkbook(model, settings).pagesOf([0]);
  return pages.map(({ path: [, top, left, bottom, right] }) => `${cellText(top, left)}:${cellText(bottom, right)}`);
}

/**
 * `content` starts inside the opening tag of the cell and has to close it, as in "><v>1</v>" or
 * 's="2">'.
 */
const cell = (place: string, content: string) =>
  `<sheetData><row r="${/\d+/.exec(place)}"><c r="${place}" ${content}</c></row></sheetData>`;

// The pages reach as far as something visible. A value in F2 needs a second page for column F,
// while the text in E2 runs on into F and G, so its second page ends at G2.
test.each([
  ["a value", cell("F2", "><v>1</v>"), ["A1:E2", "F1:F2"]],
  ["a text that overflows", cell("E2", 't="str"><v>longer than a column</v>'), ["A1:E2", "F1:G2"]],
  ["a coloured cell", cell("B7", 's="2">'), ["A1:B5", "A6:B7"]],
  ["the last visible cell if others are white", cell("B7", 's="1">'), ["A1:A1"]],
  [
    "the last visible cell if others are hidden",
    `<cols><col min="6" max="6" hidden="1"/></cols>${cell("F2", "><v>1</v>")}`,
    ["A1:A1"],
  ],
  ["an empty cell if the sheet is empty", "<sheetData/>", ["A1:A1"]],
])("pages end with %s", async (_, sheet, expected) => {
  expect(await pagesOf(sheet)).toEqual(expected);
});

/** The first and the last page have values. The page between them, A6:E10, only has the contents of the test case. */
const around = (between: string, before = "", after = "") =>
  `${before}<sheetData><row r="1"><c r="A1"><v>1</v></c></row>${between}<row r="11"><c r="A11"><v>1</v></c></row></sheetData>${after}`;
/**
 * The merged range crosses the page break after row 5, so the page from A6 shows part of it
 * although its value is in A4.
 */
const merge = '<mergeCells><mergeCell ref="A4:B7"/></mergeCells>';
const merged = '<row r="4"><c r="A4" t="str"><v>all four</v></c></row>';
/**
 * The text is aligned to the right, so it overflows from F7 into E7, which is on the page to the
 * left.
 */
const toTheRight = '<row r="7"><c r="F7" s="3" t="str"><v>longer than a column</v></c></row>';

test.each([
  ["no cells", around(""), "A1 A11"],
  ["a white cell", around('<row r="7"><c r="A7" s="1"/></row>'), "A1 A11"],
  ["a coloured column", around("", '<cols><col min="1" max="1" width="9" style="2"/></cols>'), "A1 A6 A11"],
  ["a merged cell from the page before", around(merged, "", merge), "A1 A6 A11"],
  ["a text from the page to its right", around(toTheRight), "A1 A6 A11 F6"],
])("a page between others with %s is only printed if it isn't blank", async (_, sheet, expected) => {
  expect((await pagesOf(sheet)).map((page) => page.split(":")[0]).join(" ")).toBe(expected);
});

test("an empty page between others is printed if it has grid lines, because users may fill it in by hand", async () => {
  const model = await openWorkbook({ sheets: { A: around("") }, styles: STYLES });
  const withGrid = { ...settings, setupOf: () => ({ ...setup, showsGridLines: true }) };
  // Grid lines end the selection of pages before blank ones in the middle are dropped, so A6 stays
  // between A1 and A11.
  expect(new PrintedWorkbook(model, withGrid).pagesOf([0])).toHaveLength(3);
});

test("only the print area is printed, and its whole columns end with the used range", async () => {
  // Whole columns are cut to the area with contents. The value in F7 ends that area at row 7,
  // although column F itself isn't printed.
  const area = `<definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">A!$B:$C</definedName></definedNames>`;
  expect(await pagesOf(cell("F7", "><v>1</v>"), area)).toEqual(["B1:C5", "B6:C7"]);
});

test("page numbers continue on the next sheet, unless it has its own first page number", async () => {
  // Row 7 is beyond the five rows of a page, so each of the three sheets takes two pages.
  const long = cell("A7", "><v>1</v>");
  const own = '<pageSetup firstPageNumber="5" useFirstPageNumber="1"/>';
  const model = await openWorkbook({ sheets: { A: long, B: long, C: long + own } });
  const pages = new PrintedWorkbook(model, settings).pagesOf([0, 1, 2]);
  // An exclamation mark stands for the first page of a sheet.
  expect(pages.map(({ number, isFirstOfSheet }) => `${number}${isFirstOfSheet ? "!" : ""}`).join(" ")).toBe(
    "1! 2 3! 4 5! 6",
  );
  // The count covers the pages of all requested sheets, not just those of the sheet that a page
  // belongs to.
  expect(pages[0]!.count).toBe(6);
});

test("a picture is printed on every page that it overlaps, but not on pages that it only touches", async () => {
  // Drawings are placed in EMU, of which a pixel at 96 per inch has 914400 / 96 = 9525.
  const EMU = 9525;
  const pictureAt = (x: number, y: number, width: number, height: number) => `<xdr:absoluteAnchor>
    <xdr:pos x="${x * EMU}" y="${y * EMU}"/><xdr:ext cx="${width * EMU}" cy="${height * EMU}"/>
    <xdr:pic><xdr:nvPicPr/><xdr:blipFill/><xdr:spPr/></xdr:pic><xdr:clientData/></xdr:absoluteAnchor>`;
  // Pages meet at x = 320 and y = 100. The first picture covers 300 to 340 across and 50 to 120
  // down, so it is on all four pages. The second starts at x = 320 and ends at y = 100, so it is
  // only on the upper right one.
  const drawing = `<xdr:wsDr>${pictureAt(300, 50, 40, 70)}${pictureAt(320, 0, 64, 100)}</xdr:wsDr>`;
  const model = await openWorkbook({
    sheets: { A: '<sheetFormatPr defaultRowHeight="15"/><sheetData/><drawing r:id="rId1"/>' },
    parts: {
      "xl/drawings/drawing1.xml": { content: drawing, type: "drawing", from: "xl/worksheets/sheet1.xml", id: "rId1" },
    },
  });
  const workbook = new PrintedWorkbook(model, settings);
  const drawings = await Promise.all(workbook.pagesOf([0]).map((page) => workbook.drawingsOn(page)));
  // Pages run down before they go across, so the upper right page is the third.
  expect(drawings.map(({ length }) => length)).toEqual([1, 1, 2, 1]);
});

test("a long sheet is measured in steps, and only once for all paper sizes", async () => {
  const row = '<row><c t="str" s="1"><v>one two three four five</v></c></row>';
  const styles = STYLES.replace('<xf fillId="2"/>', '<xf><alignment wrapText="1"/></xf>');
  const model = await openWorkbook({ sheets: { A: `<sheetData>${row.repeat(400)}</sheetData>` }, styles });
  // Spreading runs the task to its end and counts the pauses.
  const steps = [...new PrintedWorkbook(model, settings).measure([0])].length;
  const workbook = new PrintedWorkbook(model, { ...settings, setupOf: () => ({ ...setup, width: 500 }) });
  // Measurements are kept for each model, not for each `PrintedWorkbook`. The second one has wider
  // paper but finds the sheet already measured, so its task ends without a pause.
  expect([steps > 40, [...workbook.measure([0])].length]).toEqual([true, 0]);
});
