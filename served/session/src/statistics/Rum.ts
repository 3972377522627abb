import { apdex } from "@zorvy/editor-shared";
import { EventEmitter, Initable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";

interface Params {
  readonly [name: string]: unknown;
  /** Says at the last moment whether the event counts. */
  readonly isCancelled?: () => boolean;
}

/**
 * Something that has happened in the page, or how long it has taken. Times are milliseconds since the page was asked
 * for.
 */
export interface RumEvent {
  readonly metricName: string;
  readonly value: number;
  readonly params: Params | undefined;
}

const BUFFER_SIZE = 20;
const KEPT_OF_FULL_BUFFER = 10;

/**
 * Tells scripts that the operator of the server has put into its pages how these run, as `Lm.Rum`. It sends nothing
 * itself, and it is silent where the server's settings want that.
 */
export class Rum extends Initable {
  readonly version = "6.3.10";
  readonly #times = new Map<string, number[]>();
  readonly #buffers = new Map<string, RumEvent[]>();
  readonly #timeEmitter = new EventEmitter<Record<string, [time: number]>>();
  readonly #emitter = new EventEmitter<Record<string, [event: RumEvent]>>();

  override init(): void {
    super.init();
    const page = globalThis as { Lm?: { Rum?: Rum } };
    if (page.Lm?.Rum) throw new VError("Rum: interface is already defined");
    page.Lm = { ...page.Lm, Rum: this };
    this.onDestroy(() => {
      delete page.Lm!.Rum;
    });
    apdex.reported(({ name, params, duration }) => {
      if (duration) this.sendDelta(name, duration, params);
      else this.sendTimeMark(name, undefined, false, params);
    });
  }

  getTime(): number {
    return performance.now();
  }

  /** When an event has happened, each time. */
  getTimeMarks(name: string): readonly number[] {
    return this.#times.get(name) ?? [];
  }

  /** Something happens now, or has happened at a time. The browser's own record gets a mark of it, too. */
  sendTimeMark(name: string, time = this.getTime(), isUnmarked = false, params?: Params): void {
    if (!this.#isEnabled) return;
    if (!isUnmarked) performance.mark(time ? `${name}: ${time}` : name);
    if (params?.isCancelled?.()) return;
    this.#times.set(name, [...this.getTimeMarks(name), time]);
    this.#timeEmitter.emit(name, time);
    this.#emit({ metricName: name, value: time, params });
  }

  /** Something is over that has taken so long. */
  sendDelta(name: string, duration: number, params?: Params, { originalEndTime: end = this.getTime() } = {}): void {
    if (!this.#isEnabled || params?.isCancelled?.()) return;
    this.#emit({ metricName: name, value: duration, params: { ...params, start: end - duration, end } });
  }

  /** Hears the time of every later event of a name. Returns the function that ends it. */
  on(name: string, listener: (time: number) => void): () => void {
    return this.#timeEmitter.subscribe(name, listener);
  }

  /** Hears every later event of a name with all that is said of it, also one that has taken time. */
  subscribe(name: string, listener: (event: RumEvent) => void): () => void {
    return this.#emitter.subscribe(name, listener);
  }

  /** What was said before anybody subscribed, as far as it is kept. */
  getBufferedEvents(names: readonly string[]): readonly RumEvent[] {
    return names.flatMap((name) => this.#buffers.get(name) ?? []);
  }

  get #isEnabled(): boolean {
    return staticSettingsStore.values.rumEnabled !== false;
  }

  #emit(event: RumEvent): void {
    const { metricName } = event;
    const buffer = [...this.getBufferedEvents([metricName]), event];
    this.#buffers.set(metricName, buffer.length > BUFFER_SIZE ? buffer.slice(0, KEPT_OF_FULL_BUFFER) : buffer);
    this.#emitter.emit(metricName, event);
  }
}

export const rum = service(Rum);
