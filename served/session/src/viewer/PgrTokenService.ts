import { Destroyable, event, logger } from "@zorvy/signals";
import { startTimer, VError, withTimeout } from "@zorvy/utils";
import * as v from "valibot";
import { BridgeError } from "../hostFrame/BridgeError.ts";

const REQUEST_LIMIT = 45_000;
/** How long before its expiry a token is renewed, if it is valid for longer than that. */
const REFRESH_MARGIN = 300_000;
const MIN_REFRESH_DELAY = 30_000;

const pgrToken = v.object({
  token: v.pipe(v.string(), v.nonEmpty()),
  expiresAt: v.optional(v.union([v.string(), v.number()])),
});
type PgrToken = v.InferOutput<typeof pgrToken>;

/** Thrown if the host's response contains no valid token. */
export class PgrTokenError extends VError {
  constructor(
    message: string,
    readonly code: "timeout" | "invalid-token",
    additional?: Record<string, unknown>,
  ) {
    super(message, { additional });
  }
}

/** Stores the token that the viewer's host provides, and renews it before it expires. */
export class PgrTokenService extends Destroyable {
  token = "";
  /** Fired when the host provides no token, with the error. */
  readonly onFailure = event<unknown>();
  readonly #askHost: () => Promise<unknown> | undefined;
  #request: Promise<void> | undefined;
  #cancelRefresh = () => {};

  constructor(askHost: () => Promise<unknown> | undefined) {
    super();
    this.#askHost = askHost;
    this.onDestroy(() => this.#cancelRefresh());
  }

  /** Concurrent calls share one request. */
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
      if (!this.destroyed) this.#refreshLater(MIN_REFRESH_DELAY);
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

/**
 * Returns the delay before a token is renewed. Returns `undefined` if it expires too soon or its expiry is invalid;
 * then it is renewed after a request has been refused.
 */
function refreshDelay(expiresAt: string | number): number | undefined {
  const clientNow = Date.now();
  const remainingMs = new Date(expiresAt).getTime() - clientNow;
  const delay = remainingMs > REFRESH_MARGIN ? remainingMs - REFRESH_MARGIN : remainingMs / 2;
  if (delay >= MIN_REFRESH_DELAY) return delay;
  const reason = Number.isNaN(delay)
    ? "Unparsable PGR token expiresAt"
    : "PGR token expires too soon to schedule refresh";
  logger.warn(reason, "auth", { additional: { expiresAt, clientNow, remainingMs } });
  return undefined;
}

/** Returns details for the log: what the host has reported about the failure, and its cause in one word. */
export function describeTokenFailure(error: unknown): Record<string, unknown> {
  const { type: kind, details } = error instanceof BridgeError ? error : {};
  const { statusCode, permanent, pollAttempts, elapsedMs } = Object(details);
  const cause = kind ?? (error instanceof PgrTokenError ? error.code : (Object(error).name ?? "unknown"));
  return { statusCode, permanent, pollAttempts, elapsedMs, kind, cause };
}
