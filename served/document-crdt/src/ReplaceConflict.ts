import type { PositionRange, TreeInstruction } from "@zorvy/document-editor/editing";
import type { TypedLetters } from "@zorvy/egwalker";
import { CursorDirection } from "@zorvy/zizove";
import { uniteWords } from "./replica/EqualCorrections.ts";
import type { findLettersBeside } from "./replica/findLettersBeside.ts";
import type { KeptPlaces } from "./replica/KeptPlaces.ts";
import { charactersOf, spaceWords, wordsIn } from "./replica/SeparatingSpaces.ts";

/** What the user and others have typed side by side, in the place of the same words. */
export class ReplaceConflict {
  constructor(
    private readonly letters: readonly TypedLetters[],
    private readonly own: ReadonlySet<TypedLetters>,
    /** Whether they stand in the place of words that all of them have removed, and the user's page sees to it that they stand there once. */
    private readonly isUniting: boolean,
    /** Returns what is left of some of them, where it is now. */
    private readonly present: (letters: readonly TypedLetters[]) => TypedLetters[],
    private readonly findBeside: typeof findLettersBeside,
    private readonly places: KeptPlaces,
  ) {}

  /** What each of the others has typed, as it is there now. */
  get texts(): string[] {
    const { letters, own } = this.#findNow();
    return wordsIn(letters, own).flatMap((word) => {
      const { id, index, text } = word.at(-1)!;
      const rest = () => this.places.restOfWord({ id, index: index + text.length });
      return own.has(word[0]!) ? [] : charactersOf(word) + rest();
    });
  }

  /** What leaves them there once, if all have written the same. */
  get uniting(): TreeInstruction[] {
    return this.isUniting ? uniteWords(this.letters, this.own) : [];
  }

  /** What keeps them apart by a space, for each place where they run together, if they differ. */
  get spacing(): TreeInstruction[][] {
    return this.isUniting && !this.areSame ? spaceWords(this.letters, this.own) : [];
  }

  /** Whether somebody will leave them there once. */
  get areSame(): boolean {
    return uniteWords(this.letters, this.own).length > 0;
  }

  /** Where they are now. Nothing once they don't stand side by side any more, as when somebody has undone his. */
  get range(): PositionRange | undefined {
    const { letters } = this.#findNow();
    const [first, last] = [letters[0], letters.at(-1)];
    if (!first || !last) return undefined;
    return [
      [first.id, first.index, CursorDirection.LEFT],
      [last.id, last.index + last.text.length - 1, CursorDirection.RIGHT],
    ];
  }

  #findNow() {
    const [own, others] = [true, false].map((isOwn) =>
      this.present(this.letters.filter((typed) => this.own.has(typed) === isOwn)),
    );
    return { letters: this.findBeside(own!, others!)[0] ?? [], own: new Set(own) };
  }
}
