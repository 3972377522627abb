/*
 * Tests the banner store against mocked settings and a fake clock. Changing `server.values` plays
 * the part of the server starting, replacing or ending a campaign, while `settings` holds what the
 * store has saved for the user. Because `settings` outlives a destroyed store within a test,
 * `reload` can show whether a dismissal was really stored.
 */
import { AppLoadingState, appStore, userSettingsStore } from "@zorvy/editor-shared";
import { editingSession, staticSettingsStore } from "@zorvy/session-editor";
import { observable, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { desktopAppBannerStore } from "./DesktopAppBannerStore.ts";

const DAY = 86_400_000;
let settings: Record<string, unknown>;
/**
 * It is observable so that assigning new values triggers the store's reaction, as an update from
 * the server would.
 */
const server = observable<{ values: object }>({ values: {} });

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.stubGlobal("AppSettings", { profile: "web" });
  settings = {};
  server.values = {};
  service.mock(staticSettingsStore, server);
  service.mock(editingSession, { store: { session: { anonymous: false } } } as object);
  service.mock(userSettingsStore, {
    isSettingsLoaded: true,
    getUserSettings: (key: string) => settings[key] as never,
    // The assignment runs as soon as the function is called, so a dismissal is readable without
    // waiting. A stored object is truthy, so the result is true, which stands for success.
    updateUserSetting: async (key: string, value: unknown) => Boolean((settings[key] = value)),
  });
  appStore.appLoadingState = AppLoadingState.Complete;
});
afterEach(() => {
  service.destroy();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const campaign = (campaignId: string, enabled = true) => ({ desktopAppBanner: { campaignId, enabled } });

/** Simulates reloading the web page. Returns whether the banner is visible. */
function reload(): boolean {
  service.destroy(desktopAppBannerStore);
  return desktopAppBannerStore.isVisible;
}

it("a campaign is shown until it is closed, stays hidden for two days, and is replaced by another one immediately", () => {
  expect(desktopAppBannerStore.isVisible).toBe(false);
  server.values = campaign("spring");
  expect(desktopAppBannerStore.isVisible).toBe(true);
  desktopAppBannerStore.close();
  server.values = campaign("spring");
  expect([desktopAppBannerStore.isVisible, reload()]).toEqual([false, false]);
  // The banner was closed at time 0 and the limit is 172,800,000 ms, so this is the first
  // millisecond at which the dismissal has expired.
  vi.setSystemTime(2 * DAY + 1);
  expect(reload()).toBe(true);
  desktopAppBannerStore.close();
  // The dismissal just stored names the spring campaign, so it doesn't hide this one.
  server.values = campaign("summer");
  expect(desktopAppBannerStore.isVisible).toBe(true);
  server.values = campaign("summer", false);
  expect(desktopAppBannerStore.isVisible).toBe(false);
});

// The first two records fail validation. The third is well formed and recent, but its campaign
// differs from the current one.
it.each([
  ["with a malformed date", { campaignId: "spring", dismissedAt: "today" }],
  ["with a negative date", { campaignId: "spring", dismissedAt: -1 }],
  ["of another campaign", { campaignId: "winter", dismissedAt: 0 }],
])("a stored dismissal %s is ignored", (_, stored) => {
  settings.desktopAppBannerDismissal = stored;
  server.values = campaign("spring");
  expect(desktopAppBannerStore.isVisible).toBe(true);
});
