import { devtools } from "../../host/DevtoolsHost.ts";
import { definePlugin } from "../../host/Plugin.ts";

const plugins = {
  list: () =>
    devtools.plugins().map(({ id, meta }) => ({
      name: id,
      title: meta.title,
      status: devtools.statusOf(id),
      enabled: devtools.isEnabled(id),
      locked: devtools.isLocked(id),
    })),
  /** Switches a plugin on or off. Returns whether it is enabled now. */
  toggle(name: string) {
    if (!devtools.plugins().some(({ id }) => id === name)) {
      console.warn(`[devtools] no plugin named "${name}"; try devtools.plugins.list()`);
      return;
    }
    devtools.togglePlugin(name);
    return devtools.isEnabled(name);
  },
  status: (name: string) => devtools.statusOf(name),
};

/** Makes it possible to list and switch plugins in the console, with `devtools.plugins`. */
export const consolePlugin = definePlugin({
  id: "devtools.console",
  enablePolicy: "always",
  meta: { title: "Console", description: "Список плагинов в консоли: `devtools.plugins`.", order: 310 },
  init: ({ expose }) => expose("plugins", plugins),
});
