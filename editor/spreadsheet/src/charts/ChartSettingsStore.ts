/*
 * Derives the chart to configure from the held drawing, and routes edits of it through the command
 * manager. `#place` finds the sheet and the anchor, `chart` reads the model there, and `change`
 * edits at the same place, so readers and writers agree on which chart is meant. No copy of the
 * chart is kept by hand: once `chart` becomes `undefined`, the reaction set up in `init` closes
 * the settings panel.
 */
import { appStore, lazyComponent, openEventService, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { buildChartRenderOptions, type ChartRenderOptions } from "@zorvy/grid";
import {
  type ChartInfo,
  type ChartRanges,
  getChartInfo,
  getSelectedChartRanges,
  type InstructionContext,
  setChartTitle,
} from "@zorvy/sheet-operations";
import { computed, Initable, reaction, service } from "@zorvy/signals";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

export interface SelectedChart {
  readonly sheet: number;
  readonly anchorIndex: number;
  readonly info: ChartInfo;
  /** The drawn parts of the chart. */
  readonly options: ChartRenderOptions;
  /** `undefined` for a chart that reads no cells. */
  readonly ranges: ChartRanges | undefined;
}

const panel: SidebarData = {
  id: "chart-settings",
  title: t("chart_settings"),
  component: lazyComponent(() => import("./panel/ChartPanel.tsx"), "ChartPanel"),
  onClose: () => openEventService.count("Charts", "Manage", "Close_chart_settings", "Canvas", "User_action"),
};

/** The selected chart, for its settings panel. */
export class ChartSettingsStore extends Initable {
  override init(): void {
    super.init();
    reaction(
      () => this.chart === undefined && sidebarStore.isShowing(panel),
      (isEmpty) => isEmpty && sidebarStore.close(),
    );
  }

  /** `undefined` while the workbook is read-only, and on a sheet with locked drawings. */
  @computed get chart(): SelectedChart | undefined {
    const place = this.#place;
    // `show` and `change` rely on this result, so they do nothing for a read-only workbook or
    // locked drawings.
    if (!place || appStore.isReadonly || drawingsStore.isLockedOn(place.sheet)) return undefined;
    const { sheet, anchorIndex } = place;
    const { model } = commandManager;
    const info = getChartInfo(model, sheet, anchorIndex);
    const reading = info && buildChartRenderOptions(model, sheet, anchorIndex);
    // Both the info and the render options are needed, so a drawing that lacks either counts as no
    // chart.
    if (!reading) return undefined;
    return { ...place, info, options: reading.options, ranges: getSelectedChartRanges(model, sheet, anchorIndex) };
  }

  show(): void {
    if (this.chart) sidebarStore.show(panel);
  }

  /** Changes the chart in one undo step. */
  change(actionName: string, edit: (context: InstructionContext, sheet: number, anchorIndex: number) => unknown): void {
    // Reads the chart before the change starts, so that the whole edit addresses one sheet and
    // anchor. Without a chart, `edit` isn't called.
    const { chart } = this;
    if (chart) commandManager.change({ actionName }, (context) => edit(context, chart.sheet, chart.anchorIndex));
  }

  changeTitle(title: string, place: "Sidebar" | "Canvas"): void {
    this.change("SetChartTitle", (...chart) => setChartTitle(...chart, title));
    openEventService.count("Charts", "Title", "Change_title", place, "User_action");
  }

  /** Stays equal while the chart is dragged. */
  @computed.struct get #place() {
    const { heldDrawing: held } = drawingsStore;
    // The drawing is held by the id of its sheet, while the model is read by index. A sheet that
    // isn't found gives a negative index, and so no place.
    const sheet = sheetsStore.indexOf(held?.sheetId);
    return held && sheet >= 0 ? { sheet, anchorIndex: held.anchorIndex } : undefined;
  }
}

export const chartSettingsStore = service(ChartSettingsStore);
