import type { ChartDataset, ScriptableLineSegmentContext } from "chart.js";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { TRANSPARENT } from "../reading/elementStyles.ts";
import type { ChartLayerOptions, ChartSeries } from "../reading/readLayer.ts";
import { isOutsideSlice } from "../reading/readValueLabels.ts";
import { withAlpha } from "../reading/resolveDrawingColor.ts";
import type { ChartElement } from "./buildChartConfig.ts";
import { valueScaleId } from "./buildScales.ts";
import { computeDrawnValues } from "./computeDrawnValues.ts";

/** A dataset of the chart library, with the series that it shows. */
export type Dataset = ChartDataset & { readonly series: ChartSeries };

export const DIMMED_OPACITY = 0.25;
export const DASH_PATTERN = [5, 4];
/** Distance at which the pointer finds a point that isn't drawn. */
const HOVER_MARGIN = 4;
/** Drawing order: lower levels are drawn over higher ones. */
const LEVELS = { scatter: 0, line: 1, col: 2, bar: 2, area: 3, pie: 4, doughnut: 4 };
const POINT_STYLES: Readonly<Record<string, string>> = {
  diamond: "rectRot",
  square: "rect",
  triangle: "triangle",
  x: "crossRot",
  star: "star",
  plus: "cross",
  dash: "line",
};

export function buildDatasets({ layers, ...options }: ChartRenderOptions, active: ChartElement | undefined): Dataset[] {
  const [main] = layers;
  if (main?.type === "pie" || main?.type === "doughnut") return buildRings(main, options, active);
  return layers.flatMap((layer, place) => {
    const { grouping, series, type, categoryAxis } = layer;
    const drawn = computeDrawnValues(layer);
    const isBars = type === "col" || type === "bar";
    // The value where columns begin, if it isn't zero.
    const base = typeof categoryAxis?.crossing === "number" ? categoryAxis.crossing || undefined : undefined;
    return series.map((own, at) => {
      const dimmed = isDimmed(active, own.idx);
      const dataset = {
        series: own,
        label: own.name,
        // The chart library modifies its arrays, so it gets copies.
        data: drawn[at]!.map((y, point) => (main!.type === "scatter" ? { x: own.xValues[point] ?? Number.NaN, y } : y)),
        // Stacked columns begin with the first series. Otherwise, later series are drawn over earlier ones.
        order: 1000 * LEVELS[type] + (grouping && isBars ? at : -at),
        stack: grouping && isBars ? `${place}` : undefined,
        [main!.type === "bar" ? "xAxisID" : "yAxisID"]: valueScaleId(layers, layer),
        borderColor: dimColor(own.strokeColor, dimmed),
        borderWidth: own.strokeWidth,
        ...(base !== undefined && !grouping && { base }),
      };
      const style = isBars ? barStyle(own, dimmed) : lineStyle(layer, own, dimmed);
      return { ...dataset, ...style } as unknown as Dataset;
    });
  });
}

/**
 * The chart library orders the rings of a doughnut from the outside, and files from the inside. A pie only shows one
 * series.
 */
function buildRings(
  { type, series }: ChartLayerOptions,
  { firstAngle, hole }: Pick<ChartRenderOptions, "firstAngle" | "hole">,
  active: ChartElement | undefined,
): Dataset[] {
  return (type === "pie" ? series.slice(0, 1) : series.toReversed()).map((own) => {
    const colors = own.values.map((_, at) =>
      dimColor(own.pointColors?.[at] ?? own.color, isDimmed(active, own.idx, at)),
    );
    return {
      series: own,
      label: own.name,
      data: own.values.map((value) => Math.abs(value ?? 0)),
      backgroundColor: colors,
      borderColor: own.strokeColor,
      borderWidth: own.strokeWidth,
      rotation: firstAngle,
      radius: type === "pie" && own.valueLabels?.usual && isOutsideSlice(own.valueLabels.usual) ? "70%" : "100%",
      cutout: type === "pie" ? 0 : `${hole * 100}%`,
    } as unknown as Dataset;
  });
}

function barStyle({ color, pointColors }: ChartSeries, isDimmed: boolean) {
  const backgroundColor = pointColors?.map((own) => dimColor(own, isDimmed)) ?? dimColor(color, isDimmed);
  return { type: "bar", backgroundColor, borderSkipped: false };
}

function lineStyle({ type, grouping, series }: ChartLayerOptions, own: ChartSeries, isDimmed: boolean) {
  const isArea = type === "area";
  // A stacked area begins at the series before it.
  const ground = grouping && own !== series[0] ? "-1" : "origin";
  return {
    type: type === "scatter" ? "scatter" : "line",
    showLine: own.strokeColor !== TRANSPARENT,
    fill: isArea && ground,
    backgroundColor: isArea ? dimColor(own.color, isDimmed) : TRANSPARENT,
    borderDash: own.isDashed ? DASH_PATTERN : [],
    tension: own.isSmooth ? 0.4 : 0,
    ...(own.breaks?.length && { segment: { borderColor: endAt(own.breaks) } }),
    ...pointStyle(own, isDimmed),
  };
}

/** Hides the segments of a line on both sides of some points. */
function endAt(breaks: readonly number[]) {
  const ends = new Set(breaks);
  return ({ p0DataIndex, p1DataIndex }: ScriptableLineSegmentContext) =>
    ends.has(p0DataIndex) || ends.has(p1DataIndex) ? TRANSPARENT : undefined;
}

/** Points without a marker aren't drawn, but the pointer can still find them. */
function pointStyle({ marker, pointColors }: ChartSeries, isDimmed: boolean) {
  if (!marker) return { pointRadius: 0, pointHoverRadius: 0, pointHitRadius: HOVER_MARGIN };
  const { symbol, size, fill, stroke, strokeWidth } = marker;
  return {
    pointRadius: size / 2,
    pointHoverRadius: size / 2,
    pointStyle: POINT_STYLES[symbol] ?? "circle",
    pointBackgroundColor: pointColors?.map((color) => dimColor(color, isDimmed)) ?? dimColor(fill, isDimmed),
    pointBorderColor: dimColor(stroke, isDimmed),
    pointBorderWidth: strokeWidth,
  };
}

/** Whether an element is dimmed because another one is highlighted. */
export function isDimmed(active: ChartElement | undefined, series: number | undefined, point?: number): boolean {
  const differs = (own: number | undefined, other: number | undefined) => own !== undefined && own !== other;
  return differs(active?.series, series) || differs(active?.point, point);
}

export function dimColor(color: string, isDimmed: boolean): string {
  return isDimmed && color !== TRANSPARENT ? withAlpha(color, DIMMED_OPACITY) : color;
}
