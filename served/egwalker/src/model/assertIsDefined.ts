import { VError } from "@zorvy/utils";

/**
 * Throws when a value that must be there is missing. All such failures have one message, so that they are counted
 * together.
 */
export function assertIsDefined<T>(
  value: T,
  message = "Expected value to be defined, but received",
): asserts value is NonNullable<T> {
  if (value === undefined || value === null) throw new VError("{message} {value}", { additional: { message, value } });
}
