import type { Value } from "./Value.ts";

/** What LAMBDA gives: something that can be called. A cell can't hold it. */
export class FunctionValue {
  constructor(
    /** A value that was left out is undefined. */
    readonly call: (...values: (Value | undefined)[]) => Value,
  ) {}
}
