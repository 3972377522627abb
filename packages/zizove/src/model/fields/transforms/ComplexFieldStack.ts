import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { ComplexFieldEnd } from "../ComplexFieldEnd.ts";

/** Brings the two ends of fields together while a document is read. That goes backwards, so ends come first. */
export class ComplexFieldStack {
  readonly #ends: ComplexFieldEnd[] = [];

  open(end: ComplexFieldEnd): ComplexFieldEnd {
    this.#ends.push(end);
    return end;
  }

  /** The end of the field whose beginning was met. */
  close(): ComplexFieldEnd | undefined {
    return this.#ends.pop();
  }

  /** Ends the story. Ends without a beginning stay in the file, but end nothing. */
  cleanup(): void {
    if (!this.#ends.length) return;
    const error = new VError("One or more complexFields were not closed", { additional: { count: this.#ends.length } });
    logger.warn("Unclosed complexField received", "model", { error });
    this.#ends.length = 0;
  }
}
