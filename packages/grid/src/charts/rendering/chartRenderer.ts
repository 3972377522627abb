import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  DoughnutController,
  Filler,
  Legend,
  LinearScale,
  LineController,
  LineElement,
  LogarithmicScale,
  PieController,
  PointElement,
  ScatterController,
  Tooltip,
} from "chart.js";
import { barsPlugin } from "./barsPlugin.ts";
import { framePlugin } from "./framePlugin.ts";
import { trendlinesPlugin } from "./trendlinesPlugin.ts";
import { valueLabelsPlugin } from "./valueLabelsPlugin.ts";

Chart.register(
  ...[BarController, LineController, PieController, DoughnutController, ScatterController],
  ...[ArcElement, BarElement, LineElement, PointElement],
  ...[CategoryScale, LinearScale, LogarithmicScale],
  ...[Filler, Legend, Tooltip, barsPlugin, framePlugin, trendlinesPlugin, valueLabelsPlugin],
);

/**
 * Draws a chart on a canvas. Only this module loads the chart library, so import it dynamically with the first chart.
 */
export function createChartRenderer(canvas: HTMLCanvasElement | OffscreenCanvas, config: ChartConfiguration): Chart {
  return new Chart(canvas as HTMLCanvasElement, config);
}
