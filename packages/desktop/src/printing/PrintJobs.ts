import { ok } from "@zorvy/utils";
import type { PrintResult } from "./PrintFailure.ts";

/** Prints a PDF or, without one, the window's document. */
export type PrintJobRunner = (pdf: Uint8Array | undefined, signal: AbortSignal) => Promise<PrintResult>;

/** Lets a window print one thing at a time. */
export class PrintJobs {
  readonly #run: PrintJobRunner;
  #active: { abort: AbortController; completion: Promise<PrintResult> } | undefined;
  #isClosed = false;

  constructor(run: PrintJobRunner) {
    this.#run = run;
  }

  /** Whoever asks while a job runs gets the outcome of that one. */
  async print(pdf?: Uint8Array): Promise<PrintResult> {
    if (this.#isClosed) return ok("cancelled");
    if (!this.#active) {
      const abort = new AbortController();
      const completion = Promise.resolve()
        .then(() => this.#run(pdf, abort.signal))
        .finally(() => {
          this.#active = undefined;
        });
      this.#active = { abort, completion };
    }
    return this.#active.completion;
  }

  /** Settles when nothing is left of the running job. */
  async cancel(): Promise<void> {
    this.#active?.abort.abort();
    await this.#active?.completion.catch(() => {});
  }

  /** Cancels the running job, and all that are asked for later. */
  close(): Promise<void> {
    this.#isClosed = true;
    return this.cancel();
  }
}
