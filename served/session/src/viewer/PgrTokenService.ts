import { Destroyable, event, logger } from "@zorvy/signals";
import { startTimer, VError, withTimeout } from "@zorvy/utils";
import * as v from "valibot";
import { BridgeError } from "../hostFrame/BridgeError.ts";

const REQUEST_LIMIT = 45_000;
/** How long before its end a token is replaced, if it lives that long. */
const REFRESH_MARGIN = 300_000;
const SHORTEST_DELAY = 30_000;

const pgrToken = v.object({
  token: v.pipe(v.string(), v.nonEmpty()),
  expiresAt: v.optional(v.union([v.string(), v.number()])),
});
type PgrToken = v.InferOutput<typeof pgrToken>;

/** Why the host's answer is no token. */
export class PgrTokenError extends VError {
  constructor(
    message: string,
    readonly code: "timeout" | "invalid-token",
    additional?: Record<string, unknown>,
  ) {
    super(message, { additional });
  }
}

/** Holds the token that the viewer's host gives to the page, and has a new one before it runs out. */
export class PgrTokenService extends Destroyable {
  token = "";
  /** The host gives none, and this is why. */
  readonly onFailure = event<unknown>();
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
    return (this.#request ??= this.#fetch()
      .catch((error) => {
        if (!this.destroyed) this.onFailure.fire(error);
        throw error;
      })
      .finally(() => (this.#request = undefined)));
  }

  applyToken({ token, expiresAt }: PgrToken): void {
    this.token = token;
    this.#cancelRefresh();
    const delay = expiresAt === undefined ? undefined : refreshDelay(expiresAt);
    if (expiresAt === undefined) logger.info("PGR token has no expiresAt, proactive refresh is off", "auth");
    if (delay !== undefined) this.#refreshLater(delay);
  }

  async refreshInBackground(): Promise<void> {
    try {
      await this.refresh();
    } catch {
      if (!this.destroyed) this.#refreshLater(SHORTEST_DELAY);
    }
  }

  async #fetch(): Promise<void> {
    const late = () => new PgrTokenError("PGR token request timed out", "timeout");
    const answer = await withTimeout(Promise.resolve(this.#askHost()), REQUEST_LIMIT, late);
    if (this.destroyed) return;
    const { success, output } = v.safeParse(pgrToken, answer);
    if (success) return this.applyToken(output);
    const type = typeof Object(answer).token;
    throw new PgrTokenError("PGR host returned no usable token", "invalid-token", { type });
  }

  #refreshLater(delay: number): void {
    this.#cancelRefresh = startTimer(() => void this.refreshInBackground(), delay);
  }
}

/** After how long a token is replaced. The next request that is refused gets a new one where it isn't. */
function refreshDelay(expiresAt: string | number): number | undefined {
  const clientNow = Date.now();
  const remainingMs = new Date(expiresAt).getTime() - clientNow;
  const delay = remainingMs > REFRESH_MARGIN ? remainingMs - REFRESH_MARGIN : remainingMs / 2;
  if (delay >= SHORTEST_DELAY) return delay;
  const reason = Number.isNaN(delay)
    ? "Unparsable PGR token expiresAt"
    : "PGR token expires too soon to schedule refresh";
  logger.warn(reason, "auth", { additional: { expiresAt, clientNow, remainingMs } });
  return undefined;
}

/** What the host has said of its failure to get a token, and in one word why there is none. */
export function describeTokenFailure(error: unknown): Record<string, unknown> {
  const { type: kind, details } = error instanceof BridgeError ? error : {};
  const { statusCode, permanent, pollAttempts, elapsedMs } = Object(details);
  const cause = kind ?? (error instanceof PgrTokenError ? error.code : (Object(error).name ?? "unknown"));
  return { statusCode, permanent, pollAttempts, elapsedMs, kind, cause };
}
