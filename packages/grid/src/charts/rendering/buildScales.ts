import { numberFormatterOf } from "@zorvy/formulas";
import { textMeasurer } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import type { Scale } from "chart.js";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import type { ChartAxis } from "../reading/readAxis.ts";
import type { ChartLayerOptions } from "../reading/readLayer.ts";
import { computeDrawnValues } from "./computeDrawnValues.ts";
import { fitLabels, MAX_MEASURED_LABELS, type Size } from "./fitLabels.ts";
import { lineHeightOf, toChartFont, toFontString } from "./fontStrings.ts";

/** Space above the highest value, relative to the range of the values. */
const GRACE = "5%";
/** Distance between an axis and its labels. */
const PADDING = 6;
/** Minimum distance between two grid lines, in pixels. */
const MIN_STEP = 30;

/** Returns the id of a layer's value axis in the chart library. Several layers can share an axis. */
export function valueScaleId(layers: readonly ChartLayerOptions[], { valueAxis }: ChartLayerOptions): string {
  const ids = [...new Set(layers.map((layer) => layer.valueAxis?.id))];
  return `${layers[0]?.type === "bar" ? "x" : "y"}${ids.indexOf(valueAxis?.id) || ""}`;
}

export function buildScales(options: ChartRenderOptions, size: Size): Record<string, object> {
  const { layers } = options;
  const [main] = layers;
  if (!main) return {};
  const scales: Record<string, object> = {
    [main.type === "bar" ? "y" : "x"]:
      main.type === "scatter" ? buildValueScale(options, [main], size, true) : buildCategoryScale(options, size),
  };
  for (const layer of layers) {
    const id = valueScaleId(layers, layer);
    const sharing = layers.filter((other) => valueScaleId(layers, other) === id);
    scales[id] ??= buildValueScale(options, sharing, size, false);
  }
  return scales;
}

function buildCategoryScale({ layers }: ChartRenderOptions, size: Size): object {
  const [main] = layers as [ChartLayerOptions];
  const axis = main.categoryAxis;
  const isBar = main.type === "bar";
  const id = valueScaleId(layers, main);
  const sharing = layers.filter((layer) => valueScaleId(layers, layer) === id);
  const common = commonOf(
    axis,
    positionOf(axis, !isBar, { id, extent: extentOf(sharing, false), axis: main.valueAxis }),
  );
  return {
    ...common,
    // Measuring thousands of labels would take longer than drawing them.
    ticks: { ...common.ticks, sampleSize: MAX_MEASURED_LABELS, maxRotation: 90 },
    type: "category",
    offset: layers.some(({ type }) => type !== "area"),
    // Files order horizontal bars from the bottom.
    reverse: (axis?.isReversed ?? false) !== isBar,
    afterTickToLabelConversion: (scale: Scale) => fitLabels(scale, axis?.font, size),
  };
}

/** `isAlong` is `true` for the x axis of a scatter chart, which has values in place of categories. */
function buildValueScale(
  { date1904 }: ChartRenderOptions,
  layers: readonly ChartLayerOptions[],
  { width, height }: Size,
  isAlong: boolean,
): object {
  const [main] = layers as [ChartLayerOptions];
  const axis = isAlong ? main.categoryAxis : main.valueAxis;
  const series = layers.flatMap((layer) => layer.series);
  const isShare = !isAlong && main.grouping === "percentStacked";
  const own = axis?.formatCode ?? (isAlong ? series[0]?.xFormatCode : series[0]?.formatCode) ?? "General";
  const format = numberFormatterOf(isShare && !own.includes("%") ? "0%" : own, { locale: getLocale(), date1904 });
  const isFlat = isAlong || main.type === "bar";
  const across = {
    id: isAlong ? "y" : "x",
    extent: extentOf(layers, !isAlong),
    axis: isAlong ? main.valueAxis : main.categoryAxis,
  };
  // In a scatter chart, both axes can be in the middle.
  const common = commonOf(axis, positionOf(axis, isFlat, main.type === "scatter" ? across : undefined));
  const extent = extentOf(layers, isAlong);
  return {
    ...common,
    ...(axis?.isLogarithmic
      ? logarithmic(extent)
      : { type: "linear", beginAtZero: !isFarFromZero(layers, extent), grace: isShare ? 0 : GRACE }),
    // Leaves space for error bars.
    ...(series.some(({ errorBars }) => errorBars.length) && { suggestedMin: extent[0], suggestedMax: extent[1] }),
    reverse: axis?.isReversed ?? false,
    ...(axis?.min !== undefined && { min: axis.min }),
    ...(isShare && { max: 1 }),
    ...(axis?.max !== undefined && { max: axis.max }),
    ticks: {
      ...common.ticks,
      maxTicksLimit: Math.max(2, Math.floor(isFlat ? width / MIN_STEP / 2 : height / MIN_STEP)),
      stepSize: axis?.step,
      callback: (value: number | string) => format(Number(value)).value,
    },
  };
}

type Extent = readonly [low: number, high: number];

function extentOf(layers: readonly ChartLayerOptions[], isAlong: boolean): Extent {
  let [low, high] = [Infinity, -Infinity];
  const lines = layers.flatMap((layer) => {
    const drawn = computeDrawnValues(layer);
    return layer.series.map(({ xValues, errorBars }, at) => ({ values: isAlong ? xValues : drawn[at]!, errorBars }));
  });
  for (const { values, errorBars } of lines) {
    const bars = errorBars.filter((own) => own.isAlong === isAlong);
    for (const [at, value] of values.entries()) {
      if (value === null) continue;
      const [less, more] = [bars.map(({ minus }) => minus[at] ?? 0), bars.map(({ plus }) => plus[at] ?? 0)];
      [low, high] = [Math.min(low, value - Math.max(0, ...less)), Math.max(high, value + Math.max(0, ...more))];
    }
  }
  return [low, high];
}

/** Returns settings for an axis between two powers of ten, with only powers of ten as labels. */
function logarithmic([low, high]: Extent): object {
  const isPower = (value: number) => Math.abs(Math.log10(value) - Math.round(Math.log10(value))) < 1e-9;
  return {
    type: "logarithmic",
    ...(low > 0 && { min: 10 ** Math.floor(Math.log10(low)), max: 10 ** Math.ceil(Math.log10(high)) }),
    afterBuildTicks(scale: Scale) {
      scale.ticks = scale.ticks.filter(({ value }) => isPower(value));
    },
  };
}

/**
 * Whether the axis doesn't begin at zero, because all values of a line are far from it and close together. Columns and
 * areas always begin at zero.
 */
function isFarFromZero(layers: readonly ChartLayerOptions[], [low, high]: Extent): boolean {
  if (layers.some(({ type, grouping }) => (type !== "line" && type !== "scatter") || grouping)) return false;
  return (low > 0 && high - low < high / 6) || (high < 0 && high - low < -low / 6);
}

/** Returns the position of an axis: a side of the chart, or a value of the axis that it crosses. */
function positionOf(
  axis: ChartAxis | undefined,
  isFlat: boolean,
  across?: { readonly id: string; readonly extent: Extent; readonly axis: ChartAxis | undefined },
): string | Record<string, number> {
  const { crossing, labelsAt, isOtherReversed = false, side = isFlat ? "bottom" : "left" } = axis ?? {};
  let end = labelsAt ?? crossing;
  if (end === undefined) return side;
  if (typeof end === "number") {
    const [low, high] = across?.extent ?? [end, end];
    const [least, most] = [across?.axis?.min ?? low, across?.axis?.max ?? high];
    if (across && least < end && end < most) return { [across.id]: end };
    end = across && end >= most && end > least ? "end" : "start";
  }
  if ((end === "start") !== isOtherReversed) return isFlat ? "bottom" : "left";
  return isFlat ? "top" : "right";
}

function commonOf(axis: ChartAxis | undefined, position: string | Record<string, number>) {
  const { title, font, isShown = true, hasLabels = true, gridColor } = axis ?? {};
  return {
    display: isShown,
    position,
    border: { display: false },
    grid: { display: gridColor !== undefined, color: gridColor, tickLength: 0 },
    title: { display: title !== undefined, text: title?.text.split("\n"), ...(title && toChartFont(title.font)) },
    // The labels of an axis in the middle of the chart are drawn over the columns.
    ticks: { display: hasLabels, padding: PADDING, z: 1, ...(font && toChartFont(font)) },
    // In a narrow chart, the library makes vertical axes too narrow, so that their titles overlap their labels.
    afterFit(scale: Scale) {
      if (scale.isHorizontal() || !isShown || !font) return;
      const fontString = toFontString(font);
      const widths = scale.ticks.map(({ label }) =>
        Math.max(...[label ?? ""].flat().map((line) => widthOf(line, fontString))),
      );
      const titleWidth = title ? title.text.split("\n").length * lineHeightOf(title.font) + PADDING : 0;
      scale.width = Math.max(scale.width, (hasLabels ? Math.max(0, ...widths) + PADDING : 0) + titleWidth);
    },
  };
}

const widthOf = (text: string | number, font: string) => textMeasurer.widthInFont(`${text}`, font);
