import { hasErrorCode } from "@zorvy/utils";

/** For the `catch` of a system call to which a missing file is no failure. */
export function ignoreMissing(error: unknown): undefined {
  if (!hasErrorCode(error, "ENOENT")) throw error;
}
