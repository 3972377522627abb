import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** Files never contain ids this low. */
const FIRST_ID = -1_000_000_000;

/**
 * Notes whose references were pasted from other documents, by temporary ids. The references use these ids until all
 * notes have been written.
 */
export class PastedNotes {
  readonly #notes: ModelTreeNode[] = [];

  get isEmpty(): boolean {
    return !this.#notes.length;
  }

  add(note: ModelTreeNode): number {
    return FIRST_ID + this.#notes.push(note) - 1;
  }

  get(id: number): ModelTreeNode | undefined {
    return this.#notes[id - FIRST_ID];
  }
}
