/*
 * Checks new charts from the selected cells through to the saved file. Each test fills a sheet
 * from one shared table, runs chart steps through edit and looks at the first sheet's drawing
 * anchors, in several tests after saving and reopening. The large table of cases covers how a
 * selection is split into names, categories and values. The other tests cover switching rows and
 * columns, object ids and titles, removal of file parts, slice colours and the display of gaps and
 * labels.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen, savedPartTexts } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { insertPicture, removeDrawing } from "../drawings/drawings.ts";
import { findMatchingPaths } from "../following/EditedField.ts";
import { ONE_PIXEL_PICTURE } from "../testing/randomFeatureOperations.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { type ChartType, createChart } from "./createChart.ts";
import { getSelectedChartRanges } from "./getSelectedChartRanges.ts";
import { replaceChartRanges } from "./replaceChartRanges.ts";

const rect = { colIndex: 5, colOffset: 2, rowIndex: 1, rowOffset: 0, width: 400, height: 300 };
const ROWS = [
  [
    "Month",
    "Plan",
    "Fact",
    "",
    2025,
    2026,
    "Place",
    "Cost",
    "Kind",
    "Q1",
    "Q2",
    "Q3",
    "Item",
    2025,
    2026,
    "Year",
    "Sum",
  ],
  ["Jan", 1, 2, 1, 3, 4, "Omsk", "Rent", "Office", 1, 2, 3, "Rent", 1200, 1300, 2025, 500],
  ["Feb", 3, 4, 2, 5, 6, "Ufa", "Pay", "Staff", 4, 5, 6, "Pay", 5000, 5500, 2026, 700],
  ["Mar", 5, 6, 3, 7, 8, "Perm"],
];

/**
 * Paths are zero-based, so the value in row 1 and column 2 of the table lands in C2 of the first
 * sheet.
 */
async function openData(): Promise<SpreadsheetModel> {
  const entries = ROWS.flatMap((values, row) => values.map((value, col) => ({ path: [0, row, col] as const, value })));
  return edit(await openSheet(), (context) => setCellValues(context, entries));
}

/**
 * Returns a step for edit. Spaces separate the areas of a selection, so "A1:A4 C1:C4" becomes two
 * paths.
 */
const chart = (type: ChartType, ranges: string, chartName?: string) => (context: InstructionContext) =>
  createChart(context, { paths: ranges.split(" ").map(at), activeSheetIndex: 0, rect, type, chartName });
const anchorsOf = ({ worksheet }: SpreadsheetModel) => worksheet[0]!.drawing.wsDr.anchors;

// Each expected text lists the chart group, idx, name, categories and values, with "-" for a
// missing reference. "A:C" is cut to the filled rows 2 to 4. "A1:C2" has a single row of numbers,
// so it is read by rows: name A2, categories B1:C1, values B2:C2. In "D1:G4" the text column G
// gives no series, and in "P1:Q3" the numeric years become categories.
test.each<[ChartType, string, string[]]>([
  ["col", "A1:C4", ["barChart 0 B1 A2:A4 B2:B4", "barChart 1 C1 A2:A4 C2:C4"]],
  ["col-line", "A:C", ["barChart 0 B1 A2:A4 B2:B4", "lineChart 1 C1 A2:A4 C2:C4"]],
  ["area-stk", "A1:C2", ["areaChart 0 A2 B1:C1 B2:C2"]],
  ["line", "D1:F4", ["lineChart 0 E1 D2:D4 E2:E4", "lineChart 1 F1 D2:D4 F2:F4"]],
  ["col", "D1:G4", ["barChart 0 E1 D2:D4 E2:E4", "barChart 1 F1 D2:D4 F2:F4"]],
  ["col", "H1:L3", ["barChart 0 H2 J1:L1 J2:L2", "barChart 1 H3 J1:L1 J3:L3"]],
  ["col", "M1:O3", ["barChart 0 N1 M2:M3 N2:N3", "barChart 1 O1 M2:M3 O2:O3"]],
  ["col", "I2:L3", ["barChart 0 I2 - J2:L2", "barChart 1 I3 - J3:L3"]],
  ["line", "P1:Q3", ["lineChart 0 Q1 P2:P3 Q2:Q3"]],
  ["pie", "A1:A4 C1:C4", ["pieChart 0 C1 A2:A4 C2:C4"]],
  ["pie", "A2:A4 C2:C4", ["pieChart 0 - A2:A4 C2:C4"]],
  ["col", "G2:H4 C2:C4", ["barChart 0 - G2:G4 C2:C4"]],
  ["col", "J1:K1 J3:K3", ["barChart 0 - J1:K1 J3:K3"]],
  ["bar", "B2:B4", ["barChart 0 - - B2:B4"]],
  ["scatter", "B1:C4", ["scatterChart 0 C1 B2:B4 C2:C4"]],
])("a %s chart of %s reads its names, categories and values", async (type, ranges, expected) => {
  const model = await saveAndReopen(edit(await openData(), chart(type, ranges)));
  const plotArea: any = anchorsOf(model)[0]!.graphicFrame!.graphic!.graphicData!.chartSpace!.chart!.plotArea;
  // A matching path consists of the group, its index, "ser" and the index of the series, so only
  // the first and last parts are used. The lookup then takes element 0 of the group.
  const series = findMatchingPaths(plotArea, "barChart|lineChart|areaChart|pieChart|scatterChart.*.ser.*").map(
    ([group, , , index]) => {
      const { idx, tx, cat, val, xVal, yVal } = plotArea[group!][0].ser[index!];
      // Scatter series keep their coordinates in xVal and yVal instead of cat and val. Names and
      // categories may be text or number references, so both kinds are tried.
      const cells = [tx, cat ?? xVal, val ?? yVal].map((source) => (source?.strRef ?? source?.numRef)?.f.v_ ?? "-");
      // Sheet name and dollar signs are dropped, which turns Data!$B$1 into B1.
      return [group, idx.val, ...cells].join(" ").replace(/Data!|\$/g, "");
    },
  );
  expect(series).toEqual(expected);
});

test("a chart with labels next to a column of text keeps its names when rows and columns are switched", async () => {
  const turn = (isVertical: boolean) => (context: InstructionContext) =>
    replaceChartRanges(context, 0, 0, getSelectedChartRanges(context.model, 0, 0)!.fullRange, isVertical);
  const columns = edit(await openData(), chart("col", "H1:L3"), turn(true));
  expect(getSelectedChartRanges(columns, 0, 0)).toMatchObject({ fullRange: [at("H1:L3")], catRange: at("H2:H3") });
  const { allSeries } = getSelectedChartRanges(edit(columns, turn(false)), 0, 0)!;
  expect(allSeries.map(({ namePath }) => namePath)).toEqual([at("H2:H2"), at("H3:H3")]);
});

test("each object gets the next id, only a chart with a name has a title, and deleted objects are removed from the file", async () => {
  // The picture's id is raised to 4 before the charts are added. The next ids must therefore be 5
  // and 6, whereas counting the objects would give 2 and 3. The unnamed chart takes its name from
  // its id.
  const added = edit(
    await openData(),
    (context) => insertPicture(context, 0, ONE_PIXEL_PICTURE, rect),
    (context) => context.update(["worksheet", 0, "drawing", "wsDr", "anchors", 0, "pic", "nvPicPr", "cNvPr"], "id", 4),
    chart("col", "A1:C4"),
    chart("col", "A1:C4", "Sales"),
  );
  const model = await saveAndReopen(added);
  const descriptions = anchorsOf(model).map(({ pic, graphicFrame }) => {
    const { id, name } = (pic?.nvPicPr ?? graphicFrame?.nvGraphicFramePr)!.cNvPr!;
    return [id, name, !!graphicFrame?.graphic?.graphicData?.chartSpace?.chart?.title];
  });
  expect(descriptions).toEqual([
    [4, "Picture 1", false],
    [5, "Chart 5", false],
    [6, "Sales", true],
  ]);
  const drawing = Object.entries(await savedPartTexts(added)).find(([path]) => /drawings\/\w+\.xml$/.test(path))![1];
  // The file measures in EMU, with 9525 to a pixel: the offset of 2 pixels becomes 19050, the
  // width of 400 becomes 3810000 and the height of 300 becomes 2857500.
  expect(drawing).toContain("<xdr:colOff>19050</xdr:colOff>");
  expect(drawing).toContain('<xdr:ext cx="3810000" cy="2857500"/>');

  // Counts the parts for pictures and charts: one picture and two charts make 3.
  const count = async (own: SpreadsheetModel) =>
    Object.keys(await savedPartTexts(own)).filter((path) => /media|charts/.test(path)).length;
  // Removing index 0 twice deletes the picture and then the first chart, which has moved up to
  // index 0. Only the part of the "Sales" chart remains.
  const remove = (context: InstructionContext) => removeDrawing(context, 0, 0);
  expect([await count(model), await count(edit(model, remove, remove))]).toEqual([3, 1]);
});

test.each(["pie", "doughnut"] as const)(
  "a %s has no common colour, which additional slices would get",
  async (type) => {
    const model = edit(await openData(), chart(type, "A1:B4"));
    const { plotArea } = anchorsOf(model)[0]!.graphicFrame!.graphic!.graphicData!.chartSpace!.chart!;
    const { varyColors, ser } = plotArea![`${type}Chart`][0]!;
    // The values B2:B4 give three slices, each with its own dPt element. The fill of the series
    // itself must stay undefined.
    expect([varyColors?.val, ser[0]!.spPr?.solidFill, ser[0]!.dPt.length]).toEqual([true, undefined, 3]);
  },
);

test("other programs show empty cells of a new chart as gaps, and the names below negative columns", async () => {
  // Reopening the file shows that both settings are really written, and don't exist only in the
  // model.
  const model = await saveAndReopen(edit(await openData(), chart("line", "A1:B4")));
  const { plotArea, dispBlanksAs } = anchorsOf(model)[0]!.graphicFrame!.graphic!.graphicData!.chartSpace!.chart!;
  expect([dispBlanksAs?.val, plotArea!.catAx[0]!.tickLblPos?.val]).toEqual(["gap", "low"]);
});
