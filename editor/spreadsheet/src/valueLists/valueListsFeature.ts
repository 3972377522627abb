/*
 * Registers the drop-down lists with the editor: their service, actions, menu entries and the
 * message shown over the pages.
 */
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { activeInputMessage } from "./activeInputMessage.ts";
import { listRepair } from "./ListRepair.ts";
import { t } from "./messages.ts";
import { showValidations } from "./showValidations.ts";
import { valueListStore } from "./ValueListStore.ts";

const open: Action = {
  name: "OpenValueList",
  label: t("open"),
  keys: ["Alt+ArrowDown"],
  edits: true,
  // The context menu uses this same check to decide whether the entry is shown, so cells without a
  // source of values don't get it.
  isEnabled: () => valueListStore.source !== undefined,
  run: () => valueListStore.open(),
};

/**
 * Loaded lazily; the slot below shows it only while there is an active message.
 */
const InputMessage = lazyComponent(() => import("./InputMessage.tsx"), "InputMessage");

/** Drop-down lists and other validations of cells. */
export const valueListsFeature: Feature = {
  services: [listRepair],
  actions: [open, showValidations],
  contextMenu: [
    { order: 10, isShown: open.isEnabled!, entries: [open] },
    { order: 50, entries: [showValidations] },
  ],
  slots: { overPages: [{ order: 10, component: InputMessage, isShown: () => activeInputMessage() !== undefined }] },
  menus: { data: [{ order: 30, entries: [showValidations] }] },
};
