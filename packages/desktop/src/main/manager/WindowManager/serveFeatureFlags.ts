import { featureFlagsAPI, registerHandlers, releaseChannelTable } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";

/** Tells a window which features are switched on. Only developer tools switch any, and this build has none. */
export function serveFeatureFlags(window: Window): void {
  const api = featureFlagsAPI(window);
  registerHandlers(api, {
    Connect: (_, ok) => ok({ flags: [], revision: 0 }),
    Change: (_, __, fail) => fail("unavailable"),
  });
  window.on("closed", () => releaseChannelTable(api));
}
