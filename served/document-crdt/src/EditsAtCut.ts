import { type Character, characterAfter, characterBefore } from "@zorvy/document-editor/editing";
import { pageOf, removedLetters, type TypedLetters, undoneLetters } from "@zorvy/egwalker";
import { CursorDirection, type CursorLike, modelNodeRegistry, Range } from "@zorvy/zizove";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { ReplicaCore } from "./ReplicaCore.ts";
import { findUndone } from "./takenByUndo.ts";

/** What is there of the letters that an event has typed. */
interface Written {
  readonly id: string;
  readonly letters: readonly TypedLetters[];
}

/**
 * The user cuts words out and pastes them, and his page moves them for that. This knows what other users have written where the words stood, and which of
 * it goes along.
 */
export class EditsAtCut {
  /** The events that have cut them out. */
  readonly #deletions: readonly string[];
  /** All that these don't know. */
  readonly #written: readonly Written[];

  constructor(
    private readonly core: ReplicaCore,
    private readonly deleting: readonly string[],
  ) {
    const { events, replica } = core;
    const deletions = deleting.flatMap((id) => events.get(id) ?? []).map((event) => findUndone(events, event).first);
    this.#deletions = deletions;
    this.#written = events.events.flatMap(({ id, undoOf }) => {
      if (undoOf || deletions.some((other) => events.isKnownTo(id, other))) return [];
      const letters = replica.typedBy(controlsOfWords(events, id));
      return letters.length ? { id, letters } : [];
    });
  }

  /** Where the author of an event has seen them when he made it. */
  #seenBy({ id }: Written): "at their old place" | "pasted" | "gone" {
    const { events } = this.core;
    if (!this.#deletions.every((other) => events.isKnownTo(other, id))) return "at their old place";
    return this.#deletions.some((other) => events.isUndone(other, id)) ? "pasted" : "gone";
  }

  /**
   * Whether somebody has written something else amid them since they were gone for him. That belongs to what was left, unless there are words that
   * somebody has written into the text itself: all that stands with them is one sentence.
   */
  areReplaced(range: Range | undefined): boolean {
    const amid = this.#amid(range);
    return amid.length > 0 && amid.every((written) => this.#seenBy(written) === "gone");
  }

  /** Whether others have written amid them since they were cut out, and the user, who has them on his clipboard, has changed nothing there. */
  areContinued(range: Range | undefined): boolean {
    const { events } = this.core;
    const isOwn = ({ id }: { readonly id: string }) => pageOf(id) === events.pageId;
    const amid = this.#amid(range);
    if (!amid.length || amid.some(isOwn)) return false;
    const cut = new Set(this.deleting.flatMap((id) => undoneLetters(controlsOfWords(events, id)).removed));
    return !events.events.some(
      (event) => isOwn(event) && removedLetters(controlsOfWords(events, event.id)).some((letter) => cut.has(letter)),
    );
  }

  #amid(range: Range | undefined): Written[] {
    const sides = [CursorDirection.LEFT, CursorDirection.RIGHT];
    const isAmid = ({ id, index }: TypedLetters) => {
      const node = modelNodeRegistry.get(id);
      // A comment that is gone keeps its words.
      return node && sides.every((direction) => range?.isIntersects({ node, index, direction }));
    };
    return this.#written.filter(({ letters }) => letters.some(isAmid));
  }

  /** The words with what was written at their edges where they were pasted, and went back with them. */
  widen(range: Range): Range {
    if (range.isCellRange) return range;
    const from = this.#reach(range.from, "from", characterBefore);
    const to = this.#reach(range.to, "to", characterAfter);
    return from === range.from && to === range.to ? range : new Range(from, to, range.mode);
  }

  #reach(place: CursorLike, side: "from" | "to", next: (cursor: CursorLike) => Character | undefined): CursorLike {
    let reached = place;
    let hasGoneWithThem = false;
    for (let character = next(place); character; character = next(reached)) {
      const { node, index } = character.from;
      const holds = ({ id, index: start, text }: TypedLetters) =>
        id === node._id && start <= index && index < start + text.length;
      const written = this.#written.find(({ letters }) => letters.some(holds));
      const seen = written && this.#seenBy(written);
      if (!seen || seen === "at their old place") break;
      hasGoneWithThem ||= seen === "pasted";
      reached = character[side];
    }
    return hasGoneWithThem ? reached : place;
  }
}
