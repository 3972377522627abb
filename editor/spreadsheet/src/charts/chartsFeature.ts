/*
 * Registers charts with the editor: the insertion menu, the settings entry, the keys for a
 * selected title and the overlay that edits it. The actions hold no state and pass the work on to
 * `insertChart` and the two chart stores, whose current state also decides what is enabled or
 * shown.
 */
import { type Action, actionChoice, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { type ChartType, setChartTitle } from "@zorvy/sheet-operations";
import { chartSettingsStore } from "./ChartSettingsStore.ts";
import { chartTitleStore } from "./ChartTitleStore.ts";
import { chartTypes } from "./chartTypes.ts";
import { insertChart } from "./insertChart.ts";
import { t } from "./messages.ts";

/**
 * Has no label or icon, because each menu entry brings its own along with the chart type.
 */
const insert: Action<ChartType> = { name: "InsertChart", edits: true, run: (type) => insertChart(type) };

/**
 * A separator goes before each group except the first, whose index is 0. Six groups therefore get
 * five separators.
 */
const insertion: Submenu = {
  name: "insertChart",
  label: t("insert_chart"),
  icon: "chart",
  edits: true,
  entries: chartTypes.flatMap((group, index) => [
    ...(index ? ["-" as const] : []),
    ...group.map(({ type, label, icon }) => actionChoice(insert, type, { label, icon })),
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

const onTitle = (name: string, keys: readonly string[], run: () => void): Action => ({
  name,
  keys,
  edits: true,
  // Limits Enter, Delete and the other keys to a selected title. During editing they belong to the
  // text field.
  isEnabled: () => chartTitleStore.state === "selected",
  run,
});

const titleActions = [
  onTitle("EditChartTitle", ["Enter", "F2"], () => chartTitleStore.edit()),
  onTitle("DeleteChartTitle", ["Delete", "Backspace"], () =>
    chartSettingsStore.change("SetChartTitle", (...place) => setChartTitle(...place, "")),
  ),
  { ...onTitle("LeaveChartTitle", ["Escape"], () => chartTitleStore.leave()), edits: false },
];

/** Charts of cells, and their settings. */
export const chartsFeature: Feature = {
  actions: [insert, showSettings, ...titleActions],
  contextMenu: [{ order: 10, isShown: showSettings.isEnabled!, entries: [showSettings] }],
  services: [chartSettingsStore, chartTitleStore],
  slots: {
    overPages: [
      {
        order: 40,
        isShown: () => chartTitleStore.state !== "idle",
        component: lazyComponent(() => import("./ChartTitle.tsx"), "ChartTitle"),
      },
    ],
  },
  menus: { insert: [{ order: 30, entries: [insertion] }] },
  toolbar: [{ order: 80, entries: [insertion] }],
};
