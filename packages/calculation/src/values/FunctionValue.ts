import type { Value } from "./Value.ts";

/** What LAMBDA gives: something that can be called. A cell can't hold it. */
export class FunctionValue {
  constructor(
    readonly parameterCount: number,
    readonly call: (...values: Value[]) => Value,
  ) {}
}
