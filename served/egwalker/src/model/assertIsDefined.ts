import { VError } from "@zorvy/utils";

/** Throws if a value is missing. All these errors have the same message, so that they are counted together. */
export function assertIsDefined<T>(
  value: T,
  message = "Expected value to be defined, but received",
): asserts value is NonNullable<T> {
  if (value === undefined || value === null) throw new VError("{message} {value}", { additional: { message, value } });
}
