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

/** The enabled features, in the main process and in all windows. */
export class FeatureFlagsSettings {
  @observable.ref accessor snapshot: FeatureFlags = { flags: [], revision: 0 };

  get flags(): readonly string[] {
    return this.snapshot.flags;
  }

  /** Enables or disables a feature. Only available with the developer tools. */
  change: (flag: string, enabled: boolean) => Promise<Answer<unknown>> = async () => err("unavailable");

  /** Sends a renderer the enabled features, and their changes. */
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
