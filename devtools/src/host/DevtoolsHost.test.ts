/*
 * Checks how the host starts, combines, stops and remembers plugins, with small plugins made up by
 * each test. `load` registers them and waits until none is loading, after which the tests read the
 * host's lists and states. Preferences are kept in memory, and the host and its settings store are
 * destroyed after each test, so that neither plugins nor switches carry over to the next.
 */
import { autorun, observable, service } from "@zorvy/signals";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { devtoolsSettingsStore } from "../settings/DevtoolsSettingsStore.ts";
import { keepPreferencesInMemory } from "../testing/keepPreferencesInMemory.ts";
import { devtools } from "./DevtoolsHost.ts";
import type { Plugin, PluginId } from "./Plugin.ts";

const plugin = (id: string, init: Plugin["init"] = () => {}, more: Partial<Plugin> = {}): Plugin => ({
  id,
  meta: { title: id, description: "", order: 0 },
  init,
  ...more,
});

/** Resolves when each plugin has started or failed. */
async function load(plugins: Plugin[]) {
  devtools.load(plugins);
  // A plugin that is switched off has the status `undefined`, so it doesn't hold up the wait.
  await vi.waitFor(() => expect(plugins.map(({ id }) => devtools.statusOf(id))).not.toContain("loading"));
}

beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  keepPreferencesInMemory();
  // Vitest runs the function returned here after each test.
  return () => service.destroy(devtools, devtoolsSettingsStore);
});

it("shows windows, tabs and blocks of plugins, sorted by `order`", async () => {
  const render = () => null;
  await load([
    plugin("b", ({ addBlock }) => addBlock({ tab: "tools", render })),
    plugin("a", async ({ addWindow, addTab, addBlock }) => {
      // This window gets no tab and must therefore not be listed. The same goes for the tab
      // "empty", which has neither its own content nor blocks.
      addWindow({ id: "empty", title: "Nobody adds to it", icon: null, order: 0 });
      addWindow({ id: "main", title: "Main", icon: null, order: 1 });
      await null;
      addTab({ window: "main", id: "empty", title: "Empty", order: 0 });
      addTab({ window: "main", id: "tools", title: "Tools", order: 1, render });
      addBlock({ tab: "tools", render });
      addBlock({ tab: "tools", order: 0, render });
    }),
  ]);
  expect(devtools.windows().map(({ id }) => id)).toEqual(["main"]);
  expect(devtools.tabsOf("main").map(({ id }) => id)).toEqual(["tools"]);
  // The number in a key is the position within the plugin, blocks first and then the tab's own
  // content. By order that gives "a 1" (0), "a 2" (1), "a 0" and "b 0" (both 1000), where equal
  // orders stay sorted by the plugin's id.
  expect(devtools.blocksOf("tools").map(({ key }) => key)).toEqual(["a 1", "a 2", "a 0", "b 0"]);

  devtools.togglePlugin("b");
  expect(devtools.blocksOf("tools")).toHaveLength(3);
  devtools.togglePlugin("a");
  expect(devtools.windows()).toEqual([]);
});

it("disposes of everything that a plugin has started when the plugin is stopped", async () => {
  const state = observable({ value: 0 });
  const seen: number[] = [];
  const ended = vi.fn();
  await load([
    plugin("a", async ({ un, expose, signal }) => {
      // The plugin doesn't dispose of this itself. The host must do so, which is why `seen`
      // doesn't get the later value 1.
      autorun(() => seen.push(state.value));
      expose("tool", 1);
      signal.addEventListener("abort", ended);
      await null;
      un(ended);
    }),
  ]);
  expect(globalThis).toHaveProperty("devtools.tool", 1);
  devtools.togglePlugin("a");
  state.value = 1;
  expect(seen).toEqual([0]);
  // One call comes from the abort signal, the other from the function passed to `un`.
  expect(ended).toHaveBeenCalledTimes(2);
  expect(globalThis).not.toHaveProperty("devtools");
});

it("keeps a plugin enabled while another plugin uses it", async () => {
  const id: PluginId<number> = "needed";
  let received: number | undefined;
  await load([
    plugin("user", async ({ usePlugin }) => void (received = await usePlugin(id))),
    plugin(id, ({ provide }) => provide(7), { enablePolicy: "off" }),
  ]);
  // Its policy is "off", but being used makes it both enabled and locked.
  expect([received, devtools.isEnabled(id), devtools.isLocked(id)]).toEqual([7, true, true]);
  devtools.togglePlugin("user");
  // With its last user gone the policy counts again, and the host stops it without a further call.
  expect([devtools.isEnabled(id), devtools.statusOf(id)]).toEqual([false, undefined]);
});

it("reports plugins that fail and starts the others", async () => {
  // Must come before `load`, so that the host's limits of 2 and 10 seconds run on the fake clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const late = vi.fn();
  devtools.load([
    plugin("throws", () => {
      throw new Error("No luck");
    }),
    plugin("hangs", ({ un, addTab, usePlugin }) => {
      // At 11 seconds the host has already given this plugin up. What it does then must have no
      // effect: `un` calls its function at once, the tab isn't shown, and `usePlugin` rejects.
      setTimeout(() => {
        un(late);
        addTab({ window: "main", id: "late", title: "", order: 0, render: () => null });
        usePlugin("sound").catch(late);
      }, 11_000);
      return new Promise(() => {});
    }),
    plugin("first", async ({ usePlugin }) => void (await usePlugin("second"))),
    plugin("second", async ({ usePlugin }) => void (await usePlugin("first"))),
    plugin("twin", ({ addTab }) => {
      // Both tabs have the same id, so the start fails when the host wants to show them, and
      // neither appears.
      for (const title of ["1", "2"]) addTab({ window: "main", id: "twin", title, order: 0, render: () => null });
    }),
    plugin("needs nothing known", async ({ usePlugin }) => void (await usePlugin("unknown"))),
    plugin("sound", ({ addWindow, addTab }) => {
      addWindow({ id: "main", title: "Main", icon: null, order: 0 });
      addTab({ window: "main", id: "sound", title: "", order: 0, render: () => null });
    }),
  ]);
  await vi.advanceTimersByTimeAsync(1);
  expect(devtools.tabsOf("main").map(({ id }) => id)).toEqual(["sound"]);
  // Passes the warning at 2 seconds, the limit at 10 and the late calls at 11.
  await vi.advanceTimersByTimeAsync(12_000);
  // "second" closes the circle, as "first" is already waiting for it. Its error is passed on to
  // "first", so both have the same message.
  const failures = devtools.plugins().map(({ id }) => [id, devtools.errorOf(id)?.message]);
  expect(Object.fromEntries(failures)).toEqual({
    throws: "No luck",
    hangs: "It hasn't started within 10 s",
    first: "It needs itself: second → first → second",
    second: "It needs itself: second → first → second",
    twin: 'There is something named "twin" among the tabs already',
    "needs nothing known": 'It needs "unknown", which isn\'t there',
    sound: undefined,
  });
  expect(warn.mock.calls).toEqual([['[devtools] plugin "hangs" slow init (> 2000ms)']]);
  // The call without arguments is from `un`, the one with an error from the rejected `usePlugin`.
  expect(late.mock.calls).toEqual([[], [new Error("[devtools] init aborted")]]);
  expect(devtools.tabsOf("main").map(({ id }) => id)).toEqual(["sound"]);
});

it("stores which plugins are enabled and the values that plugins persist", async () => {
  const start = async () => {
    const options = observable({ size: 1, names: ["a"] });
    const sizes = plugin("sizes", ({ persist }) => {
      persist(options, "size");
      persist(options, "names");
    });
    await load([sizes, plugin("off", undefined, { enablePolicy: "off" })]);
    return options;
  };
  const first = await start();
  first.size = 5;
  // Changes the array in place, so persisting has to notice more than a new value of the property.
  first.names.push("b");
  devtools.togglePlugin("off");
  // Destroys only the host. The preferences remain, as they would for the next start.
  service.destroy(devtools);
  // The plugin has been stopped, so this value must not be stored: the second start gets 5, not 9.
  first.size = 9;

  const second = await start();
  expect([second.size, [...second.names], devtools.statusOf("off")]).toEqual([5, ["a", "b"], "ready"]);
});
