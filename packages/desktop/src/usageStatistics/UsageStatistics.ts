import { DocumentKind } from "@zorvy/constants";
import { type PageWindow, registerHandlers, tallyoAPI } from "@zorvy/desktop-ipc";
import { logger, service } from "@zorvy/signals";
import { desktopConfig, type WindowKind } from "../config/desktopConfig.ts";
import type { AnalyticsCounter } from "../config/ProductAddresses.ts";
import type { MetricsIdentity } from "../SettingsManager/MetricsIdentity.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { OfflineOpenCounter } from "./OfflineOpenCounter.ts";
import { reportLaunch } from "./reportLaunch.ts";
import { TallyoTransport } from "./TallyoTransport.ts";

/**
 * Counts how the application is used. Only active in the cloud-connected edition with a counter; all others send
 * nothing.
 */
export class UsageStatistics {
  /** The id of the signed-in account, which is added to events. */
  accountId: string | undefined;
  #counting: { counter: AnalyticsCounter; identity: MetricsIdentity; offlineOpens: OfflineOpenCounter } | undefined;

  /** Called before the first window. Sends nothing yet. */
  prepare(settings: SettingsManager): void {
    const { deployment } = desktopConfig();
    const counter = deployment.kind === "saas" && deployment.counter;
    if (!counter) return;
    this.#counting = { counter, identity: settings.metrics, offlineOpens: new OfflineOpenCounter(counter, settings) };
  }

  /** Reports the launch and the counts of earlier runs, after the first window is ready. */
  start(): void {
    if (!this.#counting) return;
    const { counter, identity, offlineOpens } = this.#counting;
    offlineOpens.start();
    reportLaunch(counter, identity).catch((error) => {
      logger.warn("Failed to report the application launch", "desktop", { error });
    });
  }

  /** Forwards the usage events of a renderer. */
  serve(window: PageWindow, kind: WindowKind): void {
    const transport = this.#counting && new TallyoTransport(this.#counting.counter, this.#counting.identity, kind);
    registerHandlers(tallyoAPI(window), {
      Event: (segments, ok) => {
        void transport?.send(segments, this.accountId);
        return ok();
      },
    });
  }

  /** Counts the opening of a file. */
  recordOpen(kind: DocumentKind): void {
    void this.#counting?.offlineOpens.recordOpen(kind === DocumentKind.XLS ? "SE" : "PGR");
  }

  async stop(): Promise<void> {
    await this.#counting?.offlineOpens.stop();
  }
}

export const usageStatistics = service(UsageStatistics);
