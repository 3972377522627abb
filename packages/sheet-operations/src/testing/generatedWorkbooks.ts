/*
 * Supplies workbook fixtures by file name, each through a function. Three are constants, while the
 * one with many merged ranges is built when its function is called, so loading the module doesn't
 * pay for it. The cells come mostly from a helper that writes rows without addresses, which makes
 * the order of rows and cells decide where a formula's target lies. Relationship ids in the sheet
 * XML must match the ids of the parts listed beside it.
 */
import type { WorkbookFixture } from "@zorvy/workbook/testing";
import { ONE_PIXEL_PICTURE } from "./randomFeatureOperations.ts";

/**
 * Limited to what sheetData can write; a string that starts with "=" can't be given as text.
 */
type Cell = number | string | undefined;

const MERGES = 50_000;
/**
 * Serves both as the key of the drawing part and as the owner of its two images and its link, so
 * the paths can't drift apart.
 */
const DRAWING = "xl/drawings/drawing1.xml";
/**
 * The picture that fills the note's box is related from this part, not from the drawing.
 */
const BOXES = "xl/drawings/vmlDrawing1.vml";
const FIRST = "xl/worksheets/sheet1.xml";
/**
 * The bytes are decoded from base64 because a part takes the file's content itself; two PNG parts
 * share them.
 */
const picture = Buffer.from((ONE_PIXEL_PICTURE.content as { contents: string }).contents, "base64");
const icon = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path d="M0 0h9v9z"/></svg>';

/**
 * Returns the XML of a sheet's cells, row by row. Formulas begin with "=", and `undefined` stands for an empty cell.
 */
function sheetData(rows: readonly (readonly Cell[])[], hidden: readonly number[] = []): string {
  // Values go into the XML unchanged, so they must already be valid XML text.
  const toXml = (value: Cell) => {
    // An empty cell is still written, because without addresses the next cell would otherwise move
    // one column to the left.
    if (value === undefined) return "<c/>";
    if (typeof value === "number") return `<c><v>${value}</v></c>`;
    // The file format stores formulas without "=", so "=B2-C2" is written as B2-C2, with no stored
    // result. Inline strings avoid the need for a shared strings part.
    return value.startsWith("=") ? `<c><f>${value.slice(1)}</f></c>` : `<c t="inlineStr"><is><t>${value}</t></is></c>`;
  };
  // Hidden rows are indexes from 0: [2, 4] hides rows 3 and 5 of the income list, which its filter
  // on "Анна" leaves out. There SUM gives 150, but SUBTOTAL with 109 gives 90. An empty list still
  // makes a row, which keeps the budget's last total in row 7, where another sheet reads it.
  const xml = rows.map(
    (cells, row) => `<row${hidden.includes(row) ? ' hidden="1"' : ""}>${cells.map(toXml).join("")}</row>`,
  );
  return `<sheetData>${xml.join("")}</sheetData>`;
}

/**
 * A budget: a table with a total row, a filtered list with a total below it, and defined names that other sheets read.
 */
const budget: WorkbookFixture = {
  sheets: {
    Расходы: `${sheetData([
      ["Статья", "План", "Факт", "Остаток"],
      ["Аренда", 50, 45, "=B2-C2"],
      ["Связь", 7, 9, "=B3-C3"],
      ["Прочее", 12, 3, "=B4-C4"],
      ["Итого", "=SUBTOTAL(109,Budget[План])", "=SUBTOTAL(109,Budget[Факт])"],
      [],
      ["Всего", "=SUM(Budget[План])+SUM(Доходы!B2:B6)", "=Ставка*2"],
    ])}<tableParts><tablePart r:id="table"/></tableParts>`,
    Доходы: `${sheetData(
      [
        ["Кто", "Сумма"],
        ["Анна", 10],
        ["Борис", 20],
        ["Анна", 30],
        ["Вера", 40],
        ["Анна", 50],
        ["Итого", "=SUM(B2:B6)", "=SUBTOTAL(109,B2:B6)"],
      ],
      [2, 4],
    )}<autoFilter ref="A1:B6"><filterColumn colId="0"><filters><filter val="Анна"/></filters></filterColumn></autoFilter>`,
    Сводка: sheetData([["=Доход"], ["=Доход*Ставка"], ["=Расходы!B7-Доход"], ['=VLOOKUP("Связь",Budget[],3,FALSE)']]),
  },
  workbook: `<definedNames><definedName name="_xlnm._FilterDatabase" localSheetId="1" hidden="1">Доходы!$A$1:$B$6</definedName>
    <definedName name="Доход">SUM(Доходы!$B$2:$B$6)</definedName><definedName name="Ставка">Расходы!$B$2</definedName></definedNames>`,
  parts: {
    "xl/tables/table1.xml": {
      content: `<table id="1" name="Budget" displayName="Budget" ref="A1:D5" totalsRowCount="1"><autoFilter ref="A1:D4"/><tableColumns count="4">
        <tableColumn id="1" name="Статья" totalsRowLabel="Итого"/><tableColumn id="2" name="План" totalsRowFunction="sum"/>
        <tableColumn id="3" name="Факт" totalsRowFunction="sum"/><tableColumn id="4" name="Остаток"/></tableColumns></table>`,
      type: "table",
      from: FIRST,
      id: "table",
    },
  },
};

/**
 * Six entries fill rows 1 to 6, and the total in row 8 names B1:B6 literally, so a longer list
 * needs that formula and row changed too. The first row holds the shared formula and the others
 * refer to it by index: row 3 means C3*D3-E3, or 300*3-0 = 900. The sums make 9100, and the total
 * with C8 is 9105.
 */
const WORKS = ["Окраска", "Полы", "Потолок", "Двери", "Окна", "Уборка"];

/**
 * An estimate with prices and amounts and an empty column for discounts. The sums are one shared formula, as other
 * programs store them.
 */
const estimate: WorkbookFixture = {
  sheets: {
    Смета: `<sheetData>${WORKS.map((work, at) => {
      const row = at + 1;
      const share = at ? '<f t="shared" si="0"/>' : `<f t="shared" si="0" ref="B1:B${WORKS.length}">C1*D1-E1</f>`;
      return `<row r="${row}"><c r="A${row}" t="inlineStr"><is><t>${work}</t></is></c><c r="B${row}">${share}</c><c r="C${row}"><v>${row * 100}</v></c><c r="D${row}"><v>${row}</v></c></row>`;
    }).join("")}<row r="8"><c r="B8"><f>SUM(B1:B6)+C8+D8+E8</f></c><c r="C8"><v>5</v></c></row></sheetData>`,
    Итог: sheetData([["=Смета!B8+Смета!E1"], ["=Смета!C8*Смета!D8+A1"]]),
  },
};

/** An SVG icon with its PNG copy and a link, and a note whose box shows a picture. */
const pictures: WorkbookFixture = {
  sheets: {
    Icons: `${sheetData([["Логотип"], [1], [2]])}<drawing r:id="drawing"/><legacyDrawing r:id="boxes"/>`,
    Other: sheetData([["=Icons!A2+Icons!A3"]]),
  },
  parts: {
    [DRAWING]: {
      content: `<xdr:wsDr><xdr:oneCellAnchor><xdr:from><xdr:col>2</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from>
        <xdr:ext cx="95250" cy="95250"/><xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="Icon"><a:hlinkClick r:id="link"/></xdr:cNvPr><xdr:cNvPicPr/></xdr:nvPicPr>
        <xdr:blipFill><a:blip r:embed="png"><a:extLst><a:ext uri="{96DAC541-7B7A-43D3-8B79-37D633B846F1}"><asvg:svgBlip
        xmlns:asvg="http://schemas.microsoft.com/office/drawing/2016/SVG/main" r:embed="svg"/></a:ext></a:extLst></a:blip><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>
        <xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="95250" cy="95250"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor></xdr:wsDr>`,
      type: "drawing",
      from: FIRST,
      id: "drawing",
    },
    "xl/media/image1.png": { content: picture, type: "image", from: DRAWING, id: "png" },
    "xl/media/image2.svg": { content: Buffer.from(icon), type: "image", from: DRAWING, id: "svg" },
    "https://example.com/": { content: "", type: "hyperlink", from: DRAWING, id: "link" },
    [BOXES]: {
      content: `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel">
        <v:shape id="_x0000_s1025" style="position:absolute;visibility:hidden"><v:fill type="frame" o:relid="fill"/>
        <x:ClientData ObjectType="Note"><x:Anchor>1, 15, 0, 2, 3, 15, 4, 1</x:Anchor><x:Row>0</x:Row><x:Column>0</x:Column></x:ClientData></v:shape></xml>`,
      type: "vmlDrawing",
      from: FIRST,
      id: "boxes",
    },
    "xl/media/image3.png": { content: picture, type: "image", from: BOXES, id: "fill" },
    "xl/comments1.xml": {
      content: `<comments><authors><author>Анна</author></authors><commentList><comment ref="A1" authorId="0"><text><t>Новый</t></text></comment></commentList></comments>`,
      type: "comments",
      from: FIRST,
    },
  },
};

/**
 * Each row merges its own A and B, so the ranges never overlap, and B stays empty beneath the
 * merge. A formula stands in column C of each hundredth row, beginning with the first: C101
 * doubles A101, which holds 100, and gives 200.
 */
const merges = (): WorkbookFixture => ({
  sheets: {
    Merged: `${sheetData(Array.from({ length: MERGES }, (_, row) => [row, undefined, row % 100 ? undefined : `=A${row + 1}*2`]))}<mergeCells>${Array.from(
      { length: MERGES },
      (_, row) => `<mergeCell ref="A${row + 1}:B${row + 1}"/>`,
    ).join("")}</mergeCells>`,
  },
});

/** Workbooks with features that are common in practice but rare in the test files, by file name. */
export const generatedWorkbooks: Readonly<Record<string, () => WorkbookFixture>> = {
  "generated-budget.xlsx": () => budget,
  "generated-estimate.xlsx": () => estimate,
  "generated-pictures.xlsx": () => pictures,
  "generated-merges.xlsx": merges,
};
