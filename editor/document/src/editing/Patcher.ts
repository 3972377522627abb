import { VError } from "@zorvy/utils";

/** Applies the operations of a change and records the inverse of each. */
export class Patcher<Op> {
  #applier: ((op: Op) => Op) | undefined;
  #preProcessor: ((patcher: this) => void) | undefined;
  #isPreProcessing = false;
  #isPreProcessed = false;
  #apply: Op[] = [];
  #rollback: Op[] = [];

  /** `applier` executes an operation and returns its inverse. If it throws, it must not have changed anything. */
  setApplier(applier: (op: Op) => Op): void {
    this.#applier = applier;
  }

  /** Sets a function that runs before the first operation of each change. It can call `handle` itself. */
  setPreProcessor(preProcessor: (patcher: this) => void): void {
    this.#preProcessor = preProcessor;
  }

  handle(...ops: Op[]): void {
    if (!this.#applier) {
      throw new VError("Applier in patcher is not set. Ensure that patcher is configured with CommandManager.");
    }
    this.#preProcess();
    for (const op of ops) {
      this.#rollback.push(this.#applier(op));
      this.#apply.push(op);
    }
  }

  /** Ends the change. Returns its operations, and the inverse of each in the same order. */
  commit(): [apply: Op[], rollback: Op[]] {
    const lists: [Op[], Op[]] = [this.#apply, this.#rollback];
    this.clear();
    this.#isPreProcessed = false;
    return lists;
  }

  /** Discards the recorded operations without reverting them. */
  clear(): void {
    this.#apply = [];
    this.#rollback = [];
  }

  #preProcess(): void {
    if (!this.#preProcessor || this.#isPreProcessing || this.#isPreProcessed) return;
    this.#isPreProcessing = true;
    try {
      this.#preProcessor(this);
    } finally {
      this.#isPreProcessing = false;
    }
    this.#isPreProcessed = true;
  }
}
