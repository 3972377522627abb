import { type Cleanup, observable, UnsubscriberScope } from "@zorvy/signals";
import type { ReactNode } from "react";
import type { BlockSpec, Plugin, PluginId, TabSpec, WindowSpec } from "./Plugin.ts";

/** One run of a plugin, from its start until it is stopped. What it adds to the tools counts while it is "ready". */
export class PluginRun {
  @observable.ref accessor state: "loading" | "ready" | "failed" = "loading";
  /** Why it couldn't start. */
  @observable.ref accessor error: Error | undefined;
  /** The plugins that it needs. They stay on for it. */
  readonly uses = observable.set<PluginId>([], { deep: false });
  /** What it offers to others. */
  offer: { readonly api: unknown } | undefined;
  readonly windows: WindowSpec[] = [];
  readonly tabs: TabSpec[] = [];
  readonly blocks: BlockSpec[] = [];
  /** What it shows under its switch. */
  settings: (() => ReactNode) | undefined;
  /** Settles with the plugin's start. */
  started!: Promise<void>;
  readonly #scope = new UnsubscriberScope();
  readonly #controller = new AbortController();

  constructor(readonly plugin: Plugin) {}

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  /** Ends an entry with this run; at once if that has ended already. */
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
