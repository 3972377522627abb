// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { desktopService } from "../desktop/DesktopService.ts";
import { FeatureFlagsStore } from "../featureFlags/FeatureFlagsStore.ts";
import { SettingsLoadState, UserSettingsStore, userSettingsStore } from "./UserSettingsStore.ts";

afterEach(() => service.destroy());

test.each(["{", "7", "[1]"])("windows don't undo each other's settings, also after the storage held %s", (stored) => {
  localStorage.setItem("zrv-settings", stored);
  const [first, second] = [new UserSettingsStore(), new UserSettingsStore()];
  first.updateLocalStorageSetting("zoom", 1.5);
  second.updateLocalStorageSetting("rulers", false);
  expect(JSON.parse(localStorage.getItem("zrv-settings")!)).toEqual({ zoom: 1.5, rulers: false });
  expect(second.getLocalStorageSettings("zoom")).toBeUndefined();
});

test("a page works without any storage where the user denies it", () => {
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

test("a window keeps what the main process refuses, and what was changed before that had answered", async () => {
  const refuse = () => Promise.reject(new Error("No"));
  const stored = { hideReadOnlyModal: "true", spellchecking: { isAutoCheckingEnabled: true } };
  service.mock(desktopService, {
    getUserSettings: refuse,
    getResourceSettings: async () => stored,
    setResourceSettings: refuse,
  });
  expect(await userSettingsStore.updateResourceSetting("hideReadOnlyModal", "false")).toBe(false);
  await expect.poll(() => userSettingsStore.isSettingsLoaded).toBe(true);
  expect(userSettingsStore.userSettingsState).toBe(SettingsLoadState.Error);
  expect(userSettingsStore.getResourceSettings("hideReadOnlyModal")).toBe("false");
  expect(userSettingsStore.getResourceSettings("spellchecking")).toEqual(stored.spellchecking);
});
