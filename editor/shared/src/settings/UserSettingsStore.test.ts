// @vitest-environment happy-dom
import { observable, runInAction, service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { desktopService } from "../desktop/DesktopService.ts";
import { FeatureFlagsStore } from "../featureFlags/FeatureFlagsStore.ts";
import { localSession } from "../host/LocalSession.ts";
import { SettingsLoadState, UserSettingsStore, userSettingsStore } from "./UserSettingsStore.ts";

afterEach(() => service.destroy());

// The first value can't be parsed, and the others are valid JSON but not records. All three are
// read as an empty record, which the next write replaces.
test.each(["{", "7", "[1]"])("windows keep each other's settings, also after the storage contained %s", (stored) => {
  localStorage.setItem("zrv-settings", stored);
  // Both stores read the storage when they are constructed, before either of them writes.
  const [first, second] = [new UserSettingsStore(), new UserSettingsStore()];
  first.updateLocalStorageSetting("zoom", 1.5);
  second.updateLocalStorageSetting("rulers", false);
  // The second store never saw `zoom` in memory. It is kept because each write reads the storage
  // again and changes one key in that record.
  expect(JSON.parse(localStorage.getItem("zrv-settings")!)).toEqual({ zoom: 1.5, rulers: false });
  // Values in memory aren't refreshed by another window's write.
  expect(second.getLocalStorageSettings("zoom")).toBeUndefined();
});

test("settings work without a storage if the user denies access to it", () => {
  // Even reading the property throws, so the mock has to be in place before the settings store is
  // constructed, which asks for its storages at once.
  const denied = vi.spyOn(globalThis, "localStorage", "get").mockImplementation(() => {
    throw new DOMException("Denied", "SecurityError");
  });
  const [settings, flags] = [new UserSettingsStore(), new FeatureFlagsStore()];
  flags.runInit();
  settings.updateLocalStorageSetting("zoom", 1.5);
  flags.toggleFlag("A");
  expect([settings.getLocalStorageSettings("zoom"), flags.isOn("A")]).toEqual([1.5, true]);
  denied.mockRestore();
});

test("a window keeps settings that the main process refuses, and changes made before the settings were loaded", async () => {
  const refuse = () => Promise.reject(new Error("No"));
  const stored = { hideReadOnlyModal: "true", spellchecking: { isAutoCheckingEnabled: true } };
  service.mock(desktopService, {
    getUserSettings: refuse,
    getResourceSettings: async () => stored,
    setResourceSettings: refuse,
  });
  // The new value is applied before the write, so a refusal affects only the result.
  expect(await userSettingsStore.updateResourceSetting("hideReadOnlyModal", "false")).toBe(false);
  // Loading also counts as finished when a request fails, as both are awaited until they settle.
  await expect.poll(() => userSettingsStore.isSettingsLoaded).toBe(true);
  expect(userSettingsStore.userSettingsState).toBe(SettingsLoadState.Error);
  // Loaded settings are placed beneath those already changed here: "false" wins over the stored
  // "true", while the untouched `spellchecking` comes from the storage.
  expect(userSettingsStore.getResourceSettings("hideReadOnlyModal")).toBe("false");
  expect(userSettingsStore.getResourceSettings("spellchecking")).toEqual(stored.spellchecking);
});

test("the settings of a guest are neither loaded nor stored until the user is known", async () => {
  const asked: string[] = [];
  const answer = (name: string, value: object) => async () => {
    asked.push(name);
    return value;
  };
  service.mock(desktopService, {
    getUserSettings: answer("user", {}),
    getResourceSettings: answer("resource", { hideReadOnlyModal: "true" }),
    setResourceSettings: async () => void asked.push("set"),
  });
  const session = observable({ isGuest: true });
  service.mock(localSession, session);
  expect(await userSettingsStore.updateResourceSetting("hideReadOnlyModal", "false")).toBe(false);
  expect([userSettingsStore.getResourceSettings("hideReadOnlyModal"), asked]).toEqual(["false", []]);
  // Guests have nothing to load, so the settings are complete without ever being loaded.
  expect([userSettingsStore.isSettingsLoaded, userSettingsStore.isComplete]).toEqual([false, true]);
  // Loading waits for this change and then starts by itself.
  runInAction(() => (session.isGuest = false));
  await expect.poll(() => userSettingsStore.isSettingsLoaded).toBe(true);
  expect(asked).toEqual(["user", "resource"]);
  expect(await userSettingsStore.updateResourceSetting("hideReadOnlyModal", "true")).toBe(true);
});
