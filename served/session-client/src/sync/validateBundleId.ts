import { VError } from "@zorvy/utils";

/** Thrown if the server returns an impossible bundle number. */
export class InvalidBundleIdError extends VError {
  override name = "InvalidBundleIdError";
}

/** Returns a valid bundle number; the first is 1. `place` describes where the value was found, for the error. */
export function validateBundleId(value: unknown, place: string): number {
  if (Number.isSafeInteger(value) && (value as number) > 0) return value as number;
  throw new InvalidBundleIdError(`Invalid bundle id in ${place}`, { additional: { value } });
}
