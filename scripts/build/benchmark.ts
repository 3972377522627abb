/** One timed task. The median of its rounds must stay under the limit, in milliseconds. */
export interface Benchmark<Input = any> {
  name: string;
  limit: number;
  /** What the limit counts, if not milliseconds. */
  unit?: string;
  rounds?: number;
  /** Makes the input of one round; not timed. */
  prepare?: () => Input | Promise<Input>;
  /** A number that it returns counts instead of the time it took. */
  run: (input: Input) => unknown;
}
