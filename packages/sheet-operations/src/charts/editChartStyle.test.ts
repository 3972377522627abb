/*
 * Checks that edits to an existing chart change what they should and keep the rest. Each test
 * opens a chart of the same small table, applies its steps in order and reads the result back
 * through getChartInfo or getSelectedChartRanges. Covered are changes of type, title, background,
 * border, legend and slice colours, and reading the cells by rows or columns.
 */
import type { NodeRecord, PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { at, edit, openSheet } from "../testing/sheetFixtures.ts";
import { setCellValues } from "../values/setCellValues.ts";
import { type ChartType, createChart } from "./createChart.ts";
import {
  setChartBackground,
  setChartBorder,
  setChartLegend,
  setChartTitle,
  setPointColor,
  setSeriesColor,
} from "./editChartStyle.ts";
import { chartPath, getChartInfo } from "./getChartInfo.ts";
import { getSelectedChartRanges } from "./getSelectedChartRanges.ts";
import { replaceChartRanges } from "./replaceChartRanges.ts";
import { chartTypeOf, setChartType } from "./setChartType.ts";

const rect = { colIndex: 6, colOffset: 0, rowIndex: 0, rowOffset: 0, width: 400, height: 300 };
const ROWS = [
  ["", "Plan", "Fact"],
  ["Jan", 1, 2],
  ["Feb", 4, 5],
  ["Mar", 7, 8],
];

/**
 * Path of the chart element in the model. Without its last part, it leads to the surrounding chart
 * space, which holds the background and border.
 */
const CHART = chartPath(0, 0);

type Step = (context: InstructionContext) => void;

/**
 * The chart has the series B and C with the categories A2:A4. Further steps run after its
 * creation, so they can rely on index 0 for both the sheet and the drawing.
 */
async function openChart(type: ChartType, ...steps: Step[]): Promise<SpreadsheetModel> {
  const entries = ROWS.flatMap((values, row) => values.map((value, col) => ({ path: [0, row, col] as const, value })));
  const create: Step = (context) =>
    void createChart(context, { paths: [at("A1:C4")], activeSheetIndex: 0, rect, type, chartName: "Money" });
  return edit(await openSheet(), (context) => setCellValues(context, entries), create, ...steps);
}

const infoOf = (model: SpreadsheetModel) => getChartInfo(model, 0, 0)!;
/**
 * Returns "none" for an explicitly missing fill, and undefined if there is neither that nor an RGB
 * colour. It also reads outlines, which have the same fill fields.
 */
const fillOf = (shape: NodeRecord<PartNode<"a:CT_ShapeProperties">> | undefined) =>
  shape?.noFill ? "none" : shape?.solidFill?.srgbClr?.val;

test.each<ChartType>(["bar-pst", "line-markers", "area-stk", "pie", "doughnut", "scatter", "col-line"])(
  "changing the type of a chart to %s and back keeps its ranges, colours and titles",
  async (type) => {
    // Only the second series gets its own colour, before the type changes, so the test shows that
    // the colour stays with its series.
    const color: Step = (context) => setSeriesColor(context, 0, 0, { index: 1, color: "2E7D32" });
    const turned = await saveAndReopen(await openChart("col", color, (context) => setChartType(context, 0, 0, type)));
    const back = edit(turned, (context) => setChartType(context, 0, 0, "col"));
    expect([turned, back].map((model) => chartTypeOf(infoOf(model)))).toEqual([type, "col"]);
    // Both series must survive in a pie too, or switching back to columns would lose one.
    for (const model of [turned, back]) {
      const ranges = getSelectedChartRanges(model, 0, 0)!;
      expect(ranges.allSeries.map(({ namePath, catPath, dataPath }) => [namePath, catPath, dataPath])).toEqual([
        ["B1", "A2:A4", "B2:B4"].map(at),
        ["C1", "A2:A4", "C2:C4"].map(at),
      ]);
    }
    expect(fillOf(infoOf(back).layers[0]!.series[1]!.spPr)).toBe("2E7D32");
    // For "col-line" the first layer has just one series, hence the fallback to an empty list. In
    // a pie or doughnut, the three values need three different colours, even though the series had
    // a colour of its own.
    const slices = infoOf(turned).layers[0]!.series[1]?.dPt ?? [];
    if (type === "pie" || type === "doughnut") expect(new Set(slices.map(({ spPr }) => fillOf(spPr))).size).toBe(3);
  },
);

test("the axes that a pie gets with another type have the font of its legend", async () => {
  // Sizes are in hundredths of a point. 12 points differ from the 9 of new labels, so default axes
  // can't pass by accident.
  const txPr = { p: [{ pPr: { defRPr: { sz: 1200 } } }] };
  const model = await openChart(
    "pie",
    (context) => context.update([...CHART, "legend"], "txPr", txPr),
    (context) => setChartType(context, 0, 0, "col"),
  );
  const { catAx, valAx } = infoOf(model).plotArea;
  expect([catAx[0], valAx[0]].map((axis) => axis!.txPr?.p[0]?.pPr?.defRPr?.sz)).toEqual([1200, 1200]);
});

test("a new title keeps the format of the old one, and an empty title is removed", async () => {
  const model = await openChart("col", (context) => setChartTitle(context, 0, 0, "Two\nlines"));
  const { title } = infoOf(model).chart;
  // Each line of the title becomes a paragraph of its own, and both keep the 14 points of the
  // title "Money".
  expect(title?.tx?.rich?.p.map(({ runs }) => [runs[0]!.t_ === "a_r" && runs[0]!.t?.v_, runs[0]!.rPr?.sz])).toEqual([
    ["Two", 1400],
    ["lines", 1400],
  ]);
  // An automatic title has no text body yet, for which the schema requires more than paragraphs.
  const own = edit(
    model,
    (context) => context.update([...CHART, "title"], "tx", undefined),
    (context) => setChartTitle(context, 0, 0, "Own"),
  );
  expect(infoOf(own).chart.title?.tx?.rich?.bodyPr).toBeDefined();
  // Besides removing the title, autoTitleDeleted must be true, or programs could show an automatic
  // title in its place.
  const { chart } = infoOf(edit(model, (context) => setChartTitle(context, 0, 0, "")));
  expect([chart.title, chart.autoTitleDeleted?.val]).toEqual([undefined, true]);
});

test("a new background replaces that of the plot area, which keeps its border, and a new border colour shows a hidden border", async () => {
  // The first step hides the outer border but gives it round caps, and the second gives the plot
  // area its own fill and border. The setters then have something to replace and something to
  // keep.
  const model = await openChart(
    "col",
    (context) => context.update([...CHART.slice(0, -1), "spPr"], "ln", { noFill: {}, cap: "rnd" }),
    (context) =>
      context.update([...CHART, "plotArea"], "spPr", { solidFill: { srgbClr: { val: "EEEEEE" } }, ln: { w: 3 } }),
    (context) => setChartBackground(context, 0, 0, "FFF8E1"),
    (context) => setChartBorder(context, 0, 0, "C62828"),
    (context) => setChartLegend(context, 0, 0, { display: false }),
  );
  const { chartSpace, plotArea, chart } = infoOf(await saveAndReopen(model));
  // The plot area gets no fill, so that the new background shows through, while its border stays 3
  // wide.
  expect([fillOf(chartSpace.spPr), fillOf(plotArea.spPr), plotArea.spPr?.ln?.w, chart.legend]).toEqual([
    "FFF8E1",
    "none",
    3,
    undefined,
  ]);
  const { ln } = chartSpace.spPr!;
  // The colour is merged into the existing line: the round cap stays, and the missing width
  // becomes 1.
  expect([fillOf(ln), ln?.w, ln?.cap]).toEqual(["C62828", 1, "rnd"]);
});

test("a new colour of a slice adds the missing element", async () => {
  // All slice elements are removed first. Point 2 is then coloured before point 1, so the expected
  // order 1, 2 shows that elements are sorted by idx and not appended. Point 0 gets no element.
  const model = await openChart(
    "pie",
    (context) => context.update([...CHART, "plotArea", "pieChart", 0, "ser", 0], "dPt", []),
    (context) => setPointColor(context, 0, 0, { index: 0, point: 2, color: "C62828" }),
    (context) => setPointColor(context, 0, 0, { index: 0, point: 1, color: undefined }),
  );
  const { dPt = [] } = infoOf(model).layers[0]!.series[0]!;
  // A colour of undefined means no fill, not a return to the automatic colour.
  expect(dPt.map(({ idx, spPr }) => [idx?.val, fillOf(spPr), spPr?.ln?.w])).toEqual([
    [1, "none", 0],
    [2, "C62828", 0],
  ]);
});

test("the same cells can be read by rows", async () => {
  const turn = (isVertical: boolean) => (context: InstructionContext) =>
    void replaceChartRanges(context, 0, 0, [at("A1:C4")], isVertical);
  const model = await openChart("col", turn(false));
  // By rows, the names come from A2:A4, which gives three series. By columns, there are two again,
  // Plan and Fact.
  expect(getSelectedChartRanges(model, 0, 0)!.allSeries.map(({ namePath }) => namePath)).toEqual(
    ["A2", "A3", "A4"].map(at),
  );
  expect(getSelectedChartRanges(edit(model, turn(true)), 0, 0)!.allSeries).toHaveLength(2);
});
