import { VError } from "@zorvy/utils";

/** Applies the operations of one change as they come, and keeps each with the one that undoes it. */
export class Patcher<Op> {
  #applier: ((op: Op) => Op) | undefined;
  #preProcessor: ((patcher: this) => void) | undefined;
  #isPreProcessing = false;
  #isPreProcessed = false;
  #apply: Op[] = [];
  #rollback: Op[] = [];

  /** The applier carries an operation out and returns its rollback. One that throws must have changed nothing. */
  setApplier(applier: (op: Op) => Op): void {
    this.#applier = applier;
  }

  /** Runs before the first operation of each change, and may hand over operations itself. */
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

  /** Ends the change. Returns its operations and, at the same places, their rollbacks. */
  commit(): [apply: Op[], rollback: Op[]] {
    const lists: [Op[], Op[]] = [this.#apply, this.#rollback];
    this.clear();
    this.#isPreProcessed = false;
    return lists;
  }

  /** Forgets the operations so far. They stay applied. */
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
