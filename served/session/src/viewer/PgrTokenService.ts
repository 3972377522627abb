import { Destroyable, logger } from "@zorvy/signals";
import { startTimer, VError, withTimeout } from "@zorvy/utils";
import * as v from "valibot";

const REQUEST_LIMIT = 45_000;
/** How long before its end a token is replaced, if it lives that long. */
const REFRESH_MARGIN = 300_000;
const SHORTEST_DELAY = 30_000;

const pgrToken = v.object({
  token: v.pipe(v.string(), v.nonEmpty()),
  expiresAt: v.optional(v.union([v.string(), v.number()])),
});

/** Holds the token that the viewer's host gives to the page, and has a new one before it runs out. */
export class PgrTokenService extends Destroyable {
  token = "";
  readonly #askHost: () => Promise<unknown> | undefined;
  #request: Promise<void> | undefined;
  #cancelRefresh = () => {};

  constructor(askHost: () => Promise<unknown> | undefined) {
    super();
    this.#askHost = askHost;
    this.onDestroy(() => this.#cancelRefresh());
  }

  /** Everybody who asks meanwhile waits for the same token. */
  refresh(): Promise<void> {
    return (this.#request ??= this.#fetch().finally(() => (this.#request = undefined)));
  }

  async #fetch(): Promise<void> {
    const late = () => new VError("PGR token request timed out");
    const answer = await withTimeout(Promise.resolve(this.#askHost()), REQUEST_LIMIT, late);
    const { success, output } = v.safeParse(pgrToken, answer);
    if (!success) throw new VError("PGR host returned no usable token");
    this.token = output.token;
    this.#schedule(output.expiresAt);
  }

  #schedule(expiresAt: string | number | undefined): void {
    this.#cancelRefresh();
    if (this.destroyed) return;
    const remaining = expiresAt === undefined ? Number.NaN : new Date(expiresAt).getTime() - Date.now();
    const delay = remaining > REFRESH_MARGIN ? remaining - REFRESH_MARGIN : remaining / 2;
    // The next request that is refused gets a new one.
    if (delay >= SHORTEST_DELAY) this.#cancelRefresh = startTimer(() => void this.#refreshInBackground(), delay);
    else logger.warn("PGR token isn't refreshed ahead of time", "auth", { additional: { expiresAt, remaining } });
  }

  async #refreshInBackground(): Promise<void> {
    try {
      await this.refresh();
    } catch (error) {
      logger.warn("PGR token refresh failed after document was loaded", "auth", { error });
      if (!this.destroyed) this.#cancelRefresh = startTimer(() => void this.#refreshInBackground(), SHORTEST_DELAY);
    }
  }
}
