/*
 * Connects the stored developer settings to the parts of the main process that they control, and
 * answers the developer tools of each window. `start` must run before windows are served: it loads
 * the settings and sets up reactions that apply later changes at once, except for the account
 * environment, which is chosen once. `serve` then registers the handlers of a window and pushes
 * every new state to it, so all windows follow the same settings.
 */
import { DocumentKind } from "@zorvy/constants";
import { joinBytes, writePackage } from "@zorvy/core-contracts";
import {
  type Answer,
  type EndpointHandlers,
  type InitialState,
  registerHandlers,
  releaseChannelTable,
} from "@zorvy/desktop-ipc";
import {
  type DevtoolsChannels,
  type DevtoolsSettingsData,
  type Diagnostics,
  devtoolsAPI,
} from "@zorvy/desktop-ipc/devtools";
import type { Window } from "@zorvy/desktop-shell";
import { autorun, compareStructural, logger, reaction } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { bindDesktopConfig, type DesktopConfig, desktopConfig, type WindowKind } from "../config/desktopConfig.ts";
import { windowNames } from "../help/helpPages.ts";
import { logDeliveryFailure } from "../logging/logDeliveryFailure.ts";
import { MainLogger } from "../logging/MainLogger.ts";
import { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import type { Updater } from "../UpdateManager/Updater.ts";
import type { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import type { WindowDevtools } from "../WindowManager/WindowDevtools.ts";
import type { WindowManager } from "../WindowManager/WindowManager.ts";
import { DesktopMaintenance } from "./DesktopMaintenance.ts";
import { DevtoolsLogCapture } from "./DevtoolsLogCapture.ts";
import { DevtoolsSettings } from "./DevtoolsSettings.ts";

type Handlers = EndpointHandlers<DevtoolsChannels>;

/** Returns the deployment of an environment, or throws if the build doesn't have it. */
type DeploymentFor = (environment: "production" | "testing") => DesktopConfig["deployment"];

/**
 * The developer tools in the main process. The entry point for developers passes them to `startApplication`. Without
 * that, they are disabled whatever the settings say.
 */
export class DeveloperTools implements WindowDevtools {
  /** Set by `start`. */
  settings!: DevtoolsSettings;
  readonly #deploymentFor: DeploymentFor | undefined;
  readonly #log = new DevtoolsLogCapture();
  #maintenance!: DesktopMaintenance;
  #windows!: WindowManager;
  #opener!: DocumentOpener;

  constructor(deploymentFor?: DeploymentFor) {
    this.#deploymentFor = deploymentFor;
    // Capture begins before the settings are loaded, so that lines from the start aren't missed.
    // `start` then tells the capture whether to record, and a refusal discards them.
    MainLogger.onLine = this.#log.capture;
    MainLogger.shown = "everything";
  }

  /**
   * Reads the current state on every call, so switching the tools on or off needs no new handlers.
   */
  get #isEnabled(): boolean {
    return this.settings.state.settings.enabled;
  }

  /** The state of the tools that a renderer gets with its window. */
  get firstState(): InitialState["devtools"] {
    return { enabled: this.#isEnabled, tickets: desktopConfig().addresses?.tickets };
  }

  /** Applies the stored settings. Called before any window is open. */
  async start(
    settings: SettingsManager,
    windows: WindowManager,
    opener: DocumentOpener,
    updater: Updater,
  ): Promise<void> {
    this.#windows = windows;
    windows.tools = this;
    this.#opener = opener;
    this.#maintenance = new DesktopMaintenance(settings, updater);
    this.settings = new DevtoolsSettings(settings);
    // Everything below reads the loaded settings, so it has to wait for them.
    await this.settings.load();
    const stored = () => this.settings.state.settings;
    // Runs outside any reaction: an environment chosen later applies from the next start.
    this.#chooseAccounts(stored().authEnvironment);
    autorun(() => this.#log.setRecording(stored().recordLogs));
    // Has to be read before the `autorun` below overwrites it, or the usual interval couldn't be
    // restored. With the test interval on and set to 5 seconds, copies are due every 5000 ms.
    // Disabling either the interval or the tools as a whole brings the usual value back.
    const usualIntervalMs = autoRecoverManager.intervalMs;
    autorun(() => {
      const { enabled, recoveryInterval } = stored();
      const isTest = enabled && recoveryInterval.enabled;
      autoRecoverManager.intervalMs = isTest ? recoveryInterval.seconds * 1000 : usualIntervalMs;
    });
    // Fires at once to hand over the stored flags. The structural comparison keeps the snapshot as
    // it is when a change of other settings leaves the flags equal.
    reaction(
      () => stored().featureFlags,
      (flags) => {
        featureFlagsSettings.snapshot = { flags, revision: this.settings.state.revision };
      },
      { equals: compareStructural, fireImmediately: true },
    );
    // A flag changed from here goes through the settings like any other change, and reaches the
    // snapshot by the reaction above.
    featureFlagsSettings.change = (flag, enabled) =>
      this.settings.change({ kind: "featureFlag", flag, enabled }, "hub");
  }

  /** Selects the account environment that the developer has chosen, for the whole run. */
  #chooseAccounts(environment: DevtoolsSettingsData["authEnvironment"]): void {
    const config = desktopConfig();
    // The configuration stays as built if nothing was chosen, the entry point gave no
    // `deploymentFor`, or the deployment isn't "saas" and so has no environment to swap.
    if (!environment || !this.#deploymentFor || config.deployment.kind !== "saas") return;
    try {
      // `deploymentFor` throws before anything is bound, so a failure leaves the previous
      // configuration in force.
      bindDesktopConfig({ ...config, deployment: this.#deploymentFor(environment) });
    } catch (error) {
      logger.warn("This build can't sign in where the developer wants", "desktop", { error });
    }
  }

  /** Handles requests of a renderer's developer tools, and sends them changes. */
  serve(window: Window, kind: WindowKind): void {
    const api = devtoolsAPI(window);
    const surface = windowNames[kind];
    const { deployment } = desktopConfig();
    // Read once per window, since the environment doesn't change during a run.
    const activeAuthEnvironment = deployment.kind === "saas" ? deployment.auth.environment : null;
    const state = () => ({ ...this.settings.state, surface, activeAuthEnvironment });
    // Answers a successful change with the whole new state, and a failed one with its own error.
    const stateAfter = async (work: Promise<Answer>) => {
      const done = await work;
      return done.ok ? ok(state()) : done;
    };
    // These work even while the tools are disabled. Otherwise `SetEnabled` could never turn them
    // on.
    registerHandlers(api, {
      Connect: (_, ok) => ok(state()),
      Change: (change) => stateAfter(this.settings.change(change, surface)),
      Reset: () => stateAfter(this.settings.reset()),
      SetEnabled: (enabled) => stateAfter(this.settings.setEnabled(enabled)),
      ToggleConsole: (_, ok) => {
        window.page.toggleDevtools();
        return ok();
      },
    });
    registerHandlers(
      api,
      this.#whileEnabled({
        ...this.#diagnosticsHandlers(window),
        // The generator is spread into an array first, so the whole package is in memory before it
        // is joined.
        PackParts: (parts, ok) => ok(joinBytes([...writePackage(parts, () => undefined)])),
        // If the package holds another kind of document, the opened window detects that.
        OpenPackage: (data, ok) => this.#opener.openEmpty(kind === "landing" ? DocumentKind.DOC : kind, data).then(ok),
      }),
    );
    // Also reports changes made in other windows. A failed delivery is logged, and doesn't affect
    // the settings.
    const stop = reaction(state, (changed) =>
      api.Changed.ask(changed).catch(logDeliveryFailure("DevTools delivery failed")),
    );
    // The reaction stops first, so no change is sent through a released channel table.
    window.on("closed", () => {
      stop();
      releaseChannelTable(api);
    });
  }

  #diagnosticsHandlers(window: Window): Handlers {
    // `after` is the sequence number of the last line that the reader has. The metrics are null
    // for a window that isn't an editor's.
    const read = (after: number): Answer<Diagnostics> => {
      const editor = this.#windows.editors.find((candidate) => candidate.window === window);
      return ok({ ...this.#log.read(after), metrics: editor?.document.openMetrics ?? null });
    };
    return {
      ReadDiagnostics: read,
      // Reading from 0 returns the emptied log at once, together with its new generation.
      ClearDiagnostics: () => {
        this.#log.clear();
        return read(0);
      },
      GetDesktopStatus: async (_, ok) => ok(await this.#maintenance.status()),
      OpenDesktopDirectory: (kind) => this.#maintenance.openFolder(kind),
      // `resetIntro` already returns an `Answer`, while `reset` returns a plain word that needs
      // `ok`. A cancelled reset is therefore a successful answer.
      MaintainDesktop: async (action, ok) =>
        action === "reset-intro" ? this.#maintenance.resetIntro() : ok(await this.#maintenance.reset(action, window)),
    };
  }

  /** Makes handlers fail while the tools are disabled. */
  #whileEnabled(handlers: Handlers): Handlers {
    // The check is made at each request and not at registration, so a window opened earlier loses
    // or gains these handlers as soon as the setting changes.
    const guarded = Object.entries(handlers).map(([name, handler]) => [
      name,
      (...request: Parameters<typeof handler>) =>
        this.#isEnabled ? (handler as (...request: unknown[]) => Answer)(...request) : err("unavailable"),
    ]);
    return Object.fromEntries(guarded);
  }
}
