import { numberFormatterOf } from "@zorvy/formulas";
import { createMessages, getLocale } from "@zorvy/i18n";
import type { RangePath } from "@zorvy/ranges";
import { type ChartInfo, type ChartLayer, getChartInfo } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { defaultAxisFont, defaultFont, getBodyFont, type RunFont } from "./chartText.ts";
import { type ChartElementStyle, getChartElementStyle } from "./elementStyles.ts";
import { type ChartLayerData, type ChartLayerOptions, parsePercentage, readLayer } from "./readLayer.ts";
import { type ChartText, readTitle } from "./readTitle.ts";
import { createTimeSlots, spreadSeriesOverTime } from "./timeSlots.ts";

/** Everything that is needed to draw a chart, as plain data. Equal options give equal pictures. */
export interface ChartRenderOptions {
  /** The first layer decides about the direction of the categories. */
  readonly layers: readonly ChartLayerOptions[];
  readonly labels: readonly string[];
  readonly title?: ChartText;
  readonly legend?: ChartLegend;
  readonly chartArea: ChartElementStyle;
  readonly plotArea: ChartElementStyle;
  readonly spansGaps: boolean;
  /** For pies and doughnuts: the angle of the first slice in degrees, and the relative size of the hole. */
  readonly firstAngle: number;
  readonly hole: number;
  readonly date1904: boolean;
}

export interface ChartLegend {
  readonly position: "top" | "bottom" | "left" | "right";
  readonly font: RunFont;
  /** The series or slices that the legend leaves out. */
  readonly unlisted: readonly number[];
}

export interface ChartRenderData {
  readonly options: ChartRenderOptions;
  /** The ranges that the chart reads. */
  readonly paths: readonly RangePath[];
}

const { t } = createMessages({
  title: { ru: "Название диаграммы", en: "Chart Title", tr: "Grafik Başlığı", kk: "Диаграмма атауы" },
});

const TITLE_SIZE = 18;
const TEXT_SIZE = 10;
const LEGEND_SIDES = { t: "top", b: "bottom", l: "left", r: "right", tr: "right" } as const;

/** Reads a chart. Returns `undefined` if its type can't be drawn. If its cells are deleted, it has no series. */
export function buildChartRenderOptions(
  model: SpreadsheetModel,
  sheet: number,
  anchorIndex: number,
): ChartRenderData | undefined {
  const info = getChartInfo(model, sheet, anchorIndex);
  if (!info) return undefined;
  const { chart, chartSpace, plotArea, layers } = info;
  const font = getBodyFont(model, chartSpace.txPr, defaultFont(model, TEXT_SIZE));
  const paths: RangePath[] = [];
  const source = {
    model,
    sheet,
    info,
    font: getBodyFont(model, chartSpace.txPr, defaultAxisFont(model, TEXT_SIZE)),
    paths,
  };
  const readings = layers.filter(canCombineWith(layers[0]!)).map((layer) => readLayer(source, layer));
  const [{ group }] = layers as [ChartLayer];
  const { legend } = chart;
  const options: ChartRenderOptions = {
    layers: readings.map(({ layer }) => layer).filter(({ series }) => series.length),
    labels: readings.map((read) => read.labels).reduce((a, b) => (b.length > a.length ? b : a)),
    title: chart.autoTitleDeleted?.val
      ? undefined
      : readTitle(source, chart.title, { ...font, size: TITLE_SIZE, isBold: true }, automaticTitle(info, readings)),
    legend: legend && {
      position: LEGEND_SIDES[legend.legendPos?.val as keyof typeof LEGEND_SIDES] ?? "right",
      font: getBodyFont(model, legend.txPr, font),
      unlisted: legend.legendEntry.flatMap((entry) => (entry.delete?.val ? [entry.idx?.val ?? 0] : [])),
    },
    chartArea: getChartElementStyle(chartSpace.spPr, model.theme),
    plotArea: getChartElementStyle(plotArea.spPr, model.theme),
    spansGaps: chart.dispBlanksAs?.val === "span",
    firstAngle: "firstSliceAng" in group ? (group.firstSliceAng ?? 0) : 0,
    hole: "holeSize" in group ? parsePercentage(group.holeSize) : 0,
    date1904: model.workbook.workbookPr?.date1904 ?? false,
  };
  const { dates } = readings.find((read) => read.dates) ?? {};
  return { options: dates ? spreadOverTime(options, dates) : options, paths };
}

/** The default title: the name of a single series, even without a title element, or else a placeholder. */
function automaticTitle({ chart, kind, layers }: ChartInfo, [first]: readonly ChartLayerData[]): string | undefined {
  const [series, other] = layers.flatMap((layer) => layer.series);
  const isSingle = !other || kind === "pie";
  return isSingle && series?.tx ? first?.layer.series[0]?.name : chart.title && t("title");
}

/** Moves the points of a chart to their dates on a date axis. */
function spreadOverTime(
  options: ChartRenderOptions,
  { values, formatCode }: NonNullable<ChartLayerData["dates"]>,
): ChartRenderOptions {
  const { layers, labels, date1904 } = options;
  const slots = createTimeSlots(values, date1904, layers[0]?.categoryAxis?.time?.unit);
  if (!slots) return options;
  const format = numberFormatterOf(formatCode, { locale: getLocale(), date1904 });
  const spaced = slots.dates.map((date) => format(date).value);
  for (const [at, slot] of slots.slotOf.entries()) if (slot !== undefined) spaced[slot] = labels[at] ?? "";
  return {
    ...options,
    labels: spaced,
    layers: layers.map((layer) => ({
      ...layer,
      series: layer.series.map((own) => ({
        ...spreadSeriesOverTime(own, slots),
        ...(options.spansGaps && { breaks: undefined }),
      })),
    })),
    // On a date axis, lines continue over dates without a point.
    spansGaps: true,
  };
}

/** Pies, doughnuts, bubble and radar charts can't be combined with other layers. */
function canCombineWith(first: ChartLayer) {
  const isRound = ({ kind }: ChartLayer) => kind === "pie" || kind === "doughnut";
  return (layer: ChartLayer) =>
    layer === first || !(isRound(first) || isRound(layer) || layer.kind === "bubble" || layer.kind === "radar");
}
