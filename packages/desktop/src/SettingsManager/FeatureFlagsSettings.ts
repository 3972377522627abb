import {
  type Answer,
  type FeatureFlags,
  featureFlagsAPI,
  registerHandlers,
  releaseChannelTable,
} from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";
import { observable, reaction, service } from "@zorvy/signals";
import { err } from "@zorvy/utils";
import { logDeliveryFailure } from "../logging/logDeliveryFailure.ts";

/** Which features are switched on, in the main process and in all windows. */
export class FeatureFlagsSettings {
  @observable.ref accessor snapshot: FeatureFlags = { flags: [], revision: 0 };

  get flags(): readonly string[] {
    return this.snapshot.flags;
  }

  /** Switches a feature on or off for a window. Only developer tools can. */
  change: (flag: string, enabled: boolean) => Promise<Answer<unknown>> = async () => err("unavailable");

  /** Tells a window's page which features are switched on, now and later. */
  serve(window: Window): void {
    const api = featureFlagsAPI(window);
    registerHandlers(api, {
      Connect: (_, ok) => ok(this.snapshot),
      Change: async ({ flag, enabled }, ok) => {
        const changed = await this.change(flag, enabled);
        return changed.ok ? ok(this.snapshot) : changed;
      },
    });
    const stop = reaction(
      () => this.snapshot,
      (snapshot) => api.Changed.ask(snapshot).catch(logDeliveryFailure("Feature-flags delivery failed")),
    );
    window.on("closed", () => {
      stop();
      releaseChannelTable(api);
    });
  }
}

export const featureFlagsSettings = service(FeatureFlagsSettings);
