import type { ViewerStatus } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { slowOpeningNotice } from "../session/SlowOpeningNotice.ts";

/** The intervals for polling how far the server has prepared a file. Tests shorten them. */
export const viewerPolling = { interval: 1000, limit: 300_000, failures: 5 };

/** The reason why there is no document to show. The host can show a "degraded" one in another way. */
export type PreparationFailure = "timeout" | "failures" | "forbidden" | "degraded";

/** Waits until the viewer's server has prepared the file. */
export class PgrStatusPoller {
  readonly #ask: () => Promise<ViewerStatus>;
  readonly #signal: AbortSignal;

  /** All methods reject with the signal's reason when it is aborted. */
  constructor(ask: () => Promise<ViewerStatus>, signal: AbortSignal) {
    this.#ask = ask;
    this.#signal = signal;
  }

  /** Resolves with `undefined` when the document can be loaded, and otherwise with the reason why it can't. */
  async waitSnapshot(): Promise<PreparationFailure | undefined> {
    const { opening } = slowOpeningNotice;
    const status = await this.#poll(({ transformator }) => {
      const isPending = transformator === "IN_PROGRESS";
      if (isPending) slowOpeningNotice.reportPending(opening);
      return !isPending;
    });
    slowOpeningNotice.complete(opening);
    if (typeof status === "string") return status;
    if (status.transformator === "READY") return undefined;
    const { transformator, source } = status;
    logger.warn("PGR snapshot is not available", "service", { additional: { transformator, source } });
    return transformator === "FORBIDDEN" ? "forbidden" : "degraded";
  }

  /** Resolves with whether there is a PDF file to print. */
  async waitPrint(): Promise<boolean> {
    const status = await this.#poll(({ print }) => print !== "IN_PROGRESS");
    return typeof status !== "string" && status.print === "READY";
  }

  async #poll(isFinal: (status: ViewerStatus) => boolean): Promise<ViewerStatus | "timeout" | "failures"> {
    const deadline = Date.now() + viewerPolling.limit;
    for (let failures = 0; Date.now() < deadline; await sleep(viewerPolling.interval, this.#signal)) {
      try {
        const status = await this.#ask();
        if (isFinal(status)) return status;
        failures = 0;
      } catch (error) {
        this.#signal.throwIfAborted();
        failures++;
        logger.warn("PGR status poll attempt failed", "network", { error, additional: { failures } });
        if (failures === viewerPolling.failures) return "failures";
      }
    }
    logger.error("PGR processing did not finish in time", "service");
    return "timeout";
  }
}
