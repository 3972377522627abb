import { AppLoadingState, appStore, userSettingsStore } from "@zorvy/editor-shared";
import { editingSession, staticSettingsStore } from "@zorvy/session-editor";
import { observable, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { desktopAppBannerStore } from "./DesktopAppBannerStore.ts";

const DAY = 86_400_000;
let settings: Record<string, unknown>;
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

/** What the user sees after the page was loaded again. */
function reload(): boolean {
  service.destroy(desktopAppBannerStore);
  return desktopAppBannerStore.isVisible;
}

it("shows a campaign until it is closed, for two days and over a reload, and another one at once", () => {
  expect(desktopAppBannerStore.isVisible).toBe(false);
  server.values = campaign("spring");
  expect(desktopAppBannerStore.isVisible).toBe(true);
  desktopAppBannerStore.close();
  server.values = campaign("spring");
  expect([desktopAppBannerStore.isVisible, reload()]).toEqual([false, false]);
  vi.setSystemTime(2 * DAY + 1);
  expect(reload()).toBe(true);
  desktopAppBannerStore.close();
  server.values = campaign("summer");
  expect(desktopAppBannerStore.isVisible).toBe(true);
  server.values = campaign("summer", false);
  expect(desktopAppBannerStore.isVisible).toBe(false);
});

it.each([
  ["of another form", { campaignId: "spring", dismissedAt: "today" }],
  ["before the time began", { campaignId: "spring", dismissedAt: -1 }],
  ["of another campaign", { campaignId: "winter", dismissedAt: 0 }],
])("passes over a stored dismissal %s", (_, stored) => {
  settings.desktopAppBannerDismissal = stored;
  server.values = campaign("spring");
  expect(desktopAppBannerStore.isVisible).toBe(true);
});
