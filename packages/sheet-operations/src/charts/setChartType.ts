import { createFromObject, type NodeRecord, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { buildPlotArea, type SeriesPlan } from "./buildPlotArea.ts";
import { paletteColor } from "./chartStyles.ts";
import { type ChartType, splitIntoLayers } from "./createChart.ts";
import { type ChartInfo, type ChartLayer, chartPath, getChartInfo, type SeriesNode } from "./getChartInfo.ts";
import { getChartSeriesRanges, seriesSourcesOf } from "./getChartSeriesRanges.ts";
import { findSeriesFill, type SeriesFill, toSolidFill } from "./seriesFill.ts";

type PlotArea = PartNode<"c:CT_PlotArea">;
type Axis = NodeRecord<PlotArea["valAx"][number]>;

/** Returns the type of the whole chart. */
export function chartTypeOf({ kind, layers }: ChartInfo): ChartType {
  return kind === "col" && layers[1]?.kind.startsWith("line") ? "col-line" : kind;
}

/**
 * Changes the type of a chart. Its series keep their cells, names and colours, and its axes their titles and formats.
 */
export function setChartType(context: InstructionContext, sheet: number, anchorIndex: number, type: ChartType): void {
  const info = getChartInfo(context.model, sheet, anchorIndex);
  if (!info || chartTypeOf(info) === type) return;
  const known = new Map(getChartSeriesRanges(context.model, sheet, info).map((entry) => [entry.node, entry.dataPath]));
  const series = info.layers
    .flatMap(({ kind, series }) => series.map((before) => ({ kind, before })))
    .sort((a, b) => (a.before.order?.val ?? 0) - (b.before.order?.val ?? 0))
    .map(({ kind, before }): SeriesPlan => {
      // The values may be stored in the chart itself.
      const count = seriesSourcesOf(before).values?.numCache?.ptCount?.val ?? 1;
      const values = known.get(before) ?? [sheet, 0, 0, count - 1, 0];
      return { before, values, fill: readSeriesFill(context.model, kind, before) };
    });
  const { layout, spPr } = info.plotArea;
  const built = buildPlotArea(context.model, splitIntoLayers(type, series));
  const plotArea = createFromObject("c:CT_PlotArea", { ...built, ...keepAxes(built, info), layout, spPr });
  context.update(chartPath(sheet, anchorIndex), "plotArea", plotArea);
}

/** Returns the colour of a series, or `undefined` if it is the automatic one. */
function readSeriesFill(model: SpreadsheetModel, kind: ChartLayer["kind"], series: SeriesNode): SeriesFill | undefined {
  const found = findSeriesFill(kind, series);
  const fill = found && toSolidFill(found);
  const { srgbClr, schemeClr } = fill?.solidFill ?? {};
  const [, accent] = /^accent(\d)$/.exec(schemeClr?.val ?? "") ?? [];
  const color = accent ? paletteColor(model, Number(accent) - 1) : srgbClr?.val;
  const isPlain = !(srgbClr ?? schemeClr)?.colorTransforms?.length;
  return isPlain && color === paletteColor(model, series.idx?.val ?? 0) ? undefined : fill;
}

/**
 * Keeps the titles and formats of the axes. After a pie, which has no axes, the new ones get the font of the legend.
 */
function keepAxes({ catAx, valAx = [] }: NodeRecord<PlotArea>, { plotArea: before, chart }: ChartInfo) {
  const along = before.catAx[0] ?? before.dateAx[0] ?? before.valAx.at(-2);
  const across = before.catAx.length || before.dateAx.length ? before.valAx[0] : before.valAx.at(-1);
  if (!valAx.length) return undefined;
  const keep = (axis: Axis, former: Axis | undefined) => {
    if (!former) return chart.legend ? { ...axis, txPr: chart.legend.txPr } : axis;
    const { title, delete: isDeleted, majorGridlines, spPr, txPr } = former;
    return { ...axis, title, delete: isDeleted ?? axis.delete, majorGridlines, spPr, txPr };
  };
  return catAx
    ? { catAx: [keep(catAx[0] as Axis, along as Axis)], valAx: [keep(valAx[0]!, across)] }
    : { valAx: [keep(valAx[0]!, along as Axis), keep(valAx[1]!, across)] };
}
