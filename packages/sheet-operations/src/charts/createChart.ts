/*
 * Turns selected cells into a chart and anchors it on a sheet. The selection is first resolved
 * into series, which are divided into layers by chart type; the plot area is built from these
 * layers and wrapped with title, legend and frame before the drawing is added. A selection that
 * gives no usable series ends in a refusal instead.
 */
import { groupPathsBySheet, type RangePath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { addDrawing, type DrawingRect, nextDrawingId } from "../drawings/drawings.ts";
import { buildPlotArea, type ChartKind, type LayerPlan, type SeriesPlan } from "./buildPlotArea.ts";
import { buildChartLegend, buildChartTitle, createOutline, createSolidFill } from "./chartStyles.ts";
import { type SeriesRefusal, seriesRangesOf, seriesRefusalOf } from "./seriesRangesOf.ts";

const CHART_URI = "http://schemas.openxmlformats.org/drawingml/2006/chart";

/** "col-line" draws the last series as a line over the columns of the others. */
export type ChartType = ChartKind | "col-line";

export interface ChartRequest {
  /** The selected cells. */
  readonly paths: readonly RangePath[];
  /**
   * The sheet that receives the chart. The selected paths carry their own sheet index.
   */
  readonly activeSheetIndex: number;
  readonly rect: DrawingRect;
  readonly type: ChartType;
  /** Shown as the title. */
  readonly chartName?: string;
}

/** Inserts a chart of some cells on a sheet, and returns its index among the sheet's anchors. */
export function createChart(context: InstructionContext, request: ChartRequest): Result<number, SeriesRefusal> {
  const { paths, activeSheetIndex: sheet, rect, type, chartName } = request;
  const { model } = context;
  const id = nextDrawingId(context, sheet);
  const series = seriesRangesOf(model, groupPathsBySheet(paths), type === "scatter");
  const refusal = seriesRefusalOf(series);
  // Leaves before addDrawing, so a refused selection adds no chart.
  if (refusal) return refuse(refusal);

  // An empty name counts as none: the title is left out, and autoTitleDeleted keeps programs from
  // showing an automatic one.
  const chart = {
    title: chartName ? buildChartTitle(model, chartName) : undefined,
    autoTitleDeleted: { val: !chartName },
    plotArea: buildPlotArea(model, splitIntoLayers(type, series)),
    legend: buildChartLegend(model),
    plotVisOnly: { val: true },
    dispBlanksAs: { val: "gap" },
  };
  const chartSpace = {
    roundedCorners: { val: false },
    chart,
    spPr: { ...createSolidFill("FFFFFF"), ...createOutline("D9D9D9") },
  };
  const graphicFrame = {
    nvGraphicFramePr: { cNvPr: { id, name: chartName || `Chart ${id}` }, cNvGraphicFramePr: {} },
    xfrm: { off: { x: 0, y: 0 }, ext: { cx: 0, cy: 0 } },
    graphic: { graphicData: { uri: CHART_URI, chartReference: { r_id: "new" }, chartSpace } },
  };
  return ok(addDrawing(context, sheet, rect, { graphicFrame }));
}

/** Returns the layers of a chart type with their series. */
export function splitIntoLayers(type: ChartType, series: readonly SeriesPlan[]): LayerPlan[] {
  if (type !== "col-line") return [{ kind: type, series }];
  // With one series, the split below would leave the column layer empty.
  if (series.length === 1) return [{ kind: "col", series }];
  return [
    { kind: "col", series: series.slice(0, -1) },
    { kind: "line", series: series.slice(-1) },
  ];
}
