import { fillMessage } from "@zorvy/utils";
import type { SdrfError } from "../SdrfError.ts";

/** Returns the message of the error that `run` throws, with its details. */
export function errorMessageOf(run: () => unknown): string {
  try {
    run();
  } catch (error) {
    return fillMessage((error as SdrfError).message, (error as SdrfError).additional);
  }
  return "none";
}
