import { placeholderPicture } from "@zorvy/graphics";
import { createMessages } from "@zorvy/i18n";
import { isEqual, sleep } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Chart, ChartConfiguration } from "chart.js";
import { areCellsUnchanged } from "../charts/reading/areCellsUnchanged.ts";
import { buildChartRenderOptions, type ChartRenderData } from "../charts/reading/buildChartRenderOptions.ts";
import { buildChartConfig, type ChartElement } from "../charts/rendering/buildChartConfig.ts";
import { ChartTooltip } from "../charts/rendering/ChartTooltip.ts";
import { loadChartFonts } from "../charts/rendering/loadChartFonts.ts";
import { limitPixelRatio } from "../scene/limitPixelRatio.ts";

const { t } = createMessages({
  chart: {
    ru: "Диаграммы этого вида пока не показываются. В файле она сохранится.",
    en: "Charts of this kind can’t be shown yet. It stays in the file.",
    tr: "Bu türdeki grafikler henüz gösterilemiyor. Dosyada korunur.",
    kk: "Мұндай диаграммалар әзірге көрсетілмейді. Ол файлда сақталады.",
  },
});

/** Shows or removes the note on the grey box of an unsupported chart. */
function notePlaceholder(canvas: HTMLCanvasElement, kind: Parameters<typeof t>[0] | undefined): void {
  const { dataset } = canvas.parentElement!;
  if (kind) dataset.note = t(kind);
  else delete dataset.note;
}

/** The drawing that is shown, and its size. */
export interface ChartViewOptions {
  readonly sheet: number;
  readonly anchorIndex: number;
  /** In pixels at zoom 1. */
  readonly width: number;
  readonly height: number;
  readonly zoom: number;
  /** Pixels of the screen per CSS pixel. */
  readonly pixelRatio: number;
  /** The legend of a selected chart highlights the series under the pointer. */
  readonly isSelected?: boolean;
  /** Whether the title is hidden, because the user edits it in the chart. */
  readonly hidesTitle?: boolean;
}

export interface ChartViewSettings {
  /** Contains the canvas and the tooltips. */
  readonly container: HTMLElement;
  /** Called with the legend entry under the pointer, if the chart is selected. */
  readonly onHover?: (element: ChartElement | undefined) => void;
}

const ZOOM_PAUSE_MS = 100;

/**
 * Draws a chart on a canvas. Call `show` after each change of the workbook: the chart is only drawn again if it looks
 * different.
 */
export class ChartView {
  readonly #tooltip: ChartTooltip;
  #chart: Chart | undefined;
  #model: SpreadsheetModel | undefined;
  #place: ChartViewOptions | undefined;
  #reading: ChartRenderData | undefined;
  #active: ChartElement | undefined;
  #drawnSize = "";
  #isDestroyed = false;

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly settings: ChartViewSettings,
  ) {
    this.#tooltip = new ChartTooltip(settings.container, canvas);
  }

  /** Resolves when the chart is drawn. */
  async show(model: SpreadsheetModel, place: ChartViewOptions): Promise<void> {
    const [before, reading] = [this.#place, this.#reading];
    if (this.#isStale(model, place)) {
      const read = buildChartRenderOptions(model, place.sheet, place.anchorIndex);
      this.#reading = read && isEqual(read.options, reading?.options) ? { ...read, options: reading!.options } : read;
    }
    [this.#model, this.#place] = [model, place];
    const isSame = this.#reading?.options === reading?.options;
    if (isSame && before && isEqual(before, place)) return;
    if (isSame && before && isEqual({ ...before, zoom: place.zoom }, place)) {
      // While the user zooms, the picture is only stretched, and drawn again at the end.
      this.#stretch();
      await sleep(ZOOM_PAUSE_MS);
      if (!isEqual(this.#place, place)) return;
    }
    await this.#draw();
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#tooltip.hide();
    this.#chart?.destroy();
  }

  #isStale(model: SpreadsheetModel, place: ChartViewOptions): boolean {
    const [before, was] = [this.#model, this.#place];
    if (!before || was?.sheet !== place.sheet || was.anchorIndex !== place.anchorIndex) return true;
    const drawingOf = ({ worksheet }: SpreadsheetModel) => worksheet[place.sheet]?.drawing;
    return (
      model.theme !== before.theme ||
      model.styleSheet !== before.styleSheet ||
      drawingOf(model) !== drawingOf(before) ||
      !areCellsUnchanged(before, model, this.#reading?.paths ?? [])
    );
  }

  async #draw(): Promise<void> {
    const options = this.#reading?.options;
    notePlaceholder(this.canvas, options ? undefined : "chart");
    if (!options) {
      this.#drawPlaceholder();
      return;
    }
    const [{ createChartRenderer: createRenderer }] = await Promise.all([
      import("../charts/rendering/chartRenderer.ts"),
      loadChartFonts(options),
    ]);
    // If the chart has changed since then, a later call draws it.
    if (this.#isDestroyed || options !== this.#reading?.options) return;
    const { width, height, zoom, pixelRatio, isSelected, hidesTitle } = this.#place!;
    const ratio = limitPixelRatio(zoom * pixelRatio, this.#place!);
    if (!isSelected) this.#active = undefined;
    const config = buildChartConfig(options, {
      width,
      height,
      pixelRatio: ratio,
      hidesTitle,
      active: this.#active,
      onLegendHover: isSelected ? (element) => this.#hover(element) : undefined,
      tooltip: this.#tooltip.optionsFor(options.date1904),
    });
    const chart = this.#chart;
    const size = [(config as ChartConfiguration).type, width, height, ratio].join();
    if (chart && size === this.#drawnSize) {
      // Reuses the chart, because a new one wouldn't know that the pointer is over the legend.
      Object.assign(chart, { data: config.data, options: config.options });
      chart.update();
    } else {
      chart?.destroy();
      Object.assign(this.canvas, { width, height });
      this.#chart = createRenderer(this.canvas, config);
      this.#drawnSize = size;
    }
    const { canvas } = this;
    if (ratio < zoom * pixelRatio) {
      this.#stretch();
      return;
    }
    // The canvas covers whole pixels of the screen. Otherwise it would be blurred.
    Object.assign(canvas.style, { width: `${canvas.width / pixelRatio}px`, height: `${canvas.height / pixelRatio}px` });
  }

  #hover(element: ChartElement | undefined): void {
    if (isEqual(element, this.#active)) return;
    this.#active = element;
    this.settings.onHover?.(element);
    void this.#draw();
  }

  /** Draws a grey box for a chart that can't be shown. */
  #drawPlaceholder(): void {
    this.#chart?.destroy();
    this.#chart = undefined;
    const { canvas } = this;
    Object.assign(canvas, { width: 1, height: 1 });
    const picture = placeholderPicture();
    if (picture) canvas.getContext("2d")!.drawImage(picture, 0, 0);
    this.#stretch();
  }

  #stretch(): void {
    const { width, height, zoom } = this.#place!;
    Object.assign(this.canvas.style, { width: `${width * zoom}px`, height: `${height * zoom}px` });
  }
}
