import { event, Initable, reaction } from "@zorvy/signals";
import { type Resolvers, startTimer, VError, withResolvers } from "@zorvy/utils";

/** The limits for sending. `burst` must be at least 1, and `requestsPerSecond` greater than 0. */
export interface SendPace {
  readonly requestsPerSecond: number;
  /** The number of requests that can be sent at once after a pause. */
  readonly burst: number;
  /** The minimum time between two cursor positions. */
  readonly cursorIntervalMs: number;
  /** The time after which a cursor position takes precedence over all other requests. */
  readonly cursorGuaranteeMs: number;
  readonly maxQueuedEvents: number;
  /** The first pause after the server has refused a request because of its rate limit. It doubles each time. */
  readonly rateLimitBackoffMs: number;
  readonly rateLimitBackoffMaxMs: number;
}

export const defaultSendPace: SendPace = {
  requestsPerSecond: 10,
  burst: 10,
  cursorIntervalMs: 200,
  cursorGuaranteeMs: 2000,
  maxQueuedEvents: 50,
  rateLimitBackoffMs: 1000,
  rateLimitBackoffMaxMs: 30_000,
};

/** Bundles use the channel "update", all other messages "relay". The server limits them separately. */
export type SendChannel = "update" | "relay";
export type SendKind = "update" | "event" | "cursor";
export type SendOutcome = "queued" | "admitted" | "coalesced" | "overflow" | "rateLimited" | "reset";

export interface SendObservation {
  readonly kind: SendKind;
  readonly outcome: SendOutcome;
  /** The time that the request has waited. */
  readonly waitMs: number;
}

interface Waiter extends Resolvers<void> {
  readonly kind: Exclude<SendKind, "cursor">;
  readonly queuedAt: number;
}

interface PendingCursor extends Resolvers<unknown> {
  send: () => unknown;
  readonly queuedAt: number;
}

/** Thrown if a message can't be queued because too many are waiting. */
export class SendOverflowError extends VError {
  override name = "SendOverflowError";
}

/**
 * Decides when a web page may send bundles, messages and cursor positions, so that it respects the server's rate
 * limits. Only the latest cursor position is sent.
 */
export class SendScheduler extends Initable {
  readonly onObservation = event<SendObservation>();
  readonly #getPace: () => SendPace;
  readonly #getSessionId: () => unknown;
  #tokens: number;
  #refilledAt = Date.now();
  #queue: Waiter[] = [];
  #cursor: PendingCursor | undefined;
  #lastCursorAt = Number.NEGATIVE_INFINITY;
  #cooldownUntil: Record<SendChannel, number> = { update: 0, relay: 0 };
  #strikes: Record<SendChannel, number> = { update: 0, relay: 0 };
  #stopTimer: (() => void) | undefined;

  /** Both functions read observable state. A new pace applies immediately, and a new session resets the scheduler. */
  constructor(getPace: () => SendPace, getSessionId: () => unknown) {
    super();
    this.#getPace = getPace;
    this.#getSessionId = getSessionId;
    this.#tokens = getPace().burst;
  }

  override init(): void {
    super.init();
    reaction(this.#getSessionId, () => this.reset());
    reaction(this.#getPace, () => this.#pump());
    this.onDestroy(() => this.reset());
  }

  /** Resolves when the caller may send. */
  acquire(kind: "update" | "event"): Promise<void> {
    const events = this.#queue.filter((waiter) => waiter.kind === "event").length;
    if (kind === "event" && events >= this.#getPace().maxQueuedEvents) {
      this.#report(kind, "overflow");
      return Promise.reject(new SendOverflowError("Too many messages wait to be sent"));
    }
    const waiter: Waiter = { kind, queuedAt: Date.now(), ...withResolvers() };
    this.#queue.push(waiter);
    this.#report(kind, "queued");
    this.#pump();
    return waiter.promise;
  }

  /**
   * Sends a cursor position as soon as the limits allow, unless a later one replaces it. Resolves with the result of
   * the one that was sent.
   */
  scheduleCursor<Result>(send: () => Result | Promise<Result>): Promise<Result> {
    const pending = this.#cursor;
    if (pending) {
      pending.send = send;
      this.#report("cursor", "coalesced", pending.queuedAt);
      return pending.promise as Promise<Result>;
    }
    const cursor: PendingCursor = { send, queuedAt: Date.now(), ...withResolvers<unknown>() };
    this.#cursor = cursor;
    this.#report("cursor", "queued");
    this.#pump();
    return cursor.promise as Promise<Result>;
  }

  /** Call this when the server has refused a request because of its rate limit. Returns how long the channel pauses. */
  reportRateLimited(channel: SendChannel): number {
    const { rateLimitBackoffMs, rateLimitBackoffMaxMs } = this.#getPace();
    const delay = Math.min(rateLimitBackoffMs * 2 ** this.#strikes[channel]++, rateLimitBackoffMaxMs);
    this.#report(channel === "update" ? "update" : "event", "rateLimited");
    this.#cooldownUntil[channel] = Math.max(this.#cooldownUntil[channel], Date.now() + delay);
    this.#pump();
    return delay;
  }

  reportSuccess(channel: SendChannel): void {
    this.#strikes[channel] = 0;
  }

  /** Rejects all waiting requests and resets the limits. */
  reset(): void {
    this.#stopTimer?.();
    const queue = this.#queue;
    const cursor = this.#cursor;
    this.#queue = [];
    this.#cursor = undefined;
    this.#tokens = this.#getPace().burst;
    this.#refilledAt = Date.now();
    this.#lastCursorAt = Number.NEGATIVE_INFINITY;
    this.#cooldownUntil = { update: 0, relay: 0 };
    this.#strikes = { update: 0, relay: 0 };
    for (const { kind, queuedAt, reject } of queue) {
      this.#report(kind, "reset", queuedAt);
      reject(new VError("Send scheduler reset"));
    }
    if (!cursor) return;
    this.#report("cursor", "reset", cursor.queuedAt);
    cursor.reject(new VError("Send scheduler reset"));
  }

  #pump(): void {
    this.#refill();
    while (this.#tokens >= 1) {
      const now = Date.now();
      const waiter = this.#queue.find(({ kind }) => this.#cooldownUntil[channelOf(kind)] <= now);
      const cursor = this.#cursor && this.#cursorReadyAt() <= now ? this.#cursor : undefined;
      if (!waiter && !cursor) break;
      this.#tokens--;
      const isOverdue = now - this.#lastCursorAt >= this.#getPace().cursorGuaranteeMs;
      if (cursor && (!waiter || isOverdue)) this.#admitCursor(cursor);
      else this.#admit(waiter!);
    }
    this.#armTimer();
  }

  #refill(): void {
    const { requestsPerSecond, burst } = this.#getPace();
    const now = Date.now();
    this.#tokens = Math.min(burst, this.#tokens + ((now - this.#refilledAt) * requestsPerSecond) / 1000);
    this.#refilledAt = now;
  }

  #admit(waiter: Waiter): void {
    this.#queue.splice(this.#queue.indexOf(waiter), 1);
    this.#report(waiter.kind, "admitted", waiter.queuedAt);
    waiter.resolve();
  }

  #admitCursor({ send, queuedAt, resolve }: PendingCursor): void {
    this.#cursor = undefined;
    this.#lastCursorAt = Date.now();
    this.#report("cursor", "admitted", queuedAt);
    resolve(new Promise((settle) => settle(send())));
  }

  #cursorReadyAt(): number {
    return Math.max(this.#lastCursorAt + this.#getPace().cursorIntervalMs, this.#cooldownUntil.relay);
  }

  #armTimer(): void {
    this.#stopTimer?.();
    const candidates = this.#queue.map(({ kind }) => this.#cooldownUntil[channelOf(kind)]);
    if (this.#cursor) candidates.push(this.#cursorReadyAt());
    if (!candidates.length) return;
    const now = Date.now();
    const tokenAt = now + ((1 - this.#tokens) * 1000) / this.#getPace().requestsPerSecond;
    const delay = Math.ceil(Math.max(tokenAt, Math.min(...candidates)) - now);
    this.#stopTimer = startTimer(() => this.#pump(), Math.max(delay, 1));
  }

  #report(kind: SendKind, outcome: SendOutcome, queuedAt = Date.now()): void {
    this.onObservation.fire({ kind, outcome, waitMs: Math.max(Date.now() - queuedAt, 0) });
  }
}

function channelOf(kind: Waiter["kind"]): SendChannel {
  return kind === "update" ? "update" : "relay";
}
