import { hasErrorCode } from "@zorvy/utils";

/** Handles an error of a system call, for callers to whom a missing file is no failure. */
export function ignoreMissing(error: unknown): undefined {
  if (!hasErrorCode(error, "ENOENT")) throw error;
}
