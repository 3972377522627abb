import { action, Initable, observable, reaction, runInAction, service } from "@zorvy/signals";
import { startTimer, toError, withTimeout } from "@zorvy/utils";
import type { ReactNode } from "react";
import { createPluginContext } from "./createPluginContext.ts";
import { devtoolsPreferences } from "./devtoolsPreferences.ts";
import type { BlockSpec, Plugin, PluginId, TabSpec, WindowSpec } from "./Plugin.ts";
import { PluginRun } from "./PluginRun.ts";

const SLOW_START_MS = 2000;
const MAX_START_MS = 10_000;

/** Starts and stops plugins, and returns the windows, tabs and blocks that they have added. */
export class DevtoolsHost extends Initable {
  readonly #plugins = observable.map<PluginId, Plugin>([], { deep: false });
  readonly #runs = observable.map<PluginId, PluginRun>([], { deep: false });

  override init(): void {
    super.init();
    // A plugin can be switched here, in another window, or by a plugin that uses it.
    reaction(
      () => this.plugins().filter(({ id }) => this.isEnabled(id) !== this.#runs.has(id)),
      (switched) => {
        for (const plugin of switched) {
          if (this.isEnabled(plugin.id)) this.#start(plugin);
          else this.#stop(plugin.id);
        }
      },
    );
  }

  /** Registers plugins, and starts those that are enabled. */
  @action load(plugins: readonly Plugin[]): void {
    for (const plugin of plugins) {
      if (this.#plugins.has(plugin.id)) console.error(`[devtools] there are two plugins named "${plugin.id}"`);
      else this.#plugins.set(plugin.id, plugin);
    }
  }

  override destroy(): void {
    super.destroy();
    for (const id of [...this.#runs.keys()]) this.#stop(id);
    this.#plugins.clear();
  }

  /** All plugins, sorted by `order`. */
  plugins(): Plugin[] {
    return [...this.#plugins.values()].sort((first, second) => first.meta.order - second.meta.order);
  }

  /** Returns `undefined` if the plugin isn't running. */
  statusOf(id: PluginId): PluginRun["state"] | undefined {
    return this.#runs.get(id)?.state;
  }

  /** Returns the error with which the plugin's start failed. */
  errorOf(id: PluginId): Error | undefined {
    return this.#runs.get(id)?.error;
  }

  isEnabled(id: PluginId): boolean {
    const plugin = this.#plugins.get(id);
    if (!plugin) return false;
    return this.isLocked(id) || (devtoolsPreferences.get("plugins", id) ?? plugin.enablePolicy !== "off") === true;
  }

  /** Whether the developer can't switch the plugin off, because it is always enabled or another plugin uses it. */
  isLocked(id: PluginId): boolean {
    return this.#plugins.get(id)?.enablePolicy === "always" || this.pluginsUsing(id).length > 0;
  }

  /** Returns the running plugins that use this one. */
  pluginsUsing(id: PluginId): Plugin[] {
    return [...this.#runs.values()].filter((run) => run.uses.has(id)).map((run) => run.plugin);
  }

  togglePlugin(id: PluginId): void {
    if (this.#plugins.has(id) && !this.isLocked(id)) devtoolsPreferences.set(["plugins", id], !this.isEnabled(id));
  }

  /** The windows that have at least one tab. */
  windows(): WindowSpec[] {
    return sortByOrder(this.#ready().flatMap((run) => run.windows)).filter(({ id }) => this.tabsOf(id).length > 0);
  }

  /** Returns the tabs of a window that have content. */
  tabsOf(windowId: string): TabSpec[] {
    const tabs = this.#ready().flatMap((run) => run.tabs);
    return sortByOrder(tabs.filter((tab) => tab.window === windowId && this.blocksOf(tab.id).length > 0));
  }

  /** Returns the content of a tab: its own, and the blocks that plugins have added. Each has a unique key. */
  blocksOf(tabId: string): (BlockSpec & { key: string })[] {
    const blocks = this.#ready()
      .sort((first, second) => first.plugin.id.localeCompare(second.plugin.id))
      .flatMap(({ plugin, tabs, blocks }) => {
        const own = tabs.flatMap(({ id, order, render }) => (render ? [{ tab: id, order, render }] : []));
        return [...blocks, ...own].map((block, index) => ({ ...block, key: `${plugin.id} ${index}` }));
      });
    return sortByOrder(blocks.filter((block) => block.tab === tabId));
  }

  /** Returns the function that renders the plugin's settings in the list of plugins. */
  settingsOf(id: PluginId): (() => ReactNode) | undefined {
    const run = this.#runs.get(id);
    return run?.state === "ready" ? run.settings : undefined;
  }

  #ready(): PluginRun[] {
    return [...this.#runs.values()].filter((run) => run.state === "ready");
  }

  #start(plugin: Plugin): PluginRun {
    const run = new PluginRun(plugin);
    this.#runs.set(plugin.id, run);
    run.started = this.#bringUp(run);
    // The error is passed to the plugins that wait for this one, and shown by the banner.
    run.started.catch(() => {});
    return run;
  }

  #stop(id: PluginId): void {
    const run = this.#runs.get(id)!;
    this.#runs.delete(id);
    run.end();
  }

  async #bringUp(run: PluginRun): Promise<void> {
    const { id, init } = run.plugin;
    // `#runs` must contain this run before the plugin uses other plugins.
    await null;
    const warn = () => console.warn(`[devtools] plugin "${id}" slow init (> ${SLOW_START_MS}ms)`);
    const cancelWarning = startTimer(warn, SLOW_START_MS);
    const context = createPluginContext(run, (wanted) => this.#use(run, wanted));
    try {
      const start = async () => run.runInScope(() => init.call(run.plugin, context));
      await withTimeout(start(), MAX_START_MS, () => new Error(`It hasn't started within ${MAX_START_MS / 1000} s`));
      if (!run.signal.aborted) this.#commit(run);
    } catch (error) {
      if (run.signal.aborted) throw error;
      console.error(`[devtools] plugin "${id}" failed:`, error);
      runInAction(() => {
        run.end();
        run.error = toError(error);
        run.state = "failed";
      });
      throw error;
    } finally {
      cancelWarning();
    }
  }

  /** Shows what the plugin has added. Throws an error if a window or a tab with the same id exists. */
  #commit(run: PluginRun): void {
    const runs = [...this.#ready(), run];
    for (const kind of ["windows", "tabs"] as const) {
      const ids = runs.flatMap((other) => other[kind].map(({ id }) => id));
      const twin = ids.find((id, index) => ids.indexOf(id) !== index);
      if (twin) throw new Error(`There is something named "${twin}" among the ${kind} already`);
    }
    run.state = "ready";
  }

  async #use<Api>(user: PluginRun, id: PluginId<Api>): Promise<Api> {
    user.signal.throwIfAborted();
    const plugin = this.#plugins.get(id);
    if (!plugin) throw new Error(`It needs "${id}", which isn't there`);
    const circle = this.#pathOfUses(id, user.plugin.id);
    if (circle) throw new Error(`It needs itself: ${[user.plugin.id, ...circle].join(" → ")}`);
    user.uses.add(id);
    const known = this.#runs.get(id);
    const run = known && known.state !== "failed" ? known : this.#start(plugin);
    if (!run.offer) await run.started;
    user.signal.throwIfAborted();
    if (!run.offer) throw new Error(`It needs "${id}", which provides nothing`);
    return run.offer.api as Api;
  }

  /** Returns the chain of plugins through which `from` uses `to`, if there is one. */
  #pathOfUses(from: PluginId, to: PluginId): PluginId[] | undefined {
    if (from === to) return [to];
    for (const next of this.#runs.get(from)?.uses ?? []) {
      const path = this.#pathOfUses(next, to);
      if (path) return [from, ...path];
    }
  }
}

/** Sorts by `order`, which is 1000 by default. */
function sortByOrder<Item extends { order?: number }>(items: Item[]): Item[] {
  return items.sort((first, second) => (first.order ?? 1000) - (second.order ?? 1000));
}

export const devtools = service(DevtoolsHost);
