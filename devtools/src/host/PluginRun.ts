import { type Cleanup, observable, UnsubscriberScope } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { BlockSpec, Plugin, PluginId, TabSpec, WindowSpec } from "./Plugin.ts";

/** One run of a plugin, from its start until it is stopped. What it adds is shown while `state` is "ready". */
export class PluginRun {
  @observable.ref accessor state: "loading" | "ready" | "failed" = "loading";
  /** The error with which the start failed. */
  @observable.ref accessor error: Error | undefined;
  /** The plugins that this one uses. They stay enabled while it runs. */
  readonly uses = observable.set<PluginId>([], { deep: false });
  /** What the plugin provides to others. */
  offer: { readonly api: unknown } | undefined;
  readonly windows: WindowSpec[] = [];
  readonly tabs: TabSpec[] = [];
  readonly blocks: BlockSpec[] = [];
  /** Renders the plugin's settings in the list of plugins. */
  settings: (() => ReactNode) | undefined;
  /** Settles when the start has finished or failed. */
  started!: Promise<void>;
  readonly #scope = new UnsubscriberScope();
  readonly #controller = new AbortController();

  constructor(readonly plugin: Plugin) {}

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  /** Disposes of the entry when this run ends, or at once if it has ended already. */
  own(entry: Cleanup): void {
    const scope = this.signal.aborted ? new UnsubscriberScope() : this.#scope;
    scope.add(entry);
    if (this.signal.aborted) scope.unsubscribeAll();
  }

  /** Runs `fn` so that its subscriptions end with this run. */
  runInScope<Result>(fn: () => Result): Result {
    return this.#scope.run(fn);
  }

  end(): void {
    this.uses.clear();
    this.#controller.abort(new Error("[devtools] init aborted"));
    this.#scope.unsubscribeAll();
  }
}
