import { event, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

export type ApdexStatus = "satisfied" | "tolerating" | "frustrated" | "error";
type Metadata = Readonly<Record<string, string | number | undefined>>;

/** What an editor expects of its own speed. */
export interface ApdexConfig {
  /** How many milliseconds each event may take and still satisfy, by its key. */
  thresholds: Readonly<Record<string, number>>;
  /** What is told of the document with every event. */
  metadata(): Metadata;
  /** Calls back once, when the user sees what has changed. */
  subscribeAfterRender(callback: () => void): void;
}

/** An event for a client that collects timings. */
export interface PerformanceEvent {
  name: string;
  params: Metadata;
  /** Missing for one that only says that something has happened. */
  duration?: number;
}

/** Rates how long the user has waited. Nothing leaves the page unless a server's page listens to `reported`. */
export class Apdex {
  readonly reported = event<PerformanceEvent>();
  /** What is told of the page with every event, besides what its editor says. */
  protected readonly pageMetadata: Metadata = {};
  /** When the user has last asked for something, since `followInput` was called. */
  #inputAt = 0;
  #config: ApdexConfig | undefined;

  registerApdexConfig(config: ApdexConfig): void {
    this.#config = config;
  }

  /** Rates something that began at `start`, on the page's clock, as soon as it has been painted. */
  reportAfterRender(eventKey: string, start: number, details?: Metadata): void {
    this.#registered.subscribeAfterRender(() => this.report(eventKey, performance.now() - start, { details }));
  }

  /** Rates what the user has asked for last, as soon as it has been painted. */
  reportInputAfterRender(eventKey: string, details?: Metadata): void {
    this.reportAfterRender(eventKey, this.#inputAt, details);
  }

  /** Does the same with what shows in the page's elements, and not in what the editor paints. */
  reportInputAfterFrame(eventKey: string): void {
    const start = this.#inputAt;
    requestAnimationFrame(() => this.report(eventKey, performance.now() - start));
  }

  /** Returns the function that ends it. */
  followInput(): () => void {
    const ended = new AbortController();
    const options = { capture: true, signal: ended.signal };
    for (const type of ["keydown", "click", "compositionend"])
      window.addEventListener(type, ({ timeStamp }) => (this.#inputAt = timeStamp), options);
    return () => ended.abort();
  }

  /** Rates something that is over. `details` are told of this event only. */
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

  /** Says that something has happened, without a time. */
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
