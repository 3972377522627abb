/*
 * Contributes two actions to the editor: one inserts a table of contents, the other opens a
 * settings panel in the sidebar, whose component is loaded lazily. One check, `hasSettings`, both
 * enables the settings action and shows it in the context menu, so the two can't disagree.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { type Action, type Feature, featureFlags, lazyComponent, sidebarStore } from "@zorvy/editor-shared";
import { fieldHighlightStore } from "../FieldHighlightStore.ts";
import { correctPageNumbers } from "../updateFields.ts";
import { canInsertContents, insertContents } from "./insertContents.ts";
import { t } from "./messages.ts";

const insert: Action = {
  name: "insertContents",
  label: t("contents"),
  icon: "contents",
  edits: true,
  isEnabled: canInsertContents,
  // `insertContents` returns `undefined` if it inserted nothing, and then there are no page
  // numbers to correct.
  async run() {
    const contents = insertContents();
    if (contents) await correctPageNumbers([contents]);
  },
};

const panel = {
  id: "contents-settings",
  title: t("settings"),
  component: lazyComponent(() => import("./settings/TocSettingsPanel.tsx"), "TocSettingsPanel"),
};

const hasSettings = () => featureFlags.isOn(FeatureFlagKey.TOC_SETTINGS) && fieldHighlightStore.contents !== undefined;

const openSettings: Action = {
  name: "contentsSettings",
  badge: "TABLE_OF_CONTENTS_NEW_TAG",
  label: t("settings"),
  icon: "settings",
  edits: true,
  isEnabled: hasSettings,
  run: () => sidebarStore.show(panel),
};

/** Tables of contents. `fieldsFeature` updates them. */
export const contentsFeature: Feature = {
  actions: [insert, openSettings],
  menus: { insert: [{ order: 60, entries: [insert] }] },
  contextMenu: [{ order: 35, isShown: hasSettings, entries: [openSettings] }],
};
