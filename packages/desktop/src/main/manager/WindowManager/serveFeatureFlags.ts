import { type FeatureFlags, featureFlagsAPI, registerHandlers, releaseChannelTable } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";

/** The features that are switched on. Only developer tools switch any, and this build has none. */
export const mainFeatureFlags: FeatureFlags = { flags: [], revision: 0 };

/** Tells a window which features are switched on. */
export function serveFeatureFlags(window: Window): void {
  const api = featureFlagsAPI(window);
  registerHandlers(api, {
    Connect: (_, ok) => ok(mainFeatureFlags),
    Change: (_, __, fail) => fail("unavailable"),
  });
  window.on("closed", () => releaseChannelTable(api));
}
