/**
 * Knows which letters a text that several users edit has to have in the end: all but those that somebody has deleted,
 * and those of which the typing was undone. No letter may be typed twice.
 */
export class LetterAccount {
  /** By the step that has typed them. Those of the first text have none. */
  readonly #typedBy = new Map<string, string | undefined>();
  readonly #deletedBy = new Map<string, string[]>();
  readonly #undone = new Set<string>();
  /** The texts that somebody has seen. */
  readonly #seen: string[][] = [];

  noteFirst(text: string): void {
    for (const letter of lettersOf(text)) this.#typedBy.set(letter, undefined);
  }

  /** What a step has done to the text of its author. */
  note(step: string, before: string, after: string): void {
    const [had, has] = [new Set(lettersOf(before)), new Set(lettersOf(after))];
    this.#seen.push([...has]);
    for (const letter of has) if (!this.#typedBy.has(letter)) this.#typedBy.set(letter, step);
    for (const letter of had) {
      if (!has.has(letter)) this.#deletedBy.set(letter, [...(this.#deletedBy.get(letter) ?? []), step]);
    }
  }

  /** The step is undone, or done again. */
  toggle(step: string): void {
    if (!this.#undone.delete(step)) this.#undone.add(step);
  }

  /** What shows twice, what is missing, and what has come back. */
  wrongOf(text: string): string {
    const twice = lettersOf(text).filter((letter, index, letters) => letters.indexOf(letter) !== index);
    const wrong = [...this.#typedBy.keys()].filter((letter) => text.includes(letter) !== this.#isExpected(letter));
    return [...twice, ...wrong].join("");
  }

  /** Two letters that somebody has seen in the other order. It says nothing where a user may have moved them. */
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
