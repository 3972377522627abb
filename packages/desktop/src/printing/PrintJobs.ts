import { ok } from "@zorvy/utils";
import type { PrintResult } from "./PrintFailure.ts";

/** Prints a PDF or, if it is `undefined`, the document of the window. */
export type PrintJobRunner = (pdf: Uint8Array | undefined, signal: AbortSignal) => Promise<PrintResult>;

/** Lets a window run one print job at a time. */
export class PrintJobs {
  readonly #run: PrintJobRunner;
  #active: { abort: AbortController; completion: Promise<PrintResult> } | undefined;
  #isClosed = false;

  constructor(run: PrintJobRunner) {
    this.#run = run;
  }

  /** Starts a job. If one is already running, returns its result instead. */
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

  /** Cancels the running job. Resolves when it has ended. */
  async cancel(): Promise<void> {
    this.#active?.abort.abort();
    await this.#active?.completion.catch(() => {});
  }

  /** Cancels the running job and all later ones. */
  close(): Promise<void> {
    this.#isClosed = true;
    return this.cancel();
  }
}
