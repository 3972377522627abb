/*
 * Tests how the settings store loads, changes and resets settings against a fake connection. Every
 * request goes to `ask`, whose queued answers play the main process, and each test gets a new
 * store.
 */
import { bindTable } from "@zorvy/desktop-ipc";
import { type DevtoolsState, defaultDevtoolsSettings, devtoolsChannels } from "@zorvy/desktop-ipc/devtools";
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import { DevtoolsSettingsStore } from "./DevtoolsSettingsStore.ts";

const ask = vi.fn();
let store: DevtoolsSettingsStore;
beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // `handle` returns a function that does nothing, so no notifications arrive and the store learns
  // of new states only from answers.
  store = new DevtoolsSettingsStore(bindTable(devtoolsChannels(), { ask, handle: () => () => {} } as any));
});
afterEach(() => vi.restoreAllMocks());

const state = (revision: number): DevtoolsState => ({
  revision,
  settings: defaultDevtoolsSettings(true),
  surface: "document",
  loadError: null,
  activeAuthEnvironment: null,
});

test.each([
  [
    "the main process refuses to load",
    () => ask.mockResolvedValueOnce(err("busy")),
    "Не удалось загрузить настройки DevTools.",
  ],
  [
    "can't be loaded because the main process doesn't respond",
    () => ask.mockRejectedValueOnce(new Error("closed")),
    "Не удалось подключиться к DevTools.",
  ],
])("settings that %s cause an error message until they are loaded", async (_, answer, problem) => {
  // Queues one failure for the first load. The second load gets a valid state, which must clear
  // both the message and the diagnostic.
  answer();
  expect(await store.load()).toBe(false);
  expect([store.problem, devtoolsLogger.diagnostics.length]).toEqual([problem, 1]);
  ask.mockResolvedValueOnce(ok(state(1)));
  expect(await store.load()).toBe(true);
  expect([store.problem, devtoolsLogger.diagnostics, store.preferencesReady]).toEqual([undefined, [], true]);
});

test("changes apply at once, are sent one after another, and prevent a reset until they are sent", async () => {
  ask.mockResolvedValueOnce(ok(state(1)));
  await store.load();
  // Forgets the call made by `load`, so the count at the end covers only what follows.
  ask.mockClear();
  ask.mockResolvedValueOnce(ok(state(2))).mockResolvedValueOnce(err("full"));
  const change = (value: number) => store.change({ kind: "surface", changes: [{ path: ["a"], value }] });
  const changes = [change(1), change(2)];
  // Both changes are still pending, and the later one wins: `a` is 2. The reset is refused without
  // a request.
  expect([store.preferences, await store.reset()]).toEqual([{ a: 2 }, false]);
  expect(await Promise.all(changes)).toEqual([true, false]);
  // The first answer brings revision 2, whose settings lack `a`. The second change is refused and
  // dropped, so no value remains.
  expect([store.preferences, store.problem]).toEqual([{}, "Не удалось сохранить настройку. Повторите изменение."]);
  expect(ask).toHaveBeenCalledTimes(2);
});
