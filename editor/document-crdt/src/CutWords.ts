import { type Character, characterAfter, characterBefore } from "@zorvy/document-editor/editing";
import { pageOf, removedLetters, type TypedLetters, undoneLetters } from "@zorvy/egwalker";
import { CursorDirection, type CursorLike, modelNodeRegistry, Range } from "@zorvy/zizove";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { ReplicaCore } from "./ReplicaCore.ts";
import { findUndone } from "./takenByUndo.ts";

/** Letters that are there, and where their author has seen the words that were cut out. */
interface Written {
  readonly page: string;
  readonly letters: readonly TypedLetters[];
  readonly seen: "at their old place" | "pasted" | "gone";
}

/** What was written where words are back that the user has cut out. Knows which of it belongs to them. */
export class CutWords {
  readonly #written: readonly Written[];

  constructor(
    private readonly core: ReplicaCore,
    private readonly deleting: readonly string[],
  ) {
    const { events, replica } = core;
    const deletions = deleting.flatMap((id) => events.get(id) ?? []).map((event) => findUndone(events, event).first);
    const seenBy = (id: string): Written["seen"] => {
      if (!deletions.every((other) => events.isKnownTo(other, id))) return "at their old place";
      return deletions.some((other) => events.isUndone(other, id)) ? "pasted" : "gone";
    };
    this.#written = events.events.flatMap(({ id, undoOf }) => {
      if (undoOf || deletions.some((other) => events.isKnownTo(id, other))) return [];
      const letters = replica.typedBy(controlsOfWords(events, id));
      return letters.length ? { page: pageOf(id), letters, seen: seenBy(id) } : [];
    });
  }

  /**
   * Whether somebody has written something else amid them since they were gone for him. That belongs to what was left, unless there are words that
   * somebody has written into the text itself: all that stands with them is one sentence.
   */
  areReplaced(range: Range | undefined): boolean {
    const amid = this.#amid(range);
    return amid.length > 0 && amid.every(({ seen }) => seen === "gone");
  }

  /** Whether others have written amid them since they were cut out, and the user, who has them on his clipboard, has changed nothing there. */
  areContinued(range: Range | undefined): boolean {
    const { events } = this.core;
    const isOwn = (page: string) => page === events.pageId;
    const amid = this.#amid(range);
    if (!amid.length || amid.some(({ page }) => isOwn(page))) return false;
    const cut = new Set(this.deleting.flatMap((id) => undoneLetters(controlsOfWords(events, id)).removed));
    return !events.events.some(
      ({ id }) => isOwn(pageOf(id)) && removedLetters(controlsOfWords(events, id)).some((letter) => cut.has(letter)),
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
    const { from, to, mode } = range;
    return new Range(this.#reach(from, "from", characterBefore), this.#reach(to, "to", characterAfter), mode);
  }

  #reach(place: CursorLike, side: "from" | "to", next: (cursor: CursorLike) => Character | undefined): CursorLike {
    let reached = place;
    let hasGoneWithThem = false;
    for (let character = next(place); character; character = next(reached)) {
      const { node, index } = character.from;
      const holds = ({ id, index: start, text }: TypedLetters) =>
        id === node._id && start <= index && index < start + text.length;
      const seen = this.#written.find(({ letters }) => letters.some(holds))?.seen;
      if (!seen || seen === "at their old place") break;
      hasGoneWithThem ||= seen === "pasted";
      reached = character[side];
    }
    return hasGoneWithThem ? reached : place;
  }
}
