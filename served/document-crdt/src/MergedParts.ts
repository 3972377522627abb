import type { Step } from "@zorvy/document-editor/editing";

/** Instructions that a merge has applied one after the other. */
interface Part {
  /** What others have done is 0. The user's own bundles follow. */
  readonly bundle: number;
  /** Nothing where it is no event. */
  readonly id: string | undefined;
  /** As it has come, for what others have done. */
  readonly step?: Step;
  readonly from: number;
  readonly to: number;
}

/** Knows which of the instructions that a merge applies belong to which bundle. */
export class MergedParts {
  readonly #parts: Part[] = [];
  #start = 0;
  #count = 0;

  /** Has to be told of each instruction. */
  count(): void {
    this.#count++;
  }

  /** What was applied up to here belongs to no bundle. */
  begin(): void {
    this.#start = this.#count;
  }

  /** What was applied since the last part is one. */
  end(part: Omit<Part, "from" | "to">): void {
    this.#parts.push({ ...part, from: this.#start, to: this.#count });
    this.begin();
  }

  /** None of the parts is an event any more. */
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
