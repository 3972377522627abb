import { fillMessage } from "@zorvy/utils";
import type { SdrfError } from "../SdrfError.ts";

/** What a reader says of why it has failed. */
export function failureOf(run: () => unknown): string {
  try {
    run();
  } catch (error) {
    return fillMessage((error as SdrfError).message, (error as SdrfError).additional);
  }
  return "none";
}
