import { apdex } from "@zorvy/editor-shared";
import { EventEmitter, Initable, service } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";

interface Params {
  readonly [name: string]: unknown;
  /** Checked just before the event is reported. */
  readonly isCancelled?: () => boolean;
}

/**
 * An event in the web page. `value` is its time or its duration, both in milliseconds. Times start with the request for
 * the web page.
 */
export interface RumEvent {
  readonly metricName: string;
  readonly value: number;
  readonly params: Params | undefined;
}

const BUFFER_SIZE = 20;
const KEPT_OF_FULL_BUFFER = 10;

/**
 * Reports the performance of the web page to scripts that the operator of the server has added to it, as `Lm.Rum`.
 * Doesn't send any data itself. The server's settings can disable it.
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

  /** Returns the times of all events with this name. */
  getTimeMarks(name: string): readonly number[] {
    return this.#times.get(name) ?? [];
  }

  /**
   * Reports an event at a time, by default the current one, and adds a mark to the browser's performance entries unless
   * `isUnmarked`.
   */
  sendTimeMark(name: string, time = this.getTime(), isUnmarked = false, params?: Params): void {
    if (!this.#isEnabled) return;
    if (!isUnmarked) performance.mark(time ? `${name}: ${time}` : name);
    if (params?.isCancelled?.()) return;
    this.#times.set(name, [...this.getTimeMarks(name), time]);
    this.#timeEmitter.emit(name, time);
    this.#emit({ metricName: name, value: time, params });
  }

  /** Reports an event that has just ended, with its duration. */
  sendDelta(name: string, duration: number, params?: Params, { originalEndTime: end = this.getTime() } = {}): void {
    if (!this.#isEnabled || params?.isCancelled?.()) return;
    this.#emit({ metricName: name, value: duration, params: { ...params, start: end - duration, end } });
  }

  /** Calls `listener` with the time of each later event with this name. Returns a function that stops this. */
  on(name: string, listener: (time: number) => void): () => void {
    return this.#timeEmitter.subscribe(name, listener);
  }

  /**
   * Calls `listener` with each later event with this name, including those with a duration. Returns a function that
   * stops this.
   */
  subscribe(name: string, listener: (event: RumEvent) => void): () => void {
    return this.#emitter.subscribe(name, listener);
  }

  /** Returns the earlier events with these names, as far as they are still buffered. */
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
