/** Measures the stages of an opening, in milliseconds. */
export class Stopwatch {
  readonly durations: Record<string, number> = {};

  async time<Result>(stage: string, work: () => Result | Promise<Result>): Promise<Result> {
    const start = performance.now();
    try {
      return await work();
    } finally {
      this.durations[stage] = performance.now() - start;
    }
  }
}
