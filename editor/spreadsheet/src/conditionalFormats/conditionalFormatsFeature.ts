/*
 * A single action opens the rules panel in the sidebar, and the feature offers that action in the
 * format menu, the context menu and the toolbar. The panel is imported dynamically, so registering
 * the feature doesn't load it.
 */
import { type Action, type Feature, lazyComponent, type SidebarData, sidebarStore } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { sheetsStore } from "../sheets/SheetsStore.ts";

const { t } = createMessages({
  conditional_formats: {
    ru: "Условное форматирование",
    en: "Conditional formatting",
    tr: "Koşullu biçimlendirme",
    kk: "Шартты пішімдеу",
  },
});

const panel: SidebarData = {
  id: "conditional-formats",
  title: t("conditional_formats"),
  component: lazyComponent(() => import("./panel/RulesPanel.tsx"), "RulesPanel"),
};

const showRules: Action = {
  name: "ConditionalFormatting",
  badge: "CONDITIONAL_FORMATTING_NEW_TAG",
  label: t("conditional_formats"),
  icon: "conditionalFormats",
  edits: true,
  // Starting a draft reads the active worksheet without a check, so the action has to stay off
  // while there is none.
  isEnabled: () => sheetsStore.worksheet !== undefined,
  run: () => sidebarStore.show(panel),
};

/** Conditional formats: formatting cells by their values. */
export const conditionalFormatsFeature: Feature = {
  actions: [showRules],
  menus: { format: [{ order: 50, entries: [showRules] }] },
  contextMenu: [{ order: 50, entries: [showRules] }],
  toolbar: [{ order: 50, entries: [showRules] }],
};
