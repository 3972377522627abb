import { Wrench } from "lucide-react";
import type { ReactNode } from "react";
import { definePlugin, type Plugin, type PluginId } from "../host/Plugin.ts";

export const MAIN_WINDOW_ID = "devtools.main";

/** Adds the window that shows most tools, each in a tab. */
export const mainWindowPlugin = definePlugin({
  id: "devtools.mainWindow",
  enablePolicy: "always",
  meta: { title: "Main Window", description: "Окно, в котором стоят вкладки инструментов.", order: 300 },
  init({ addWindow }) {
    addWindow({
      id: MAIN_WINDOW_ID,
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
  /** The id of the tab. */
  tab: string;
  title: string;
  description: string;
  /** The position of the tab, in ascending order. */
  order: number;
  enablePolicy?: Plugin["enablePolicy"];
  render(): ReactNode;
}

/** Returns a plugin that adds one tab to the main window. */
export function tabPlugin({ id, tab, title, description, order, enablePolicy, render }: TabPlugin): Plugin {
  return definePlugin({
    id,
    enablePolicy,
    meta: { title: `${title} Tab`, description, order: 400 + order },
    init: ({ addTab }) => addTab({ window: MAIN_WINDOW_ID, id: tab, title, order, render }),
  });
}
