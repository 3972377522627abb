/*
 * Declares the tab for `DesktopTools`; its element is created only when the tab's `render`
 * function is called.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { DesktopTools } from "./DesktopTools.tsx";

export const desktopTab = tabPlugin({
  id: "desktop.tools",
  tab: "desktop.tools",
  title: "Desktop",
  description: "Настройки, логи и обслуживание десктопного приложения.",
  order: 50,
  render: () => <DesktopTools />,
});
