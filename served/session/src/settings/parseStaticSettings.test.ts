/*
 * Pins down that a single malformed setting discards the rest too, while an unknown key such as
 * `news` is merely dropped and `null` is kept.
 */
import { expect, test } from "vitest";
import { parseStaticSettings } from "./parseStaticSettings.ts";

test("settings are rejected as a whole if a single one is malformed", () => {
  const settings = { editingMode: "view", logLevel: "warn", sendLimits: { burst: 3 }, renameEnabled: false };
  expect(parseStaticSettings({ ...settings, news: 1 })).toEqual(settings);
  expect(parseStaticSettings({ swMode: null, rumEnabled: null })).toEqual({ swMode: null, rumEnabled: null });
  const wrongOnes = [
    { editingMode: "edit" },
    { sendLimits: { burst: 0 } },
    { renameEnabled: "no" },
    { desktopAppBanner: { enabled: true, campaignId: " " } },
  ];
  for (const wrong of wrongOnes) {
    expect(parseStaticSettings({ ...settings, ...wrong })).toBeUndefined();
  }
  // An empty array would pass as an object whose settings are all absent, hence the parser's
  // separate array check.
  expect([parseStaticSettings([]), parseStaticSettings("")]).toEqual([undefined, undefined]);
});
