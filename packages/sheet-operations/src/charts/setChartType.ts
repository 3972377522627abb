import { createFromObject, type NodeRecord, type PartNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { buildPlotArea, type SeriesPlan } from "./buildPlotArea.ts";
import { type ChartType, splitIntoLayers } from "./createChart.ts";
import { type ChartInfo, chartPath, getChartInfo, type SeriesNode } from "./getChartInfo.ts";
import { getChartSeriesRanges, seriesSourcesOf } from "./getChartSeriesRanges.ts";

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
  // Slices have their own colours.
  const isRound = type === "pie" || type === "doughnut";
  const series = info.layers
    .flatMap((layer) => layer.series)
    .sort((a, b) => (a.order?.val ?? 0) - (b.order?.val ?? 0))
    .map((before): SeriesPlan => {
      // The values may be stored in the chart itself.
      const count = seriesSourcesOf(before).values?.numCache?.ptCount?.val ?? 1;
      const values = known.get(before) ?? [sheet, 0, 0, count - 1, 0];
      return { before, values, color: isRound ? undefined : ownColorOf(before) };
    });
  const { layout, spPr } = info.plotArea;
  const built = buildPlotArea(context.model, splitIntoLayers(type, series));
  const plotArea = createFromObject("c:CT_PlotArea", { ...built, ...keepAxes(built, info), layout, spPr });
  context.update(chartPath(sheet, anchorIndex), "plotArea", plotArea);
}

/**
 * Returns the colour that the user chose for a series. Theme colours aren't kept, because they depend on the position.
 */
function ownColorOf({ spPr, marker }: SeriesNode): string | undefined {
  const shapes = [spPr, spPr?.ln, marker?.spPr];
  return shapes.map((shape) => shape?.solidFill?.srgbClr?.val).find((color) => color);
}

function keepAxes({ catAx, valAx = [] }: NodeRecord<PlotArea>, { plotArea: before }: ChartInfo) {
  const along = before.catAx[0] ?? before.dateAx[0] ?? before.valAx.at(-2);
  const across = before.catAx.length || before.dateAx.length ? before.valAx[0] : before.valAx.at(-1);
  if (!along || !across || !valAx.length) return undefined;
  const keep = (axis: Axis, { title, delete: isDeleted, majorGridlines, spPr, txPr }: Axis) => ({
    ...axis,
    title,
    delete: isDeleted ?? axis.delete,
    majorGridlines,
    spPr,
    txPr,
  });
  return catAx
    ? { catAx: [keep(catAx[0] as Axis, along as Axis)], valAx: [keep(valAx[0]!, across)] }
    : { valAx: [keep(valAx[0]!, along as Axis), keep(valAx[1]!, across)] };
}
