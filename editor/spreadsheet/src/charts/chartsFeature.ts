import { type Action, choice, type Feature, type Submenu } from "@zorvy/editor-shared";
import type { ChartType } from "@zorvy/sheet-operations";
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

/** Inserting charts of cells. */
export const chartsFeature: Feature = {
  actions: [insert],
  menus: { insert: [{ order: 30, entries: [insertion] }] },
  toolbar: [{ order: 80, entries: [insertion] }],
};
