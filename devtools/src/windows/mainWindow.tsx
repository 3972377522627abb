import { Wrench } from "lucide-react";
import type { ReactNode } from "react";
import { definePlugin, type Plugin, type PluginId } from "../host/Plugin.ts";

export const MAIN_WINDOW = "devtools.main";

/** The window that shows most of the tools, each in a tab. */
export const mainWindow = definePlugin({
  id: "devtools.mainWindow",
  enablePolicy: "always",
  meta: { title: "Main Window", description: "Окно, в котором стоят вкладки инструментов.", order: 300 },
  init({ addWindow }) {
    addWindow({
      id: MAIN_WINDOW,
      title: "Developer tools",
      icon: <Wrench />,
      order: 0,
      config: {
        defaultSize: { width: 560, height: 520 },
        defaultPlacement: "bottom-right",
        minWidth: 360,
        minHeight: 240,
      },
    });
  },
});

interface TabPlugin {
  id: PluginId;
  /** The id of its tab. */
  tab: string;
  title: string;
  description: string;
  /** The place of the tab; the lowest comes first. */
  order: number;
  enablePolicy?: Plugin["enablePolicy"];
  render(): ReactNode;
}

/** Makes a plugin that is one tab of the main window, and nothing else. */
export function tabPlugin({ id, tab, title, description, order, enablePolicy, render }: TabPlugin): Plugin {
  return definePlugin({
    id,
    enablePolicy,
    meta: { title: `${title} Tab`, description, order: 400 + order },
    init: ({ addTab }) => addTab({ window: MAIN_WINDOW, id: tab, title, order, render }),
  });
}
