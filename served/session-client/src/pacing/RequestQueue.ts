import { devTraceStyled, Initable, reaction } from "@zorvy/signals";
import { startTimer, VError } from "@zorvy/utils";
import { TransientNetworkError } from "../errors/NetworkError.ts";
import { isAdmitted, type PageState, type RequestAccess } from "./PageState.ts";

/** What a new request means for those of its kind that still wait: with "takeLatest" it takes their place. */
export type QueueStrategy = "sequential" | "takeLatest";

/** One call that waits for its turn. */
export interface QueuedCall {
  /** The name of the operation, for developers. */
  readonly name: string;
  /** The kind of request, for "takeLatest". */
  readonly queueId: string;
  readonly strategy: QueueStrategy;
  readonly access: RequestAccess;
  readonly signal: AbortSignal | undefined;
  readonly run: () => Promise<unknown>;
  readonly resolve: (value: unknown) => void;
  readonly reject: (reason: unknown) => void;
  /** How often it is tried again after a failure that may pass. */
  retryCount: number;
  /** The wait before the next attempt, which grows from one to the next. */
  timeout: number;
  /** How long all its further waits may take together. */
  maxElapsedMs: number;
}

const MAX_TIMEOUT = 3000;
const GROWTH_FACTOR = 1.5;
const JITTER_RATIO = 0.2;
const TRACE_SOURCE = "requestQueueService";

/**
 * Holds requests back until the page's state admits them, and repeats those that fail for a passing reason. What is
 * admitted starts at once, beside whatever else is running.
 */
export class RequestQueue extends Initable {
  readonly #page: PageState;
  #waiting: QueuedCall[] = [];
  /** The calls that wait for another attempt, and what stops their timers. */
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

  /** Starts all requests that the page's state admits now, the newest first. */
  start(): void {
    const admitted: QueuedCall[] = [];
    this.#waiting = this.#waiting.filter((call) => {
      if (!isAdmitted(this.#page, call.access)) return true;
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
      // Repeated now, an older request would undo what a newer one of its kind has done.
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

  /** Whether nobody waits for the call any more; it is rejected then, whatever has come of it. */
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
