import { devTraceStyled, Initable, reaction } from "@zorvy/signals";
import { startTimer, VError } from "@zorvy/utils";
import { TransientNetworkError } from "../errors/NetworkError.ts";
import { canSendRequest, type PageState, type RequestAccess } from "./PageState.ts";

/** "takeLatest" replaces waiting requests with the same `queueId`. */
export type QueueStrategy = "sequential" | "takeLatest";

/** A request in the queue. */
export interface QueuedCall {
  /** The name of the method, for traces. */
  readonly name: string;
  /** Groups requests for "takeLatest". */
  readonly queueId: string;
  readonly strategy: QueueStrategy;
  readonly access: RequestAccess;
  readonly signal: AbortSignal | undefined;
  readonly run: () => Promise<unknown>;
  readonly resolve: (value: unknown) => void;
  readonly reject: (reason: unknown) => void;
  /** The remaining number of retries. */
  retryCount: number;
  /** The delay before the next retry, which increases each time. */
  timeout: number;
  /** The remaining total delay for retries. */
  maxElapsedMs: number;
}

const MAX_TIMEOUT = 3000;
const GROWTH_FACTOR = 1.5;
const JITTER_RATIO = 0.2;
const TRACE_SOURCE = "requestQueueService";

/**
 * Queues requests until the state of the web page allows them, and retries them after temporary failures. Allowed
 * requests run in parallel.
 */
export class RequestQueue extends Initable {
  readonly #page: PageState;
  #waiting: QueuedCall[] = [];
  /** The calls that wait for a retry, with the functions that cancel their timers. */
  readonly #retries = new Map<QueuedCall, () => void>();
  readonly #latest = new Map<string, QueuedCall>();

  constructor(page: PageState) {
    super();
    this.#page = page;
  }

  override init(): void {
    super.init();
    reaction(
      () => [this.#page.lifecyclePhase, this.#page.restrictions],
      () => this.start(),
    );
    this.onDestroy(() => this.cancelPendingRequests());
  }

  addRequest(call: QueuedCall): void {
    if (call.strategy === "takeLatest" && !call.signal?.aborted && this.active) {
      const pending = [...this.#waiting, ...this.#retries.keys()];
      for (const older of pending) if (older.queueId === call.queueId) this.#drop(older, cancelled());
      this.#latest.set(call.queueId, call);
    }
    this.#enqueue(call);
  }

  cancelRequest(call: QueuedCall): void {
    this.#drop(call, call.signal?.aborted ? call.signal.reason : cancelled());
  }

  /** Starts all requests that are allowed now, the latest first. */
  start(): void {
    const admitted: QueuedCall[] = [];
    this.#waiting = this.#waiting.filter((call) => {
      if (!canSendRequest(this.#page, call.access)) return true;
      admitted.push(call);
      return false;
    });
    for (const { name } of this.#waiting) devTraceStyled(TRACE_SOURCE, `processGlobalQueue.skip ${name}`);
    for (const call of admitted.reverse()) void this.#run(call);
  }

  cancelPendingRequests(): void {
    for (const call of [...this.#waiting, ...this.#retries.keys()]) this.#drop(call, destroyed());
  }

  #enqueue(call: QueuedCall): void {
    if (this.#isOver(call)) return;
    this.#waiting.push(call);
    const ids = this.#waiting.map(({ queueId }) => queueId);
    devTraceStyled(TRACE_SOURCE, `addRequest ${call.name}`, ids);
    this.start();
  }

  async #run(call: QueuedCall): Promise<void> {
    if (this.#isOver(call)) return;
    devTraceStyled(TRACE_SOURCE, `processGlobalQueue.request ${call.name}`);
    try {
      const result = await call.run();
      if (this.#isOver(call)) return;
      this.#forget(call);
      call.resolve(result);
    } catch (failure) {
      if (this.#isOver(call)) return;
      if (failure instanceof TransientNetworkError) this.#retryLater(call, failure);
      else this.#drop(call, failure);
    }
  }

  #retryLater(call: QueuedCall, failure: TransientNetworkError): void {
    const delay = Math.round(Math.min(call.timeout, MAX_TIMEOUT) * (1 - JITTER_RATIO * Math.random()));
    if (call.strategy === "takeLatest" && this.#latest.get(call.queueId) !== call) {
      // Retrying an older request would override the effect of a newer one.
      this.#drop(call, cancelled());
    } else if (call.retryCount === 0 || delay > call.maxElapsedMs) {
      devTraceStyled(TRACE_SOURCE, `retries exhausted: ${call.name}`);
      this.#drop(call, failure);
    } else {
      call.retryCount--;
      call.maxElapsedMs -= delay;
      call.timeout *= GROWTH_FACTOR;
      const retry = () => {
        this.#retries.delete(call);
        this.#enqueue(call);
      };
      this.#retries.set(call, startTimer(retry, delay));
    }
  }

  /** Whether the call was aborted or the queue destroyed. Rejects the call in that case. */
  #isOver(call: QueuedCall): boolean {
    if (call.signal?.aborted) this.cancelRequest(call);
    else if (this.destroyed) this.#drop(call, destroyed());
    return call.signal?.aborted || this.destroyed;
  }

  #drop(call: QueuedCall, reason: unknown): void {
    this.#forget(call);
    call.reject(reason);
  }

  #forget(call: QueuedCall): void {
    this.#waiting = this.#waiting.filter((other) => other !== call);
    this.#retries.get(call)?.();
    this.#retries.delete(call);
    if (this.#latest.get(call.queueId) === call) this.#latest.delete(call.queueId);
  }
}

const cancelled = () => new VError("Request cancelled");
const destroyed = () => new VError("Request queue destroyed");
