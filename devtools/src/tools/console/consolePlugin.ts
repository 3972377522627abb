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
  /** Switches a plugin on or off, and returns whether it is on now. */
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

/** Lets developers list and switch plugins from the console, as `devtools.plugins`. */
export const consolePlugin = definePlugin({
  id: "devtools.console",
  enablePolicy: "always",
  meta: { title: "Console", description: "Список плагинов в консоли: `devtools.plugins`.", order: 310 },
  init: ({ expose }) => expose("plugins", plugins),
});
