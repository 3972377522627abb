import "./chartTooltip.css";
import { numberFormatterOf } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import type { Chart, TooltipItem, TooltipModel, TooltipOptions } from "chart.js";
import type { Dataset } from "./buildDatasets.ts";

/** Distance between a point and the tooltip above it. */
const GAP = 8;

/** Shows the value under the pointer. The tooltip is placed in `container`, which also contains the canvas. */
export class ChartTooltip {
  readonly #element = document.createElement("div");

  constructor(
    readonly container: HTMLElement,
    readonly canvas: HTMLCanvasElement,
  ) {
    this.#element.className = "zrv-chart-tooltip";
  }

  /** Returns options that make the chart library report what the pointer is over. */
  optionsFor(date1904: boolean): Partial<TooltipOptions> {
    return { external: ({ chart, tooltip }) => this.#show(chart, tooltip, date1904) };
  }

  hide(): void {
    this.#element.remove();
  }

  #show(chart: Chart, { opacity, caretX, caretY, dataPoints }: TooltipModel<any>, date1904: boolean): void {
    if (!opacity || !dataPoints?.length) {
      this.hide();
      return;
    }
    const element = this.#element;
    // Names and labels come from files, so they are inserted as text, not as HTML.
    element.replaceChildren(
      part("zrv-title", dataPoints[0]!.label),
      ...dataPoints.map((item) => lineOf(item, date1904)),
    );
    this.container.append(element);
    const [outer, inner] = [this.container.getBoundingClientRect(), this.canvas.getBoundingClientRect()];
    const zoom = inner.width / chart.width;
    const left = inner.left - outer.left + caretX * zoom - element.offsetWidth / 2;
    const top = inner.top - outer.top + (caretY - GAP) * zoom - element.offsetHeight;
    element.style.left = `${left}px`;
    element.style.top = `${top}px`;
  }
}

function lineOf({ dataset, dataIndex }: TooltipItem<any>, date1904: boolean): HTMLElement {
  const { series, showLine, fill } = dataset as unknown as Dataset & { showLine?: boolean; fill?: unknown };
  const value = series.values[dataIndex] ?? null;
  const format = numberFormatterOf(series.formatCode, { locale: getLocale(), date1904 });
  const color = part(showLine && !fill ? "zrv-color zrv-line-color" : "zrv-color", "");
  color.style.background = series.pointColors?.[dataIndex] ?? series.color;
  const line = part("zrv-line", "");
  line.append(color, part("zrv-name", series.name), part("zrv-value", value === null ? "" : format(value).value));
  return line;
}

function part(className: string, text: string): HTMLElement {
  const element = document.createElement("div");
  element.className = className;
  element.textContent = text;
  return element;
}
