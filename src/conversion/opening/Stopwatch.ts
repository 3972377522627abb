/** Measures the stages of an opening in milliseconds, and keeps what else there is to say of it. */
export class Stopwatch {
  readonly dimensions: Record<string, number | boolean> = {};
  /** All time that has been put down to a stage. */
  #accounted = 0;

  /**
   * Begins a stage and returns the function that ends it. One that runs several times adds up. The time of a stage
   * within another counts for the inner one only.
   */
  readonly begin = (stage: string): (() => void) => {
    const start = performance.now() - this.#accounted;
    return () => {
      const duration = performance.now() - this.#accounted - start;
      this.#accounted += duration;
      this.add(stage, duration);
    };
  };

  async time<Result>(stage: string, work: () => Result | Promise<Result>): Promise<Result> {
    const end = this.begin(stage);
    try {
      return await work();
    } finally {
      end();
    }
  }

  note(facts: Readonly<Record<string, number | boolean>>): void {
    Object.assign(this.dimensions, facts);
  }

  add(stage: string, duration: number): void {
    this.dimensions[stage] = Number(this.dimensions[stage] ?? 0) + duration;
  }
}
