import { Analytics, analytics } from "@zorvy/desktop-ipc";
import { Apdex, apdex, appStore, featureFlags } from "@zorvy/editor-shared";
import { FeatureFlagsStore } from "@zorvy/editor-shared/feature-flags";
import { service } from "@zorvy/signals";
import { SessionAppStore } from "../session/SessionAppStore.ts";

/** Counts nothing, as there is no main process that would take its events. */
class NoAnalytics extends Analytics {
  constructor() {
    super(null);
  }

  override count(): void {}

  override countFirst(): void {}
}

class ServedApdex extends Apdex {
  protected override readonly pageMetadata = { platform: navigator.maxTouchPoints ? "web-touch" : "web" };
}

/** Puts what every page in a browser has instead of the desktop application in the places of the services. */
export function useServedPage(): void {
  service.override(appStore, SessionAppStore);
  service.override(featureFlags, FeatureFlagsStore);
  service.override(apdex, ServedApdex);
  service.override(analytics, NoAnalytics);
}
