/*
 * Turns the render options of a chart into legend settings for Chart.js. Names are trimmed and
 * colors dimmed once, while the settings are built, and the label callback only filters the
 * finished entries. A change of the active element therefore shows only after the legend is built
 * again. Hovering an entry reports its series and point to the caller, and leaving it reports
 * undefined.
 */
import type { LegendItem } from "chart.js";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { TRANSPARENT } from "../reading/elementStyles.ts";
import type { ChartLayerOptions } from "../reading/readLayer.ts";
import type { ChartConfigSettings, ChartElement } from "./buildChartConfig.ts";
import { dimColor, isDimmed } from "./buildDatasets.ts";
import { toChartFont, toFontString } from "./fontStrings.ts";
import { trimText } from "./wrapChartText.ts";

/** Maximum share of the chart's width for a legend next to the plot. */
const MAX_SIDE_SHARE = 0.4;
const BOX = 10;
/** The length of a legend line, if all symbols are lines. */
const LINE_WIDTH = 3;
const LONG_LINE = 24;
const MARGINS = 30;

/** Builds the legend: the series, or the slices of a pie, and then the trend lines. */
export function buildLegend(options: ChartRenderOptions, labels: readonly string[], settings: ChartConfigSettings) {
  const { legend, layers } = options;
  const [main] = layers;
  if (!legend || !main) return { display: false };
  const { active, onLegendHover } = settings;
  const isAside = legend.position === "left" || legend.position === "right";
  // In a chart 900 pixels wide, a legend at the side gets 360, which leaves 360 - 10 - 30 = 320
  // for the text beside a box.
  const width = settings.width * (isAside ? MAX_SIDE_SHARE : 1);
  // A scatter layer counts as lines as soon as one of its series has a visible stroke.
  const isLine = ({ type, series }: ChartLayerOptions) =>
    type === "line" || (type === "scatter" && series.some(({ strokeColor }) => strokeColor !== TRANSPARENT));
  // A single layer without lines makes all symbols as narrow as a box, since the width applies to
  // the whole legend.
  const signWidth = layers.every(isLine) ? LONG_LINE : BOX;
  const style = toChartFont(legend.font);
  const itemOf = (name: string, color: string, { series, point }: ChartElement, isForLine = false): LegendItem => {
    const dimmed = isDimmed(active, series, point);
    const shown = dimColor(color, dimmed);
    return {
      text: trimText(name, toFontString(legend.font), width - signWidth - MARGINS),
      fontColor: dimColor(style.color, dimmed),
      pointStyle: isForLine ? "line" : "rect",
      fillStyle: shown,
      strokeStyle: isForLine ? shown : TRANSPARENT,
      lineWidth: isForLine ? LINE_WIDTH : 0,
      datasetIndex: series,
      index: point,
    };
  };
  const [first] = main.series;
  const isRound = main.type === "pie" || main.type === "doughnut";
  // Entries stand for points in round charts, and where a single series colors its points
  // individually. Otherwise there is one for each series.
  const items =
    isRound || (layers.length === 1 && main.series.length === 1 && first!.colorsPoints)
      ? labels.map((label, point) => {
          const { pointColors, color } = first!;
          // These entries have no series, so hovering one reports only its point.
          return itemOf(label, pointColors?.[point] ?? color, { point });
        })
      : layers.flatMap((layer) =>
          layer.series.map(({ name, idx, color, strokeColor }) =>
            itemOf(name, isLine(layer) ? strokeColor : color, { series: idx }, isLine(layer)),
          ),
        );
  // A trend line carries the idx of its series, so it is dimmed by the same check and reports that
  // series on hover.
  const trendlines = layers.flatMap(({ series }) =>
    series.flatMap((own) => own.trends.map(({ name, color }) => itemOf(name, color, { series: own.idx }, true))),
  );
  return {
    display: true,
    position: legend.position,
    maxWidth: isAside ? width : undefined,
    // By default, a click would hide a series, and also select the cell below.
    onClick: ({ native }: { native: Event | null }) => native?.stopPropagation(),
    onHover: (_: unknown, { datasetIndex, index }: LegendItem) =>
      onLegendHover?.({ series: datasetIndex, point: index }),
    onLeave: () => onLegendHover?.(undefined),
    labels: {
      ...style,
      usePointStyle: true,
      boxHeight: BOX,
      // Without `pointStyleWidth`, a symbol is as wide as it is high.
      ...(signWidth !== BOX && { pointStyleWidth: signWidth }),
      padding: 8,
      // The unlisted positions refer to the joined list, so filtering has to follow the joining.
      // With two series, the first trend line is at 2.
      generateLabels: () => [...items, ...trendlines].filter((_, at) => !legend.unlisted.includes(at)),
    },
  };
}
