import { analyticsHoldBuffer, logger, service } from "@zorvy/signals";
import { toResult } from "@zorvy/utils";
import { type TallyoChannels, tallyoChannels } from "../tables/tallyoChannels.ts";
import { bindPageTable } from "./bindPageTable.ts";

/**
 * Hands what the user does in a page to the main process, which decides whether anybody hears of it. An event is a path
 * of fixed words: never a file's name, a path or text.
 */
export class Analytics {
  readonly #api: TallyoChannels | null;
  readonly #buffer = analyticsHoldBuffer((segments: string[]) => void this.#relayTallyoEvent(segments), {
    maxPending: 200,
    timeoutMs: 30_000,
  });

  /** `api` is null in a page without a main process. */
  constructor(api: TallyoChannels | null = bindPageTable(tallyoChannels())) {
    this.#api = api;
  }

  count(segments: string[]): void {
    this.#buffer.push(segments);
  }

  /** Lets events wait until the returned function is called. */
  hold(): () => void {
    return this.#buffer.hold();
  }

  /** Counts an event ahead of those that wait. */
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
