import type { ChartConfiguration, ChartData, ChartOptions } from "chart.js";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { buildDatasets } from "./buildDatasets.ts";
import { buildLegend } from "./buildLegend.ts";
import { buildScales } from "./buildScales.ts";
import { layOutTitle, MARGIN } from "./layOutTitle.ts";

/** A series, or one of its points: a slice of a pie has no series of its own in the legend. */
export interface ChartElement {
  readonly series?: number;
  readonly point?: number;
}

export interface ChartConfigSettings {
  readonly width: number;
  readonly height: number;
  /** How many pixels of the canvas are one of the chart. */
  readonly pixelRatio: number;
  /** Leaves the room of the title empty, while it is edited in its place. */
  readonly hidesTitle?: boolean;
  /** All else is shown faintly. */
  readonly active?: ChartElement;
  /** Gets what the pointer is over in the legend. */
  readonly onLegendHover?: (element: ChartElement | undefined) => void;
  readonly tooltip?: NonNullable<ChartOptions["plugins"]>["tooltip"];
}

/** The data of the renderer's chart, from which the program's own parts of the drawing know what to draw. */
export interface DrawnData extends ChartData {
  readonly options: ChartRenderOptions;
  readonly hidesTitle?: boolean;
  readonly active?: ChartElement;
}

/** What the renderer draws a chart from. Nothing of it moves, and no click hides a series. */
export function buildChartConfig(options: ChartRenderOptions, settings: ChartConfigSettings): ChartConfiguration {
  const type = options.layers[0]?.type;
  const isRound = type === "pie" || type === "doughnut";
  const top = MARGIN + layOutTitle(options.title, settings.width).height;
  const labels = labelsOf(options);
  const { active, hidesTitle } = settings;
  const config = {
    type: isRound || type === "scatter" ? type : "bar",
    data: { labels, datasets: buildDatasets(options, active), options, hidesTitle, active },
    options: {
      animation: false,
      responsive: false,
      maintainAspectRatio: false,
      devicePixelRatio: settings.pixelRatio,
      indexAxis: type === "bar" ? "y" : "x",
      layout: { padding: { left: MARGIN, right: MARGIN, bottom: MARGIN, top } },
      scales: isRound ? {} : buildScales(options, settings),
      spanGaps: options.spansGaps,
      // The pointer changes no colours over the series themselves.
      hover: { mode: null },
      plugins: {
        legend: buildLegend(options, labels, settings),
        tooltip: { enabled: false, ...settings.tooltip },
      },
    },
  };
  return config as unknown as ChartConfiguration;
}

/** A label for each category. Without any, they are numbered. */
function labelsOf({ labels, layers }: ChartRenderOptions): string[] {
  const count = Math.max(0, ...layers.flatMap(({ series }) => series.map(({ values }) => values.length)));
  return Array.from({ length: count }, (_, at) => labels[at] ?? (labels.length ? "" : `${at + 1}`));
}
