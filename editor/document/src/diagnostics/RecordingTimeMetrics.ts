import { service, type TimeMetric, TimeMetrics, timeMetrics } from "@zorvy/signals";

/** Adds up the spans of each kind of work, and prints the sum when the work stops. */
export class RecordingTimeMetrics extends TimeMetrics {
  readonly #timers = new Map<string, Timer>();

  override time(mark: string): TimeMetric {
    let timer = this.#timers.get(mark);
    if (!timer) this.#timers.set(mark, (timer = new Timer(mark)));
    timer.start();
    return timer;
  }
}

/** From now on, the console tells how long the layout and the painting take. */
export function recordTimes(): void {
  service.override(timeMetrics, RecordingTimeMetrics);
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
