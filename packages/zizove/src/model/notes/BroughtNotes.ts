import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** No file numbers its notes so. */
const FIRST_ID = -1_000_000_000;

/**
 * The notes that references have brought from other texts, by the ids that the references name until all notes are
 * written.
 */
export class BroughtNotes {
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
