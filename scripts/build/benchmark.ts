/** A timed task. The median of its rounds must stay below the limit, in milliseconds. */
export interface Benchmark<Input = any> {
  name: string;
  limit: number;
  /** The unit of the limit. Default: milliseconds. */
  unit?: string;
  rounds?: number;
  /** Creates the input of one round. Not timed. */
  prepare?: () => Input | Promise<Input>;
  /** If the result is a number, it is used instead of the duration. */
  run: (input: Input) => unknown;
}
