/*
 * Connects the stored developer settings with the running application. Starting loads them and
 * sets up reactions that carry changes into log recording, the auto-recovery interval and the
 * feature flags. Each served window then gets handlers that change the same settings, and a
 * reaction that sends it the new state. Starting must come before a window is served or its first
 * state is read, because both need the settings object created there.
 */
import { type Answer, devtoolsAPI, registerHandlers, releaseChannelTable } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";
import { autorun, compareStructural, reaction } from "@zorvy/signals";
import { ok } from "@zorvy/utils";
import { desktopConfig, type WindowKind } from "../../components/config/desktopConfig.ts";
import { windowNames } from "../../components/help/helpPages.ts";
import { MainLogger } from "../../services/logging/MainLogger.ts";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { DevtoolsLogCapture } from "./DevtoolsLogCapture.ts";
import { DevtoolsSettings } from "./DevtoolsSettings.ts";

/**
 * The main process's half of the developer tools. The developers' entry gives it to `startApplication`; without that
 * nothing here runs, whatever is stored.
 */
export class DeveloperTools {
  readonly #log = new DevtoolsLogCapture();
  #settings!: DevtoolsSettings;

  constructor() {
    // Attached before the settings are loaded, so that early lines reach the capture too.
    MainLogger.onLine = this.#log.capture;
  }

  /** What a window's page knows of the tools before it asks. */
  get firstState(): { enabled: boolean } {
    return { enabled: this.#settings.state.settings.enabled };
  }

  /** Puts the stored settings into force. No window is open yet. */
  async start(settings: SettingsManager): Promise<void> {
    this.#settings = new DevtoolsSettings(settings);
    await this.#settings.load();
    const stored = () => this.#settings.state.settings;
    autorun(() => this.#log.setRecording(stored().recordLogs));
    // Read before the autorun below can overwrite it, so that switching the test interval off
    // restores the usual one.
    const usualIntervalMs = autoRecoverManager.intervalMs;
    autorun(() => {
      const { enabled, recoveryInterval } = stored();
      // Both switches must be on: 5 stored seconds then give 5000 ms.
      const isTest = enabled && recoveryInterval.enabled;
      autoRecoverManager.intervalMs = isTest ? recoveryInterval.seconds * 1000 : usualIntervalMs;
    });
    // Flags are compared by content, so a change to another setting leaves the snapshot alone. The
    // immediate run supplies the first one.
    reaction(
      () => stored().featureFlags,
      (flags) => {
        featureFlagsSettings.snapshot = { flags, revision: this.#settings.state.revision };
      },
      { equals: compareStructural, fireImmediately: true },
    );
    featureFlagsSettings.change = (flag, enabled) =>
      this.#settings.change({ kind: "featureFlag", flag, enabled }, "hub");
  }

  /** Answers the tools of a window's page, and keeps them informed. */
  serve(window: Window, kind: WindowKind): void {
    const api = devtoolsAPI(window);
    const surface = windowNames[kind];
    const { deployment } = desktopConfig();
    const activeAuthEnvironment = deployment.kind === "saas" ? deployment.auth.environment : null;
    const state = () => ({ ...this.#settings.state, surface, activeAuthEnvironment });
    // Success is answered with the whole state after the change, failure with its own error.
    const stateAfter = async (work: Promise<Answer>) => {
      const done = await work;
      return done.ok ? ok(state()) : done;
    };
    registerHandlers(api, {
      Connect: (_, ok) => ok(state()),
      Change: (change) => stateAfter(this.#settings.change(change, surface)),
      Reset: () => stateAfter(this.#settings.reset()),
      SetEnabled: (enabled) => stateAfter(this.#settings.setEnabled(enabled)),
      ToggleConsole: (_, ok) => {
        window.page.toggleDevtools();
        return ok();
      },
    });
    // A page that fails to answer must not cause an unhandled rejection here.
    const stop = reaction(state, (changed) => api.Changed.ask(changed).catch(() => {}));
    window.on("closed", () => {
      // Stopped first, so that no later change is sent through a released table.
      stop();
      releaseChannelTable(api);
    });
  }
}
