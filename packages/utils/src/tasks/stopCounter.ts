/** The state of a counter when it requested a pause. */
export type StopReport = {
  operationCount: number;
  /** The time since the first operation after the last pause; 0 without a time limit. */
  elapsedMilliseconds: number;
  reason: "count" | "time";
};

export type StopCounterOptions = {
  maximumDurationMilliseconds?: number;
  observeStop?: (report: StopReport) => void;
};

/**
 * Decides when a long task pauses. The task calls `incStopCounter` after each unit of work, and yields if that returns
 * `true`. All parts of a task share one counter, so that many short parts don't add up to a long block.
 */
export class StopCounter {
  counter = 0;
  private start: number | undefined;

  constructor(
    public stopOnceAtCount: number,
    private readonly options: StopCounterOptions,
  ) {}

  incStopCounter(): boolean {
    const limit = this.options.maximumDurationMilliseconds;
    let elapsed = 0;
    if (limit !== undefined) {
      const now = performance.now();
      this.start ??= now;
      elapsed = now - this.start;
    }
    this.counter++;
    // With a limit of 0, the remainder is NaN, so only the time limit applies.
    if (this.counter % this.stopOnceAtCount === 0) return this.stop(elapsed, "count");
    if (limit !== undefined && elapsed >= limit) return this.stop(elapsed, "time");
    return false;
  }

  private stop(elapsedMilliseconds: number, reason: StopReport["reason"]): true {
    try {
      this.options.observeStop?.({ operationCount: this.counter, elapsedMilliseconds, reason });
    } catch {
      // An error of the observer must not fail the task.
    }
    this.counter = 0;
    this.start = undefined;
    return true;
  }
}

/**
 * Creates a counter that requests a pause after every `stopOnceAtCount` operations, and after the time limit in
 * `options`, if any.
 */
export function stopCounter(stopOnceAtCount = 1000, options: StopCounterOptions = {}): StopCounter {
  return new StopCounter(stopOnceAtCount, options);
}
