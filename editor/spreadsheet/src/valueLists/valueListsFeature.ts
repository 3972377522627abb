import type { Action, Feature } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { valueListStore } from "./ValueListStore.ts";

const open: Action = {
  name: "OpenValueList",
  label: t("open"),
  keys: ["Alt+ArrowDown"],
  edits: true,
  isEnabled: () => valueListStore.source !== undefined,
  run: () => valueListStore.open(),
};

/** Cells whose value is chosen from a list. */
export const valueListsFeature: Feature = {
  actions: [open],
  contextMenu: [{ order: 10, isShown: open.isEnabled!, entries: [open] }],
};
