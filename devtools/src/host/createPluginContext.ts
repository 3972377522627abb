import { reaction } from "@zorvy/signals";
import { devtoolsPreferences } from "./devtoolsPreferences.ts";
import type { PluginContext } from "./PluginContext.ts";
import type { PluginRun } from "./PluginRun.ts";

/** Returns the context that is passed to a plugin's `init`. After the run has ended, its functions do nothing. */
export function createPluginContext(run: PluginRun, usePlugin: PluginContext["usePlugin"]): PluginContext {
  const { signal, plugin } = run;
  /** What a plugin adds after its start isn't shown. */
  const collect =
    <Item>(items: Item[]) =>
    (item: Item) => {
      if (run.state === "loading") items.push(item);
    };
  return {
    self: plugin.id,
    signal,
    usePlugin,
    provide(api) {
      if (signal.aborted) return;
      if (run.offer) throw new Error("It provides something twice");
      run.offer = { api };
    },
    expose(name, value) {
      if (!signal.aborted) run.own(expose(name, value));
    },
    persist(owner, member) {
      if (signal.aborted) return;
      const path = ["values", `${plugin.id}.${member}`];
      const kept = devtoolsPreferences.get(...path);
      // An older version of the plugin may have stored a value of another type.
      if (typeof kept === typeof owner[member]) owner[member] = kept as (typeof owner)[typeof member];
      const keep = (text: string) => devtoolsPreferences.set(path, JSON.parse(text));
      run.runInScope(() => reaction(() => JSON.stringify(owner[member]) ?? "null", keep));
    },
    addWindow: collect(run.windows),
    addTab: collect(run.tabs),
    addBlock: collect(run.blocks),
    addSettings(render) {
      if (run.state === "loading") run.settings = render;
    },
    un(entry) {
      run.own(entry);
      return entry;
    },
  };
}

/** Sets a member of the global object `devtools`. Returns a function that removes it. */
function expose(name: string, value: unknown): () => void {
  const page = globalThis as { devtools?: Record<string, unknown> };
  page.devtools ??= {};
  const shown = page.devtools;
  shown[name] = value;
  return () => {
    if (shown[name] === value) delete shown[name];
    if (!Object.keys(shown).length) delete page.devtools;
  };
}
