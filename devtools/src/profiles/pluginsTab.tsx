/*
 * Shows the plugins panel in a tab of its own, with "always" as its enable policy.
 */
import { PluginsPanel } from "../plugins/PluginsPanel.tsx";
import { tabPlugin } from "./mainWindow.tsx";

export const pluginsTab = tabPlugin({
  id: "devtools.plugins",
  tab: "devtools.plugins",
  title: "Plugins",
  description: "Список плагинов страницы и их настройки.",
  order: 100,
  enablePolicy: "always",
  render: () => <PluginsPanel />,
});
