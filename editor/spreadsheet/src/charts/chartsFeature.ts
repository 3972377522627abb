import { type Action, choice, type Feature, type Submenu } from "@zorvy/editor-shared";
import type { ChartType } from "@zorvy/sheet-operations";
import { chartSettingsStore } from "./ChartSettingsStore.ts";
import { chartTypes } from "./chartTypes.ts";
import { insertChart } from "./insertChart.ts";
import { t } from "./messages.ts";

const insert: Action<ChartType> = { name: "InsertChart", edits: true, run: (type) => insertChart(type) };

const insertion: Submenu = {
  name: "insertChart",
  label: t("insert_chart"),
  icon: "chart",
  edits: true,
  entries: chartTypes.flatMap((group, index) => [
    ...(index ? ["-" as const] : []),
    ...group.map(({ type, label, icon }) => choice(insert, type, { label, icon })),
  ]),
};

const showSettings: Action = {
  name: "ChartSettings",
  label: t("chart_settings"),
  icon: "settings",
  edits: true,
  isEnabled: () => chartSettingsStore.chart !== undefined,
  run: () => chartSettingsStore.show(),
};

/** Inserting charts of cells, and changing them. */
export const chartsFeature: Feature = {
  actions: [insert, showSettings],
  contextMenu: [{ order: 10, isShown: showSettings.isEnabled!, entries: [showSettings] }],
  services: [chartSettingsStore],
  menus: { insert: [{ order: 30, entries: [insertion] }] },
  toolbar: [{ order: 80, entries: [insertion] }],
};
