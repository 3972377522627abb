import { logger } from "@zorvy/signals";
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
    logger.warn("Some fields were not closed", "model", { additional: { count: this.#ends.length } });
    this.#ends.length = 0;
  }
}
