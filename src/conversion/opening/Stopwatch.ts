/** Measures the stages of an opening in milliseconds, and keeps count of what there is to do. */
export class Stopwatch {
  readonly dimensions: Record<string, number> = {};
  /** All time that has been put down to a stage. */
  #accounted = 0;

  /** A stage that runs several times adds up. The time of a stage within another counts for the inner one only. */
  async time<Result>(stage: string, work: () => Result | Promise<Result>): Promise<Result> {
    const start = performance.now() - this.#accounted;
    try {
      return await work();
    } finally {
      const duration = performance.now() - this.#accounted - start;
      this.#accounted += duration;
      this.add(stage, duration);
    }
  }

  add(name: string, amount: number): void {
    this.dimensions[name] = (this.dimensions[name] ?? 0) + amount;
  }
}
