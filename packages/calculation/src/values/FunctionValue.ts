import type { Value } from "./Value.ts";

/** The result of LAMBDA, which can be called. It can't be the value of a cell. */
export class FunctionValue {
  constructor(
    /** An omitted argument is `undefined`. */
    readonly call: (...values: (Value | undefined)[]) => Value,
  ) {}
}
