import { VError } from "./VError.ts";

/** Throws when something that the code relies on does not hold. */
export function assert(condition: unknown, message = "Asserts truly value"): asserts condition {
  if (!condition) throw new VError(message);
}

export function assertString(value: unknown, message = "Expected string"): asserts value is string {
  if (typeof value !== "string") throw new TypeError(message);
}

/** Throws when a value that must be there is missing; the values 0, "" and `false` are there. */
export function assertIsDefined<T>(
  value: T,
  message = "Expected value to be defined, but received",
): asserts value is NonNullable<T> {
  if (value === undefined || value === null) throw new VError(`${message} {value}`, { additional: { value } });
}
