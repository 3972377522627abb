import { event, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

export type ApdexStatus = "satisfied" | "tolerating" | "frustrated" | "error";
type Metadata = Readonly<Record<string, string | number | undefined>>;

/** The expected response times of an editor. */
export interface ApdexConfig {
  /** The maximum duration in milliseconds that still counts as satisfying, by event key. */
  thresholds: Readonly<Record<string, number>>;
  /** Returns information about the document that is added to every event. */
  metadata(): Metadata;
  /** Calls back once, after the next painting. */
  subscribeAfterRender(callback: () => void): void;
}

/** An event for a client that collects timings. */
export interface PerformanceEvent {
  name: string;
  params: Metadata;
  /** `undefined` for an event without a duration. */
  duration?: number;
}

/** Measures how long the user has to wait. Nothing is sent unless a server's page subscribes to `reported`. */
export class Apdex {
  readonly reported = event<PerformanceEvent>();
  /** Information that is added to every event, in addition to `metadata`. */
  protected readonly pageMetadata: Metadata = {};
  /** The time of the user's last input, since `followInput` was called. */
  #inputAt = 0;
  #config: ApdexConfig | undefined;

  registerApdexConfig(config: ApdexConfig): void {
    this.#config = config;
  }

  /** Reports the time from `start` until the next painting. `start` is relative to `performance.timeOrigin`. */
  reportAfterRender(eventKey: string, start: number, details?: Metadata): void {
    this.#registered.subscribeAfterRender(() => this.report(eventKey, performance.now() - start, { details }));
  }

  /** Reports the time from the user's last input until the next painting. */
  reportInputAfterRender(eventKey: string, details?: Metadata): void {
    this.reportAfterRender(eventKey, this.#inputAt, details);
  }

  /** Like `reportInputAfterRender`, for changes in DOM elements instead of the painted document. */
  reportInputAfterFrame(eventKey: string): void {
    const start = this.#inputAt;
    requestAnimationFrame(() => this.report(eventKey, performance.now() - start));
  }

  /** Starts to record the time of input. Returns a function that stops it. */
  followInput(): () => void {
    const ended = new AbortController();
    const options = { capture: true, signal: ended.signal };
    for (const type of ["keydown", "click", "compositionend"])
      window.addEventListener(type, ({ timeStamp }) => (this.#inputAt = timeStamp), options);
    return () => ended.abort();
  }

  /** Reports the duration of something that has finished. `details` are only added to this event. */
  report(eventKey: string, duration: number, { succeeded = true, details = {} as Metadata } = {}): void {
    const { thresholds, metadata } = this.#registered;
    const status = classifyApdex(succeeded, duration, thresholds[eventKey] ?? Number.POSITIVE_INFINITY);
    const pairs = Object.entries<Metadata[string]>({ status, ...this.pageMetadata, ...metadata(), ...details })
      .filter(([, value]) => value !== undefined && value !== "")
      .map(([key, value]) => [`apdex-${key.replace(/[A-Z]/g, "-$&").toLowerCase()}`, value] as const);
    const params = {
      ...Object.fromEntries(pairs.map(([key, value]) => [`-${key}`, value])),
      "-additional": encodeURIComponent(JSON.stringify(Object.fromEntries(pairs))),
    };
    this.reported.fire({ name: `apdex.${eventKey}`, params, ...(duration > 0 && { duration }) });
  }

  /** Reports an event without a duration. */
  announce(name: string): void {
    this.reported.fire({ name, params: this.#registered.metadata() });
  }

  get #registered(): ApdexConfig {
    if (!this.#config) throw new VError("APDEX config not registered. Call registerApdexConfig() first.");
    return this.#config;
  }
}

export const apdex = service(Apdex);

function classifyApdex(succeeded: boolean, duration: number, threshold: number): ApdexStatus {
  if (!succeeded) return "error";
  if (duration <= threshold) return "satisfied";
  return duration > 4 * threshold ? "frustrated" : "tolerating";
}
