/*
 * Defines the commands of the help menu and bundles them as a feature. Most of them pass a request
 * on to `desktopActions`, while the list of shortcuts is a dialog of the editor. The pages known
 * at load time decide whether help and problem reporting are registered at all, whereas a feature
 * flag switches the shortcut list.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { initialState, supportReportStore, UIAction } from "@zorvy/desktop-ipc";
import type { Action } from "../actions/Action.ts";
import { desktopActions } from "../desktop/DesktopActions.ts";
import type { Feature } from "../Feature.ts";
import { featureFlags } from "../featureFlags/DesktopFeatureFlagsStore.ts";
import { openDialog } from "../frame/openDialog.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import { helpText } from "./messages.ts";

/**
 * Read once when the module is loaded, so `openHelp` and `reporting` are fixed from then on.
 */
const { helpPages } = initialState();

const helpAction: Action = {
  name: "openHelp",
  label: helpText("open_help"),
  icon: "help",
  keys: ["F1"],
  worksAnywhere: true,
  needsNoDocument: true,
  tallyoPath: { Menu: ["Help", "Open_help", "Click", "Menu"] },
  run: () => desktopActions.help(UIAction.OPEN_HELP),
};

const reportProblem: Action = {
  name: "reportProblem",
  label: helpText("report_problem"),
  icon: "warning",
  needsNoDocument: true,
  tallyoPath: { Menu: ["Help", "Report_problem", "Click", "Menu"] },
  run: () => desktopActions.help(UIAction.REPORT_PROBLEM),
};

const saveSupportReport: Action = {
  name: "saveSupportReport",
  // A function, because the text changes while a report is being collected.
  label: () => helpText(supportReportStore.isCollecting ? "collecting" : "save_report"),
  icon: "download",
  needsNoDocument: true,
  tallyoPath: { Menu: ["Help", "Save_report", "Click", "Menu"] },
  // Prevents a second report from being started while one is being collected.
  isEnabled: () => !supportReportStore.isCollecting,
  run: () => desktopActions.help(UIAction.SAVE_SUPPORT_REPORT),
};

const showAbout: Action = {
  name: "showAbout",
  label: helpText("about"),
  icon: "info",
  needsNoDocument: true,
  run: () => desktopActions.help(UIAction.SHOW_ABOUT),
};

/**
 * The dynamic import keeps the dialog's code out of this module.
 */
const ShortcutsDialog = lazyComponent(() => import("./ShortcutsDialog.tsx"), "ShortcutsDialog");
/**
 * Used for both the action and its menu group, so that the shortcut and the menu entry are
 * switched together. As a function, it asks for the flag at each check.
 */
const hasShortcutList = () => featureFlags.isOn(FeatureFlagKey.HOTKEYS_HELP);

const showShortcuts: Action = {
  name: "showShortcuts",
  label: helpText("shortcuts"),
  icon: "keyboard",
  keys: ["Mod+Slash"],
  worksAnywhere: true,
  isEnabled: hasShortcutList,
  run: () => openDialog(ShortcutsDialog, {}, { modalProps: { size: "lg" } }),
};

/** Opens the support site. `undefined` if the build has no address for it. */
export const openHelp = helpPages?.help ? helpAction : undefined;

/** Reporting a problem is also only available if the build has an address for it. */
const reporting = [...(helpPages?.["report-problem"] ? [reportProblem] : []), saveSupportReport];

/** The commands for help, problem reports and the version. */
export const helpFeature: Feature = {
  actions: [...(openHelp ? [openHelp] : []), ...reporting, showShortcuts, showAbout],
  menus: {
    help: [
      { order: 10, entries: [openHelp] },
      { order: 20, entries: reporting },
      { order: 30, isShown: hasShortcutList, entries: [showShortcuts] },
      { order: 90, entries: [showAbout] },
    ],
  },
};
