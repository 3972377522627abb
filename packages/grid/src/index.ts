/** What shows a sheet: its charts. */

export type { ChartElement } from "./charts/buildChartConfig.ts";
export { type ChartPlace, ChartView } from "./charts/ChartView.ts";
export { drawChartPicture } from "./charts/drawChartPicture.ts";
