import type { ChartConfiguration, ChartData, ChartOptions } from "chart.js";
import type { ChartRenderOptions } from "../reading/buildChartRenderOptions.ts";
import { buildDatasets } from "./buildDatasets.ts";
import { buildLegend } from "./buildLegend.ts";
import { buildScales } from "./buildScales.ts";
import { layOutTitle, TITLE_MARGIN } from "./layOutTitle.ts";

/** A series, or one of its points. `series` is `undefined` for a slice of a pie in the legend. */
export interface ChartElement {
  readonly series?: number;
  readonly point?: number;
}

export interface ChartConfigSettings {
  readonly width: number;
  readonly height: number;
  /** Canvas pixels per pixel of the chart. */
  readonly pixelRatio: number;
  /** Leaves the space of the title empty while the user edits it there. */
  readonly hidesTitle?: boolean;
  /** The highlighted element. All others are dimmed. */
  readonly active?: ChartElement;
  /** Called with the legend entry under the pointer. */
  readonly onLegendHover?: (element: ChartElement | undefined) => void;
  readonly tooltip?: NonNullable<ChartOptions["plugins"]>["tooltip"];
}

/** The data of the library's chart, with what our own plugins need to draw. */
export interface ChartPluginData extends ChartData {
  readonly options: ChartRenderOptions;
  readonly hidesTitle?: boolean;
  readonly active?: ChartElement;
}

/** Builds the configuration for the chart library, without animations and without hiding series by click. */
export function buildChartConfig(options: ChartRenderOptions, settings: ChartConfigSettings): ChartConfiguration {
  const type = options.layers[0]?.type;
  const isRound = type === "pie" || type === "doughnut";
  const top = TITLE_MARGIN + layOutTitle(options.title, settings.width).height;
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
      layout: { padding: { left: TITLE_MARGIN, right: TITLE_MARGIN, bottom: TITLE_MARGIN, top } },
      scales: isRound ? {} : buildScales(options, settings),
      spanGaps: options.spansGaps,
      // Disables highlighting under the pointer.
      hover: { mode: null },
      plugins: {
        legend: buildLegend(options, labels, settings),
        tooltip: { enabled: false, ...settings.tooltip },
      },
    },
  };
  return config as unknown as ChartConfiguration;
}

/** Returns a label for each category: its number if the chart has no labels. */
function labelsOf({ labels, layers }: ChartRenderOptions): string[] {
  const count = Math.max(0, ...layers.flatMap(({ series }) => series.map(({ values }) => values.length)));
  return Array.from({ length: count }, (_, at) => labels[at] ?? (labels.length ? "" : `${at + 1}`));
}
