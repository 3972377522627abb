import type { Step } from "@zorvy/document-editor/editing";

/** Consecutive instructions that a merge has applied. */
interface Part {
  /** 0 for the changes of other users, followed by the user's own bundles. */
  readonly bundle: number;
  /** `undefined` if the part isn't an event. */
  readonly id: string | undefined;
  /** The received step, for changes of other users. */
  readonly step?: Step;
  readonly from: number;
  readonly to: number;
}

/** Tracks to which bundles the instructions of a merge belong. */
export class MergedParts {
  readonly #parts: Part[] = [];
  #start = 0;
  #count = 0;

  /** Must be called for each instruction. */
  count(): void {
    this.#count++;
  }

  /** Starts the next part here. Instructions since the previous part, such as rollbacks, belong to no part. */
  begin(): void {
    this.#start = this.#count;
  }

  /** Adds a part with the instructions since the last one. */
  end(part: Omit<Part, "from" | "to">): void {
    this.#parts.push({ ...part, from: this.#start, to: this.#count });
    this.begin();
  }

  /** Removes the event ids of all parts. */
  forgetEvents(): void {
    for (const [index, part] of this.#parts.entries()) this.#parts[index] = { ...part, id: undefined };
  }

  of(bundle: number): readonly Part[] {
    return this.#parts.filter((part) => part.bundle === bundle);
  }

  eventsOf(bundle: number): string[] {
    return this.of(bundle).flatMap(({ id }) => id ?? []);
  }
}
