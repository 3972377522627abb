/*
 * Defines the tab that renders `PluginsPanel`; its enable policy is "always", unlike that of the
 * pointer tools.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { PluginsPanel } from "./PluginsPanel.tsx";

export const pluginsTab = tabPlugin({
  id: "devtools.plugins",
  tab: "devtools.plugins",
  title: "Plugins",
  description: "Список плагинов страницы и их настройки.",
  order: 100,
  enablePolicy: "always",
  render: () => <PluginsPanel />,
});
