import { logger } from "@zorvy/signals";
import { toError, unwrap } from "@zorvy/utils";
import type { AnalyticsCounter } from "../config/ProductAddresses.ts";
import { NetworkSystem } from "../network/NetworkSystem.ts";
import type { AppType, OfflineOpenBatch } from "../SettingsManager/OfflineOpenCountStore.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { sendTallyoHit } from "./tallyoHit.ts";

const FLUSH_PERIOD_MS = 30_000;
const SAME_WARNING_AFTER_MS = 300_000;

/** Counts documents that are opened without a network, and reports them when the network is back. */
export class OfflineOpenCounter {
  readonly #counter: AnalyticsCounter;
  readonly #settings: SettingsManager;
  readonly #stop = new AbortController();
  #flushing: Promise<void> | undefined;
  /** A batch that was received, but is still stored on the disk. */
  #deliveredBatchId: string | undefined;
  #timer: NodeJS.Timeout | undefined;
  #lastWarning: { message: string; time: number } | undefined;

  constructor(counter: AnalyticsCounter, settings: SettingsManager) {
    this.#counter = counter;
    this.#settings = settings;
  }

  start(): void {
    const flushAndWait = (delay: number) => {
      void this.flush();
      this.#timer = setTimeout(flushAndWait, delay, FLUSH_PERIOD_MS).unref();
    };
    // A random delay, as the machines of an office are often started together.
    flushAndWait(Math.random() * FLUSH_PERIOD_MS);
  }

  async recordOpen(appType: AppType): Promise<void> {
    if (this.#stop.signal.aborted || NetworkSystem.isOnline()) return;
    const counted = await this.#settings.offlineOpens.increment(appType);
    if (!counted.ok) this.#warn(counted.error);
  }

  /** Reports all counts. Calls during a report return the same promise. */
  flush(): Promise<void> {
    this.#flushing ??= this.#flushCounts()
      .catch((error) => this.#warn(error))
      .finally(() => {
        this.#flushing = undefined;
      });
    return this.#flushing;
  }

  /** Doesn't wait for the counter: an unfinished batch is sent again by the next run. */
  async stop(): Promise<void> {
    this.#stop.abort();
    clearTimeout(this.#timer);
    await this.#flushing;
  }

  async #flushCounts(): Promise<void> {
    const { metrics, offlineOpens } = this.#settings;
    const handled = new Set<AppType>();
    while (!this.#stop.signal.aborted && NetworkSystem.isOnline()) {
      const clientId = await metrics.getOrCreateClientId();
      const batch = unwrap(await offlineOpens.prepareBatch(clientId, handled), (error) => error);
      if (!batch) break;
      // A batch stays stored until the counter has confirmed it. Its id prevents it from being counted twice.
      if (batch.batchId !== this.#deliveredBatchId && !(await this.#send(batch))) return;
      this.#deliveredBatchId = batch.batchId;
      handled.add(batch.appType);
      unwrap(await offlineOpens.clearBatch(batch.batchId), (error) => error);
    }
    this.#lastWarning = undefined;
  }

  #send({ batchId, clientId, appType, count }: OfflineOpenBatch): Promise<boolean> {
    const Offline = { Document_open_count: { batchId, installationId: clientId, count } };
    const pageUrl = `${this.#counter.webOrigin}/desktop/offline-usage`;
    const hit = { clientId, isPageView: true, pageUrl, params: { Desktop: { [appType]: { Offline } } } };
    return sendTallyoHit(this.#counter, hit, this.#stop.signal);
  }

  #warn(error: unknown): void {
    const warning = { message: toError(error).message, time: Date.now() };
    const last = this.#lastWarning;
    if (last?.message === warning.message && warning.time - last.time < SAME_WARNING_AFTER_MS) return;
    this.#lastWarning = warning;
    logger.warn("Offline document count operation failed", "desktop", { error });
  }
}
