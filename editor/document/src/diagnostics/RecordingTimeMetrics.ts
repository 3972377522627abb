import { service, type TimeMetric, TimeMetrics, timeMetrics } from "@zorvy/signals";
import { isRecordingTimes } from "./isStorageFlagOn.ts";

/** Adds up the time spent on each kind of work, and prints the sum when the work stops. */
export class RecordingTimeMetrics extends TimeMetrics {
  readonly #timers = new Map<string, Timer>();
  #enabled = isRecordingTimes();

  get enabled(): boolean {
    return this.#enabled;
  }

  /** Applies until the window is reloaded, then the setting in the local storage applies. */
  setEnabled(enabled = true): void {
    this.#enabled = enabled;
  }

  /** Resets all sums. */
  clear(): void {
    this.#timers.clear();
  }

  override time(mark: string): TimeMetric {
    if (!this.#enabled) return super.time(mark);
    let timer = this.#timers.get(mark);
    if (!timer) this.#timers.set(mark, (timer = new Timer(mark)));
    timer.start();
    return timer;
  }
}

/** Starts printing the duration of layout and painting to the console. */
export function recordTimes() {
  return service.override(timeMetrics, RecordingTimeMetrics).as(RecordingTimeMetrics);
}

class Timer implements TimeMetric {
  #startTime: number | undefined;
  #accumulatedTime = 0;
  #callCount = 0;

  constructor(private readonly mark: string) {}

  start(): void {
    this.#callCount++;
    this.#startTime ??= performance.now();
  }

  pause(): void {
    if (this.#startTime !== undefined) this.#accumulatedTime += performance.now() - this.#startTime;
    this.#startTime = undefined;
  }

  stop(): void {
    this.pause();
    if (!this.#callCount) return;
    const calls = this.#callCount > 1 ? ` ${this.#callCount} calls` : "";
    console.log(`${this.mark}${calls}: ${Number(this.#accumulatedTime.toFixed(3))} ms`);
    this.#accumulatedTime = this.#callCount = 0;
  }
}
