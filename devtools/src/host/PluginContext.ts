import type { Cleanup } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { BlockSpec, PluginId, TabSpec, WindowSpec } from "./Plugin.ts";

/** What a plugin does to the page's tools, as long as it runs. Each start gets a context of its own. */
export interface PluginContext<Api = unknown> {
  readonly self: PluginId<Api>;
  /** Aborted when the plugin stops, or takes too long to start. */
  readonly signal: AbortSignal;
  /** Waits for another plugin, which is switched on for it, and returns what that one provides. */
  usePlugin<Wanted>(id: PluginId<Wanted>): Promise<Wanted>;
  /** Offers something to other plugins, once. */
  provide(api: Api): void;
  /** Puts a value on the console, as a member of the object `devtools`. */
  expose(name: string, value: unknown): void;
  /** Keeps an observable member of an object over restarts. Its value must survive JSON. */
  persist<Owner extends object>(owner: Owner, member: keyof Owner & string): void;
  addWindow(spec: WindowSpec): void;
  addTab(spec: TabSpec): void;
  addBlock(spec: BlockSpec): void;
  /** Shows controls in the list of plugins, under this plugin's switch. Most plugins need no other place. */
  addSettings(render: () => ReactNode): void;
  /** Ends something with the plugin: a function, or an object with a lifetime. Returns what it was given. */
  un<Entry extends Cleanup>(entry: Entry): Entry;
}
