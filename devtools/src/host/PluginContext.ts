import type { Cleanup } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { BlockSpec, PluginId, TabSpec, WindowSpec } from "./Plugin.ts";

/** The functions with which a plugin adds to the developer tools. Each start of a plugin gets its own context. */
export interface PluginContext<Api = unknown> {
  readonly self: PluginId<Api>;
  /** Aborted when the plugin is stopped or takes too long to start. */
  readonly signal: AbortSignal;
  /** Enables another plugin if necessary, and resolves with the API that it provides. */
  usePlugin<Wanted>(id: PluginId<Wanted>): Promise<Wanted>;
  /** Provides an API to other plugins. Can be called once. */
  provide(api: Api): void;
  /** Makes a value available in the console as a member of the global object `devtools`. */
  expose(name: string, value: unknown): void;
  /** Stores an observable member of an object across restarts. Its value must be serializable as JSON. */
  persist<Owner extends object>(owner: Owner, member: keyof Owner & string): void;
  addWindow(spec: WindowSpec): void;
  addTab(spec: TabSpec): void;
  addBlock(spec: BlockSpec): void;
  /** Shows controls in the list of plugins, below the plugin's switch. */
  addSettings(render: () => ReactNode): void;
  /** Calls the function or destroys the object when the plugin is stopped. Returns its argument. */
  un<Entry extends Cleanup>(entry: Entry): Entry;
}
