/*
 * Builds a small workbook in memory for tests of charts: a sheet with fixed rows and a table over
 * them, a second sheet that the caller fills, and one chart made from the caller's XML. Defined
 * names give series an indirect way to the same cells, through a plain range or through the table.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import { openWorkbook } from "@zorvy/workbook/testing";

/**
 * Mixes in what a series has to cope with: a hidden row, text and an error among numbers, a
 * boolean, a category with repeated spaces, and a last row without a third cell.
 */
const ROWS = `<sheetData>
  <row r="1"><c t="str"><v>Year</v></c><c t="str"><v>Sales</v></c><c t="str"><v>Costs</v></c></row>
  <row r="2"><c><v>2024</v></c><c><v>1</v></c><c><v>-3</v></c></row>
  <row r="3" hidden="1"><c><v>2025</v></c><c><v>2</v></c><c><v>4</v></c></row>
  <row r="4"><c><v>2026</v></c><c t="str"><v>none</v></c><c t="e"><v>#N/A</v></c></row>
  <row r="5"><c t="str"><v>a   b</v></c><c t="b"><v>1</v></c></row>
</sheetData><drawing r:id="rId1"/><tableParts><tablePart r:id="rId2"/></tableParts>`;
const TABLE = `<table id="1" name="Years" displayName="Years" ref="A1:C5"><tableColumns>
  <tableColumn id="1" name="Year"/><tableColumn id="2" name="Sales"/><tableColumn id="3" name="Costs"/></tableColumns></table>`;

/** Opens a workbook with a chart whose series read the sheets Data and Other. */
export function openChart(plotArea: string, around = "", { other = "" } = {}): Promise<SpreadsheetModel> {
  const chart = `<c:chartSpace><c:chart><c:plotArea>${plotArea}</c:plotArea>${around}</c:chart></c:chartSpace>`;
  // Relationship ids belong to the part that uses them: `rId1` is the chart here, but the drawing
  // in the sheet. They have to match `from` and `id` below.
  const anchor = `<xdr:oneCellAnchor><xdr:from/><xdr:ext cx="0" cy="0"/><xdr:graphicFrame><a:graphic><a:graphicData>
    <c:chart r:id="rId1"/></a:graphicData></a:graphic></xdr:graphicFrame><xdr:clientData/></xdr:oneCellAnchor>`;
  const drawing = "xl/drawings/drawing1.xml";
  return openWorkbook({
    sheets: { Data: ROWS, Other: `<sheetData>${other}</sheetData>` },
    workbook: `<definedNames><definedName name="sales">Data!$B$2:$B$5</definedName>
      <definedName name="costs">Years[Costs]</definedName><definedName name="titles">Years[[#Headers],[Costs]]</definedName></definedNames>`,
    parts: {
      [drawing]: {
        content: `<xdr:wsDr>${anchor}</xdr:wsDr>`,
        type: "drawing",
        from: "xl/worksheets/sheet1.xml",
        id: "rId1",
      },
      "xl/tables/table1.xml": { content: TABLE, type: "table", from: "xl/worksheets/sheet1.xml", id: "rId2" },
      "xl/charts/chart1.xml": { content: chart, type: "chart", from: drawing, id: "rId1" },
    },
  });
}
