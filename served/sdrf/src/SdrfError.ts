import { VError } from "@zorvy/utils";

/** What is wrong with a stream, or with the way in which it is read. */
export class SdrfError extends VError {
  override name = "SdrfError";

  constructor(message: string, additional?: Record<string, unknown>) {
    super(message, additional && { additional });
  }
}
