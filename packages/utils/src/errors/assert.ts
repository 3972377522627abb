/*
 * Runtime checks that throw on failure and otherwise narrow the type of the checked value for the
 * code after the call.
 */
import { VError } from "./VError.ts";

export function assert(condition: unknown, message = "Asserts truly value"): asserts condition {
  if (!condition) throw new VError(message);
}

export function assertString(value: unknown, message = "Expected string"): asserts value is string {
  if (typeof value !== "string") throw new TypeError(message);
}

/** Throws if a value is `undefined` or `null`. */
export function assertIsDefined<T>(
  value: T,
  message = "Expected value to be defined, but received",
): asserts value is NonNullable<T> {
  // The second `{value}` has no `$`, so it stays in the message as a placeholder that `toString`
  // fills from `additional`.
  if (value === undefined || value === null) throw new VError(`${message} {value}`, { additional: { value } });
}
