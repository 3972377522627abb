/*
 * Adds one action to the Data menu that opens a protection sidebar. The same action object is
 * registered under `actions` and listed in the menu, so both places refer to one definition.
 */
import { actionTable, createPanelAction, type Feature, lazyComponent, type SidebarData } from "@zorvy/editor-shared";
import { t } from "./messages.ts";

/**
 * The dynamic import keeps the panel's module out of the initial load, so this feature must not
 * import it statically.
 */
const panel: SidebarData = {
  id: "protection-panel",
  title: t("title"),
  component: lazyComponent(() => import("./ProtectionPanel.tsx"), "ProtectionPanel"),
  onClose: () => actionTable.count("SheetProtectionOnCloseProtectSidebar", "Sidebar"),
};

const showProtection = createPanelAction(panel, { name: "ShowProtection", icon: "lock" });

/** Protected sheets with unlocked cells. */
export const protectionFeature: Feature = {
  actions: [showProtection],
  menus: { data: [{ order: 70, entries: [showProtection] }] },
};
