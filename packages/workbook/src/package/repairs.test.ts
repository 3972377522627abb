/*
 * Opens small workbooks with faulty content through the whole reader and checks what the repairs
 * make of it. Some tests look at the model, others at the texts of a save without any edit. The
 * latter matter because a save can keep a part as it was read, so a repair reaches the file only
 * if the part is marked as outdated or everything is rewritten.
 */
import { archiveOfParts } from "@zorvy/core-contracts";
import { expect, test } from "vitest";
import { openWorkbook, partTextsOf, savedPartTexts, workbookFile } from "../testing/openWorkbook.ts";

test("sheets with the same or no name or id get unique ones, which are saved", async () => {
  const parts = partTextsOf(await workbookFile({ sheets: { Plan: "", PLAN: "", "plan (2)": "", "": "" } }));
  // The second sheet now shares id 1 with the first, and the fourth has none.
  parts["xl/workbook.xml"] = parts["xl/workbook.xml"]!.replace('sheetId="2"', 'sheetId="1"').replace('sheetId="4"', "");
  const bytes = Object.entries(parts).map(([path, text]) => [path, Buffer.from(text)]);
  const saved = savedPartTexts(await openWorkbook(await archiveOfParts(Object.fromEntries(bytes))));
  // The space after `sheet` keeps the enclosing `sheets` element out. A missing attribute leaves
  // an empty place in the joined text, so it shows up in the comparison.
  const entries = [...saved["xl/workbook.xml"]!.matchAll(/<sheet [^>]*/g)].map(([entry]) =>
    ["name", "sheetId", "r:id"].map((key) => new RegExp(` ${key}="(.*?)"`).exec(entry)?.[1]).join(),
  );
  // Names are compared without regard to case, so PLAN collides with Plan. It can't become "PLAN
  // (2)" either, because the later "plan (2)" keeps its name, and so it gets 3. The relationship
  // ids stay, as they lead to the sheets' parts.
  expect(entries).toEqual(["Plan,1,rId1", "PLAN (3),2,rId2", "plan (2),3,rId3", "(4),4,rId4"]);
});

test("columns are sorted, separated and limited to the sheet", async () => {
  const spans = ['min="9" max="99999"', 'min="0" max="3"', 'min="2" max="5"', 'min="7" max="6"', 'max="8"', 'min="8"'];
  const { worksheet } = await openWorkbook({
    sheets: { A: `<cols>${spans.map((span) => `<col ${span}/>`).join("")}</cols>` },
  });
  // 0:3 is raised to 1:3, which leaves 4:5 of the overlapping 2:5. The reversed 7:6 is dropped,
  // the two spans with only one end yield a single column 8, and 99999 is cut to 16384, the last
  // column of a sheet.
  expect(worksheet[0]!.cols.col.map(({ min, max }) => `${min}:${max}`)).toEqual(["1:3", "4:5", "8:8", "9:16384"]);
});

test("a missing string that a cell refers to becomes an empty one, so that new text doesn't get its index", async () => {
  const naming = (index: number) => `<sheetData><row><c t="s"><v>${index}</v></c></row></sheetData>`;
  const model = await openWorkbook({ sheets: { A: naming(2), B: naming(2e9) }, strings: ["a"] });
  // Index 2 needs three strings, so two empty ones follow "a". The index of two billion in the
  // other sheet must not extend the list, which would exhaust the memory.
  expect([...model.sst.si]).toEqual(["a", "", ""]);
});

test("missing formats and fonts are replaced with the first one, and a shared formula without its first cell is removed", async () => {
  // The styles below have a single cell format, so 9, 8 and 7 all point past the end of the list.
  const A = `<cols><col min="1" max="1" style="9"/></cols><sheetData><row s="8"><c s="7"><f t="shared" si="1"/><v>5</v></c></row></sheetData>`;
  const styles = '<fonts><font/></fonts><cellXfs><xf fontId="1" numFmtId="200"/></cellXfs>';
  const model = await openWorkbook({ sheets: { A }, styles });
  const { worksheet, styleSheet } = model;
  const { cols, sheetData } = worksheet[0]!;
  // Only the formula is dropped. The cell keeps its last value, 5, and gets the reference that it
  // lacked.
  expect([cols.col[0]!.style, sheetData.toJSON().row[0]]).toEqual([
    0,
    { r: 1, s: 0, c: [{ r: "A1", s: 0, v: { v_: "5" } }] },
  ]);
  expect(styleSheet.cellXfs.xf).toMatchObject([{ fontId: 0, numFmtId: 0 }]);
  // Otherwise, the next new format would appear in these cells.
  expect(savedPartTexts(model)["xl/worksheets/sheet1.xml"]).not.toMatch(/(s|style)="[789]"/);
});

test.each([
  [0, 100],
  [1000, 400],
])("a page scale of %i is changed to %i, also in the file", async (given, scale) => {
  // 0 becomes the default of 100 rather than the lowest scale. The repair has to return a new
  // node, since the reader compares identities to decide whether the part must be written again.
  const model = await openWorkbook({ sheets: { A: `<pageSetup scale="${given}"/>` } });
  expect(model.worksheet[0]!.pageSetup!.scale).toBe(scale);
  expect(savedPartTexts(model)["xl/worksheets/sheet1.xml"]).toContain(`<pageSetup scale="${scale}"/>`);
});

test.each([
  ["", [32_874, 32_874.5, 1, "12:30"]],
  ['<workbookPr date1904="1"/>', [31_412, 31_412.5, -1460, "12:30"]],
])("dates in ISO format become numbers in a workbook with %s", async (workbook, values) => {
  // Noon adds 0.5, and a time without a date stays text. The two date systems differ by 1462 days
  // for 1990 (32874 and 31412), but by 1461 for 1900-01-01 (1 and -1460), because the 1900 system
  // counts a 29 February 1900 that never existed.
  const dates = ["1990-01-01", "1990-01-01T12:00:00Z", "1900-01-01", "12:30"];
  const row = dates.map((date) => `<c t="d"><v>${date}</v></c>`).join("");
  const { worksheet } = await openWorkbook({ sheets: { A: `<sheetData><row>${row}</row></sheetData>` }, workbook });
  const cells = worksheet[0]!.sheetData.toJSON().row[0]!.c!;
  // A converted cell has no type any more, so one that still has a type is compared as text.
  expect(cells.map(({ t, v }) => (t ? v!.v_ : Number(v!.v_)))).toEqual(values);
});

test("chart series without a number get a free one, which is saved when the chart is rewritten", async () => {
  const series = ['<c:order val="1"/>', '<c:idx val="0"/><c:order val="0"/>', "<c:tx><c:v>a</c:v></c:tx>"];
  const charts = series.map((held) => `<c:pieChart><c:ser>${held}</c:ser></c:pieChart>`).join("");
  // Relationship ids belong to the part that uses them: `rId1` leads from the sheet to the
  // drawing, and in the drawing to the chart.
  const model = await openWorkbook({
    sheets: { A: '<drawing r:id="rId1"/>' },
    parts: {
      "xl/drawings/drawing1.xml": {
        content: `<xdr:wsDr><xdr:absoluteAnchor><xdr:graphicFrame><a:graphic><a:graphicData uri="chart"><c:chart r:id="rId1"/>
          </a:graphicData></a:graphic></xdr:graphicFrame></xdr:absoluteAnchor></xdr:wsDr>`,
        type: "drawing",
        from: "xl/worksheets/sheet1.xml",
      },
      "xl/charts/chart1.xml": {
        content: `<c:chartSpace><c:chart><c:plotArea>${charts}</c:plotArea></c:chart></c:chartSpace>`,
        type: "chart",
        from: "xl/drawings/drawing1.xml",
      },
    },
  });
  const numbersIn = (parts: Record<string, string>) =>
    [...parts["xl/charts/chart1.xml"]!.matchAll(/<c:(idx|order) val="(\d)"/g)].map(([, name, value]) => name + value);
  // Numbering the series doesn't mark the chart as outdated, so a normal save keeps its text. When
  // it is rewritten, the first series gets idx 1 because the second one holds 0, and the third
  // gets 2 for both. Numbers are thus unique across all charts of the plot area.
  expect(numbersIn(savedPartTexts(model))).toEqual(["order1", "idx0", "order0"]);
  expect(numbersIn(savedPartTexts(model, { rewritesAll: true }))).toEqual(
    "idx1 order1 idx0 order0 idx2 order2".split(" "),
  );
});
