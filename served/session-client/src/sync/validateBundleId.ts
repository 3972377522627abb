import { VError } from "@zorvy/utils";

/** The server numbers its bundles in a way that can't be. */
export class InvalidBundleIdError extends VError {
  override name = "InvalidBundleIdError";
}

/** Returns the number of a bundle, which its server counts from 1 on. `place` says where it was found. */
export function validateBundleId(value: unknown, place: string): number {
  if (Number.isSafeInteger(value) && (value as number) > 0) return value as number;
  throw new InvalidBundleIdError(`Invalid bundle id in ${place}`, { additional: { value } });
}
