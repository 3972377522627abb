import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { ComplexFieldEnd } from "../ComplexFieldEnd.ts";

/** Connects the two markers of fields while a document is read. Text is read backwards, so end markers come first. */
export class ComplexFieldStack {
  readonly #ends: ComplexFieldEnd[] = [];

  open(end: ComplexFieldEnd): ComplexFieldEnd {
    this.#ends.push(end);
    return end;
  }

  /** Returns the end marker for the start marker that was just read. */
  close(): ComplexFieldEnd | undefined {
    return this.#ends.pop();
  }

  /**
   * Must be called at the end of each separate text, such as a header. End markers without a start marker remain in the
   * document, but have no effect.
   */
  cleanup(): void {
    if (!this.#ends.length) return;
    const error = new VError("One or more complexFields were not closed", { additional: { count: this.#ends.length } });
    logger.warn("Unclosed complexField received", "model", { error });
    this.#ends.length = 0;
  }
}
