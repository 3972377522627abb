/*
 * Puts browser versions of four services in the places of the defaults, with analytics that
 * discard every count.
 */
import { Analytics, analytics } from "@zorvy/desktop-ipc";
import { Apdex, apdex, appStore, featureFlags } from "@zorvy/editor-shared";
import { FeatureFlagsStore } from "@zorvy/editor-shared/feature-flags";
import { service } from "@zorvy/signals";
import { SessionAppStore } from "../session/SessionAppStore.ts";

/** Counts nothing, because there is no main process that would receive the events. */
class NoAnalytics extends Analytics {
  constructor() {
    // There is no main process to connect to, so the base class gets `null`.
    super(null);
  }

  override count(): void {}

  override countFirst(): void {}
}

class ServedApdex extends Apdex {
  /**
   * With `maxTouchPoints` at 0 the platform is “web”; with 5 it is “web-touch”.
   */
  protected override readonly pageMetadata = { platform: navigator.maxTouchPoints ? "web-touch" : "web" };
}

export function setUpWebPage(): void {
  service.override(appStore, SessionAppStore);
  service.override(featureFlags, FeatureFlagsStore);
  service.override(apdex, ServedApdex);
  service.override(analytics, NoAnalytics);
}
