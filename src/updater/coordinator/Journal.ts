import {
  initialOperationState,
  MAX_STATE_BYTES,
  type OperationPaths,
  type OperationReference,
  type OperationState,
  openOwnFile,
  operationBindingMatches,
  readLogTail,
  readOperationState,
  readOwnFile,
  replaceOwnFile,
} from "@zorvy/updater";

const NEW_LINE = "\n";

/** Records the progress of an operation, so that another coordinator can continue it after a crash. */
export class Journal {
  readonly #paths: OperationPaths;
  #state: OperationState;

  private constructor(paths: OperationPaths, state: OperationState) {
    this.#paths = paths;
    this.#state = state;
  }

  static async open(paths: OperationPaths, operation: OperationReference, createdAt: number): Promise<Journal> {
    return new Journal(paths, (await readLastState(paths, operation)) ?? initialOperationState(operation, createdAt));
  }

  get state(): OperationState {
    return this.#state;
  }

  /** Writes the next step to the disk before it is executed. */
  async write(changes: Partial<OperationState>): Promise<void> {
    const { sequence } = this.#state;
    this.#state = { ...this.#state, ...changes, sequence: sequence + 1, updatedAt: Date.now() };
    const text = JSON.stringify(this.#state);
    const { file, status } = await openOwnFile(this.#paths.journal, "readWrite");
    try {
      // Each line starts with a line break, because a crash may have cut off the previous one.
      const line = Buffer.from(status.size ? NEW_LINE + text : text);
      await file.write(line, 0, line.length, status.size);
      await file.datasync();
    } finally {
      await file.close();
    }
    await replaceOwnFile(this.#paths.state, Buffer.from(text));
  }
}

/** Returns the latest state in either file, or undefined if both are damaged. */
export async function readLastState(
  paths: OperationPaths,
  operation: OperationReference,
): Promise<OperationState | undefined> {
  const stored = await readOwnFile(paths.state, MAX_STATE_BYTES);
  const journal = await readLogTail(paths.journal, MAX_STATE_BYTES);
  const lines = journal.ok ? journal.payload.bytes.toString().split(NEW_LINE) : [];
  const candidates = [...(stored.ok ? [stored.payload] : []), ...lines.map((line) => Buffer.from(line))];
  return candidates
    .map(readOperationState)
    .flatMap((read) => (read.ok && operationBindingMatches(operation, read.payload) ? read.payload : []))
    .sort((a, b) => b.sequence - a.sequence)[0];
}
