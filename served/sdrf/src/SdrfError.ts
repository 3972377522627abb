import { VError } from "@zorvy/utils";

/** Thrown if a stream is malformed, or its reader is used incorrectly. */
export class SdrfError extends VError {
  override name = "SdrfError";

  constructor(message: string, additional?: Record<string, unknown>) {
    super(message, additional && { additional });
  }
}
