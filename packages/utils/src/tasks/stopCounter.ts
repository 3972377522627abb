/** What made a counter ask for a pause. */
export type StopReport = {
  operationCount: number;
  /** The time since the first operation after the last stop; 0 without a time limit. */
  elapsedMilliseconds: number;
  reason: "count" | "time";
};

export type StopCounterOptions = {
  maximumDurationMilliseconds?: number;
  observeStop?: (report: StopReport) => void;
};

/**
 * Tells a long task when to pause. After each unit of work the task calls `incStopCounter` and yields when that returns
 * `true`. One counter serves all parts of a task, so that many small parts don't add up to a long stretch.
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
    // A count of 0 never divides, so that only the time limit stops.
    if (this.counter % this.stopOnceAtCount === 0) return this.stop(elapsed, "count");
    if (limit !== undefined && elapsed >= limit) return this.stop(elapsed, "time");
    return false;
  }

  private stop(elapsedMilliseconds: number, reason: StopReport["reason"]): true {
    try {
      this.options.observeStop?.({ operationCount: this.counter, elapsedMilliseconds, reason });
    } catch {
      // An observer only watches; its failure is not the task's.
    }
    this.counter = 0;
    this.start = undefined;
    return true;
  }
}

/** Makes a counter that stops at every so many operations, and also after a time when the options set one. */
export function stopCounter(stopOnceAtCount = 1000, options: StopCounterOptions = {}): StopCounter {
  return new StopCounter(stopOnceAtCount, options);
}
