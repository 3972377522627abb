/**
 * Tracks which letters a text that several users edit must contain in the end: all except those that were deleted or
 * whose typing was undone. Every letter must be typed only once.
 */
export class LetterTracker {
  /** By letter, the step that has typed it. `undefined` for the initial text. */
  readonly #typedBy = new Map<string, string | undefined>();
  readonly #deletedBy = new Map<string, string[]>();
  readonly #undone = new Set<string>();
  /** The letters of each text that an author has seen, in order. */
  readonly #seen: string[][] = [];

  noteFirst(text: string): void {
    for (const letter of lettersOf(text)) this.#typedBy.set(letter, undefined);
  }

  /** Records how a step has changed the text of its author. */
  note(step: string, before: string, after: string): void {
    const [had, has] = [new Set(lettersOf(before)), new Set(lettersOf(after))];
    this.#seen.push([...has]);
    for (const letter of has) if (!this.#typedBy.has(letter)) this.#typedBy.set(letter, step);
    for (const letter of had) {
      if (!has.has(letter)) this.#deletedBy.set(letter, [...(this.#deletedBy.get(letter) ?? []), step]);
    }
  }

  /** Marks a step as undone, or as redone. */
  toggle(step: string): void {
    if (!this.#undone.delete(step)) this.#undone.add(step);
  }

  /** Returns the letters that occur twice, are missing or have wrongly returned. */
  wrongOf(text: string): string {
    const twice = lettersOf(text).filter((letter, index, letters) => letters.indexOf(letter) !== index);
    const wrong = [...this.#typedBy.keys()].filter((letter) => text.includes(letter) !== this.#isExpected(letter));
    return [...twice, ...wrong].join("");
  }

  /**
   * Returns two letters whose order differs from a text that an author has seen, or an empty string. Only meaningful if
   * users haven't moved text.
   */
  swappedIn(text: string): string {
    for (const letters of this.#seen) {
      const left = letters.filter((letter) => text.includes(letter));
      const at = left.findIndex((letter, index) => index > 0 && text.indexOf(letter) < text.indexOf(left[index - 1]!));
      if (at > 0) return left.slice(at - 1, at + 1).join("");
    }
    return "";
  }

  #isExpected(letter: string): boolean {
    const typing = this.#typedBy.get(letter);
    const isTyped = typing === undefined || !this.#undone.has(typing);
    return isTyped && !this.#deletedBy.get(letter)?.some((deletion) => !this.#undone.has(deletion));
  }
}

function lettersOf(text: string): string[] {
  return text.match(/\p{L}/gu) ?? [];
}
