import type { TextPosition, TypedLetters } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { modelNodeRegistry } from "@zorvy/zizove";
import type { DocumentReplica } from "./DocumentReplica.ts";
import { letterBefore, letterBehind, textOf } from "./letterBeside.ts";
import { LETTER } from "./SeparatingSpaces.ts";

/** Removed letters that were on both sides of others, or else only on one. */
export interface RemovedBeside {
  readonly around: readonly object[];
  readonly beside: readonly object[];
}

/** Knows where letters were that somebody has removed. */
export class RemovedPlaces {
  readonly #gone: ReadonlyMap<string, readonly object[]>;
  /** Where changes are tracked, they are still there, in texts of their own. */
  readonly #struck: ReadonlyMap<string, readonly object[]>;

  constructor(
    private readonly replica: DocumentReplica,
    removed: readonly object[],
  ) {
    const gone = removed.flatMap((letter) => replica.placesOfRemoved([letter]).map((place) => ({ letter, place })));
    const struck = removed.flatMap((letter) => replica.presentLetters([letter]).map(({ id }) => ({ letter, id })));
    this.#gone = lettersIn(groupBy(gone, ({ place }) => keyOf(place)));
    this.#struck = lettersIn(groupBy(struck, ({ id }) => id));
  }

  /** Returns those beside letters. On one side, only if these are at the edge of a word of which nothing is left. New words in their place part nothing. */
  findBeside(letters: readonly TypedLetters[], isNew: (op: string) => boolean): RemovedBeside {
    const [first, last] = [letters[0]!, letters.at(-1)!];
    const end = { id: last.id, index: last.index + last.text.length };
    const found = { around: [], beside: [] };
    // They may be in a comment that is gone.
    if (![first, end].every(({ id }) => modelNodeRegistry.hasInModel(id))) return found;
    const [before, behind] = [this.#walk(first, false, isNew), this.#walk(end, true, isNew)];
    const removed = [...before.removed, ...behind.removed];
    if (before.removed.length && behind.removed.length) return { ...found, around: removed };
    return before.isWordEnd && behind.isWordEnd ? { ...found, beside: removed } : found;
  }

  #walk(start: TextPosition, isBehind: boolean, isNew: (op: string) => boolean) {
    const removed = [...(this.#gone.get(keyOf(start)) ?? [])];
    for (let place = start; ; ) {
      const letter = isBehind ? letterBehind(place) : letterBefore(place);
      if (!letter) return { removed, isWordEnd: true };
      const struck = this.#struck.get(letter.id);
      const isLetter = LETTER.test(textOf(letter).value[letter.index]!);
      if (!struck && !(isLetter && isNew(this.replica.writerOf(letter) ?? "")))
        return { removed, isWordEnd: !isLetter };
      const next = { id: letter.id, index: letter.index + 1 };
      const sides = isBehind ? [letter, next] : [next, letter];
      removed.push(...(struck ?? sides.flatMap((side) => this.#gone.get(keyOf(side)) ?? [])));
      const textEnd = { id: letter.id, index: isBehind ? textOf(letter).length : 0 };
      place = struck ? textEnd : sides[1]!;
    }
  }
}

function keyOf({ id, index }: TextPosition): string {
  return `${index} ${id}`;
}

function lettersIn(groups: ReadonlyMap<string, readonly { readonly letter: object }[]>): Map<string, object[]> {
  return new Map(Array.from(groups, ([key, found]) => [key, found.map(({ letter }) => letter)]));
}
