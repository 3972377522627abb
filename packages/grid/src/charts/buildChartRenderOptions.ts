import { numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import type { RangePath } from "@zorvy/ranges";
import { type ChartInfo, type ChartLayer, getChartInfo, sourcesOf } from "@zorvy/sheet-operations";
import { sum } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { defaultFont, fontOfBody, type RunFont } from "./chartText.ts";
import { type ChartElementStyle, getChartElementStyle } from "./elementStyles.ts";
import { type ChartAxis, readAxis } from "./readAxis.ts";
import { readSeriesValues, type SeriesValue, type SeriesValues } from "./readSeriesValues.ts";
import { type ChartText, readTitle } from "./readTitle.ts";
import { readSeriesLook, type SeriesLook } from "./seriesLook.ts";

/** A series as it is drawn. */
export interface ChartSeries extends SeriesLook {
  /** Its place among all series of the chart, in their order. */
  readonly index: number;
  readonly name: string;
  readonly values: readonly SeriesValue[];
  /** Where the points of a scatter chart stand. */
  readonly xValues: readonly SeriesValue[];
  readonly formatCode: string;
}

export type LayerType = "col" | "bar" | "line" | "area" | "pie" | "doughnut" | "scatter";

/** Series that are drawn in one way, on the same axes. */
export interface ChartLayerOptions {
  readonly type: LayerType;
  readonly grouping?: "stacked" | "percentStacked";
  readonly series: readonly ChartSeries[];
  readonly categoryAxis?: ChartAxis;
  readonly valueAxis?: ChartAxis;
  /** The room between the columns of two categories, in columns, and how far those of one lie over each other. */
  readonly gap: number;
  readonly overlap: number;
}

export interface ChartLegend {
  readonly position: "top" | "bottom" | "left" | "right";
  readonly font: RunFont;
  /** The series, or slices, that it doesn't name. */
  readonly unlisted: readonly number[];
}

/** All that is drawn of a chart, as plain data: two equal ones look the same. */
export interface ChartRenderOptions {
  /** The first has the say in how the categories run. */
  readonly layers: readonly ChartLayerOptions[];
  readonly labels: readonly string[];
  readonly title?: ChartText;
  readonly legend?: ChartLegend;
  readonly chartArea: ChartElementStyle;
  readonly plotArea: ChartElementStyle;
  readonly spansGaps: boolean;
  /** Of pies and doughnuts: where the first slice begins, in degrees, and the hole as a share. */
  readonly firstAngle: number;
  readonly hole: number;
  readonly date1904: boolean;
}

export interface ChartReading {
  readonly options: ChartRenderOptions;
  /** The cells that the chart reads. */
  readonly paths: readonly RangePath[];
}

const TITLE_SIZE = 14;
const TEXT_SIZE = 10;
const LEGEND_SIDES = { t: "top", b: "bottom", l: "left", r: "right", tr: "right" } as const;

/** Reads the chart of an anchor. Nothing for one that isn't drawn. One whose cells are gone is drawn without series. */
export function buildChartRenderOptions(
  model: SpreadsheetModel,
  sheet: number,
  anchorIndex: number,
): ChartReading | undefined {
  const info = getChartInfo(model, sheet, anchorIndex);
  if (!info) return undefined;
  const { chart, chartSpace, plotArea } = info;
  const font = fontOfBody(model, chartSpace.txPr, defaultFont(model, TEXT_SIZE));
  const axes = new Map<number, ChartAxis>();
  const axesOf = ({ group }: ChartLayer) => {
    const [along, across] = "axId" in group ? group.axId.map(({ val = -1 }) => val) : [];
    for (const id of [along, across]) {
      const axis = id === undefined || axes.has(id) ? undefined : readAxis(model, plotArea, id, sheet, font);
      if (axis) axes.set(axis.id, axis);
    }
    return { along: axes.get(along ?? -1), across: axes.get(across ?? -1) };
  };
  const layers: ChartLayerOptions[] = [];
  const paths: RangePath[] = [];
  let labels: readonly string[] = [];
  for (const layer of info.layers) {
    const { along, across } = axesOf(layer);
    const read = readLayer(
      model,
      sheet,
      info,
      layer,
      along?.formatCode,
      sum(layers.map(({ series }) => series.length)),
    );
    paths.push(...read.paths);
    if (read.labels.length > labels.length) labels = read.labels;
    if (read.layer.series.length) layers.push({ ...read.layer, categoryAxis: along, valueAxis: across });
  }
  const [{ group }] = info.layers as [ChartLayer];
  const { legend } = chart;
  const options: ChartRenderOptions = {
    layers,
    labels,
    title: chart.autoTitleDeleted?.val
      ? undefined
      : readTitle(model, chart.title, sheet, { ...font, size: TITLE_SIZE }),
    legend: legend && {
      position: LEGEND_SIDES[legend.legendPos?.val as keyof typeof LEGEND_SIDES] ?? "right",
      font: fontOfBody(model, legend.txPr, font),
      unlisted: legend.legendEntry.flatMap((entry) => (entry.delete?.val ? [entry.idx?.val ?? 0] : [])),
    },
    chartArea: getChartElementStyle(chartSpace.spPr, model.theme),
    plotArea: getChartElementStyle(plotArea.spPr, model.theme),
    spansGaps: chart.dispBlanksAs?.val === "span",
    firstAngle: "firstSliceAng" in group ? (group.firstSliceAng ?? 0) : 0,
    hole: "holeSize" in group ? Number.parseFloat(`${group.holeSize ?? 50}`) / 100 : 0,
    date1904: model.workbook.workbookPr?.date1904 ?? false,
  };
  return { options, paths };
}

function readLayer(
  model: SpreadsheetModel,
  sheet: number,
  { chart }: ChartInfo,
  layer: ChartLayer,
  categoryCode: string | undefined,
  start: number,
) {
  const [type, suffix] = layer.kind.replace("-markers", "").split("-") as [LayerType, string?];
  const isScatter = type === "scatter";
  const includeHidden = chart.plotVisOnly?.val === false;
  const blank = !isScatter && (chart.dispBlanksAs?.val ?? "zero") === "zero" ? 0 : null;
  const asLabels = { includeHidden: true, blank: null, showAsText: true };
  const paths: RangePath[] = [];
  const series: ChartSeries[] = [];
  let labels: readonly string[] = [];
  for (const node of layer.series.toSorted((a, b) => (a.order?.val ?? 0) - (b.order?.val ?? 0))) {
    const sources = sourcesOf(node);
    const own = readSeriesValues(model, sheet, sources.values, { includeHidden, blank });
    const name = readSeriesValues(model, sheet, sources.name, asLabels);
    const categories = readSeriesValues(model, sheet, sources.categories, asLabels);
    for (const read of [own, name, categories]) paths.push(...(read?.paths ?? []));
    if (!own?.values.length) continue;
    if (categories) {
      const texts = labelsOf(model, categories, categoryCode);
      labels = own.places.map((place) => texts[place] ?? "");
    }
    series.push({
      ...readSeriesLook(model, layer, node, own.places.length),
      index: start + series.length,
      name: node.tx?.v?.v_ ?? name?.texts.filter(Boolean).join(" ") ?? "",
      values: own.values,
      xValues: !isScatter
        ? []
        : own.places.map((place) => (categories?.isNumeric ? (categories.values[place] ?? null) : place + 1)),
      formatCode: own.formatCode,
    });
  }
  const { gapWidth = undefined, overlap = undefined } = "gapWidth" in layer.group ? layer.group : {};
  const grouping = ({ stk: "stacked", pst: "percentStacked" } as const)[suffix ?? ""];
  const gap = Number.parseFloat(`${gapWidth?.val ?? 150}`) / 100;
  return {
    layer: { type, grouping, series, gap, overlap: Number.parseFloat(`${overlap?.val ?? 0}`) / 100 },
    labels,
    paths,
  };
}

/** An axis may have a number format of its own for its categories. */
function labelsOf(model: SpreadsheetModel, { texts, values, isNumeric }: SeriesValues, code: string | undefined) {
  if (!code || code === "General" || !isNumeric) return texts;
  const date1904 = model.workbook.workbookPr?.date1904 ?? false;
  const format = numberFormatterOf(code, { locale: getLocale(), date1904 });
  return values.map((value) => (value === null ? "" : format(value).value));
}
