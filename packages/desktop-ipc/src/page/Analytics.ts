import { analyticsHoldBuffer, logger, service } from "@zorvy/signals";
import { toResult } from "@zorvy/utils";
import { type TallyoChannels, tallyoChannels } from "../tables/tallyoChannels.ts";
import { bindPageTable } from "./bindPageTable.ts";

/**
 * Sends usage events of a renderer to the main process, which decides whether to report them. An event is a path of
 * fixed words: it never contains file names, paths or text.
 */
export class Analytics {
  readonly #api: TallyoChannels | null;
  readonly #buffer = analyticsHoldBuffer((segments: string[]) => void this.#relayTallyoEvent(segments), {
    maxPending: 200,
    timeoutMs: 30_000,
  });

  /** `api` is `null` without a main process. */
  constructor(api: TallyoChannels | null = bindPageTable(tallyoChannels())) {
    this.#api = api;
  }

  count(segments: string[]): void {
    this.#buffer.push(segments);
  }

  /** Queues events until the returned function is called. */
  hold(): () => void {
    return this.#buffer.hold();
  }

  /** Sends an event immediately, before the queued ones. */
  countFirst(segments: string[]): void {
    void this.#relayTallyoEvent(segments);
  }

  async #relayTallyoEvent(segments: string[]): Promise<void> {
    const additional = { segments: segments.length };
    if (!this.#api) {
      logger.warn("Tallyo relay is unavailable in this window", "desktop", { additional });
      return;
    }
    const asked = await toResult(this.#api.Event.ask(segments));
    if (!asked.ok) {
      logger.warn("Tallyo event was lost: the main process had no handler for this window", "desktop", { additional });
    } else if (!asked.payload.ok) {
      logger.warn("Tallyo event was rejected by the main process", "desktop", {
        additional: { ...additional, error: asked.payload.error },
      });
    }
  }
}

export const analytics = service(Analytics);
