import { numberFormatterOf } from "@zorvy/formulas";
import { createMessages, getLocale } from "@zorvy/i18n";
import { type ChartLayer, seriesSourcesOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { ChartSource } from "./ChartSource.ts";
import { type ChartAxis, readAxis } from "./readAxis.ts";
import { readSeriesStyle, type SeriesStyle } from "./readSeriesStyle.ts";
import { MAX_POINTS, readSeriesValues, type SeriesValue, type SeriesValues } from "./readSeriesValues.ts";
import { type ErrorBars, readErrorBars, readTrendlines, type Trendline } from "./readTrendlines.ts";
import { readValueLabels, type ValueLabels } from "./readValueLabels.ts";

/** A series as it is drawn. */
export interface ChartSeries extends SeriesStyle {
  /** Identifies the series in its chart. */
  readonly idx: number;
  readonly name: string;
  readonly values: readonly SeriesValue[];
  /** Indexes of missing values at which the line is interrupted, although it continues over other missing values. */
  readonly breaks?: readonly number[];
  /** The horizontal positions of the points of a scatter chart. */
  readonly xValues: readonly SeriesValue[];
  readonly formatCode: string;
  /** The number format of `xValues`, if they are read from cells. */
  readonly xFormatCode?: string;
  readonly valueLabels?: ValueLabels;
  readonly trends: readonly Trendline[];
  readonly errorBars: readonly ErrorBars[];
}

export type LayerType = "col" | "bar" | "line" | "area" | "pie" | "doughnut" | "scatter";

/** Series that are drawn in the same way and on the same axes. */
export interface ChartLayerOptions {
  readonly type: LayerType;
  readonly grouping?: "stacked" | "percentStacked";
  readonly series: readonly ChartSeries[];
  readonly categoryAxis?: ChartAxis;
  readonly valueAxis?: ChartAxis;
  /**
   * The gap between the columns of two categories, and the overlap of the columns in a category, relative to the width
   * of a column.
   */
  readonly gap: number;
  readonly overlap: number;
}

export interface ChartLayerData {
  readonly layer: ChartLayerOptions;
  /** The categories of the last series that has any. */
  readonly labels: readonly string[];
  /** On a date axis, the dates of the labels and their number format. */
  readonly dates?: { readonly values: readonly SeriesValue[]; readonly formatCode: string };
}

const { t } = createMessages({
  series: { ru: "Ряд {number}", en: "Series {number}", tr: "Seri {number}", kk: "{number}-қатар" },
});

const GROUPINGS = { stk: "stacked", pst: "percentStacked" } as const;
/** Default gap between columns, as a percentage. */
const GAP_WIDTH = 150;

/** Reads the series of a layer in their drawing order. */
export function readLayer(source: ChartSource, layer: ChartLayer): ChartLayerData {
  const { model, sheet, info, font, paths } = source;
  const { plotVisOnly, dispBlanksAs } = info.chart;
  const [type, suffix] = layer.kind.replace("-markers", "").split("-") as [LayerType, "stk" | "pst" | undefined];
  const [along, across] = "axId" in layer.group ? layer.group.axId.map(({ val = -1 }) => readAxis(source, val)) : [];
  const isScatter = type === "scatter";
  const asLabels = { includeHidden: true, blank: null, showAsText: true };
  // An area has no gaps: it falls to zero instead.
  const blanks = type === "area" && dispBlanksAs?.val !== "span" ? "zero" : (dispBlanksAs?.val ?? "zero");
  const asValues = { includeHidden: plotVisOnly?.val === false, blank: !isScatter && blanks === "zero" ? 0 : null };

  const series: ChartSeries[] = [];
  let labels: readonly string[] = [];
  let dates: ChartLayerData["dates"];
  for (const node of layer.series.toSorted((a, b) => (a.order?.val ?? 0) - (b.order?.val ?? 0))) {
    const sources = seriesSourcesOf(node);
    const own = readSeriesValues(model, sheet, sources.values, asValues);
    const name = readSeriesValues(model, sheet, sources.name, asLabels);
    const categories = readSeriesValues(model, sheet, sources.categories, { ...asLabels, only: own?.places });
    for (const read of [own, name, categories]) paths.push(...(read?.paths ?? []));
    if (!own?.values.length) continue;
    if (categories) {
      const texts = labelsOf(model, categories, along?.formatCode);
      labels = own.places.map((_, at) => texts[at] ?? "");
      dates = along?.time && categories.isNumeric ? datesOf(own, categories, along.formatCode) : undefined;
      // After thinning out, the remaining points keep their original numbers.
    } else if (own.places.at(-1)! >= MAX_POINTS) labels = own.places.map((place) => `${place + 1}`);
    const xAt = (place: number, at: number) => (categories?.isNumeric ? (categories.values[at] ?? null) : place + 1);
    const ownName =
      node.tx?.v?.v_ || name?.texts.filter(Boolean).join(" ") || t("series", { number: (node.idx?.val ?? 0) + 1 });
    series.push({
      ...readSeriesStyle(model, layer, node, own.places.length),
      idx: node.idx?.val ?? 0,
      name: ownName,
      values: own.values,
      xValues: isScatter ? own.places.map(xAt) : [],
      formatCode: own.formatCode,
      xFormatCode: isScatter && categories?.isNumeric ? categories.formatCode : undefined,
      valueLabels: readValueLabels(model, layer, node, font),
      trends: readTrendlines(node, model.theme, ownName),
      errorBars: readErrorBars(node, model.theme, own.values, ({ numRef, numLit }) => {
        const read = readSeriesValues(model, sheet, numRef ?? (numLit && { numCache: numLit }), asValues);
        paths.push(...(read?.paths ?? []));
        return read?.values ?? [];
      }),
    });
  }
  const { gapWidth = undefined, overlap = undefined } = "gapWidth" in layer.group ? layer.group : {};
  const options: ChartLayerOptions = {
    type,
    grouping: suffix && GROUPINGS[suffix],
    series,
    categoryAxis: along,
    valueAxis: across,
    gap: parsePercentage(gapWidth?.val ?? GAP_WIDTH),
    overlap: parsePercentage(overlap?.val ?? 0),
  };
  return { layer: options, labels, dates };
}

/** Files write percentages with or without a percent sign. */
export function parsePercentage(percentage: number | string): number {
  return Number.parseFloat(`${percentage}`) / 100;
}

function datesOf({ places }: SeriesValues, categories: SeriesValues, code = categories.formatCode) {
  return { values: places.map((_, at) => categories.values[at] ?? null), formatCode: code };
}

/** The axis can have its own number format for the categories. */
function labelsOf(model: SpreadsheetModel, { texts, values, isNumeric }: SeriesValues, code = "General") {
  if (code === "General" || !isNumeric) return texts;
  const date1904 = model.workbook.workbookPr?.date1904 ?? false;
  const format = numberFormatterOf(code, { locale: getLocale(), date1904 });
  return values.map((value) => (value === null ? "" : format(value).value));
}
