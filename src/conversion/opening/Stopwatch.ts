/** Measures the stages of opening a file in milliseconds, and collects other numbers about it. */
export class Stopwatch {
  readonly dimensions: Record<string, number | boolean> = {};
  /** The total time that has been assigned to stages. */
  #accounted = 0;

  /**
   * Starts a stage and returns the function that ends it. The times of repeated stages are added up. The time of a
   * stage inside another one only counts for the inner one.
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
