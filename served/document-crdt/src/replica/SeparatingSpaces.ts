import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  type DocumentTree,
  type EventManager,
  eventOf,
  namedLetters,
  pageOf,
  type TextPosition,
  type TypedLetters,
  undoneLetters,
} from "@zorvy/egwalker";
import { modelNodeRegistry } from "@zorvy/zizove";
import { letterBefore, letterBehind, textOf } from "./letterBeside.ts";

type Events = EventManager<TreeInstruction, never>;

export const LETTER = /[\p{L}\p{N}]/u;

/** A comma between two numbers would make one of them, too. */
const WORD_END = /[\p{L}\p{N}]\p{P}?$/u;
const FRACTION = /^[.,]\p{N}/u;

/**
 * Two users replace the same number at the same time, and both new ones stand side by side. They would read as one that nobody has written, so a space
 * parts them, as it does words. This knows these spaces, and each of them goes once it stands between such words no longer.
 */
export class SeparatingSpaces {
  /** The events that have put a space there. */
  readonly #spacing = new Set<string>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    if (instruction[0] === TreeOp.Empty && !isStep(instruction) && "spaced" in instruction[1])
      this.#spacing.add(eventOf(opId));
  }

  isSpace({ opId }: TypedLetters): boolean {
    return this.#spacing.has(eventOf(opId));
  }

  findSpaces(events: Events): TypedLetters[] {
    return [...this.#spacing].flatMap((id) => this.tree.typedBy(events.controlsOf(id)));
  }

  /**
   * Returns the ops that have typed the letters which run together with the text between two places, on both sides, or would without such a space. Those
   * can be skipped of some ops.
   */
  writersBeside(
    events: Events,
    start: TextPosition,
    end: TextPosition,
    isSkipped: (op: string) => boolean = () => false,
  ): (string | undefined)[] {
    // They may be in a comment that is gone.
    if (![start, end].every(({ id }) => modelNodeRegistry.hasInModel(id))) return [];
    const spaces = this.findSpaces(events);
    const writerOf = ({ id, index }: TextPosition) => this.tree.writerBefore(id, index + 1) ?? "";
    const isPassed = (letter: TextPosition) =>
      spaces.some(({ id, index }) => id === letter.id && index === letter.index) || isSkipped(writerOf(letter));
    const isStruck = () => true;
    let before = letterBefore(start, isStruck);
    while (before && isPassed(before)) before = letterBefore(before, isStruck);
    let behind = letterBehind(end, isStruck);
    while (behind && isPassed(behind)) behind = letterBehind({ id: behind.id, index: behind.index + 1 }, isStruck);
    const areJoined = (letter: TextPosition, next: TextPosition) =>
      wouldJoin(textOf(letter).value.slice(0, letter.index + 1), textOf(next).value.slice(next.index));
    return [
      before && areJoined(before, start) ? writerOf(before) : undefined,
      behind && areJoined({ id: end.id, index: end.index - 1 }, behind) ? writerOf(behind) : undefined,
    ];
  }

  /**
   * Returns the event of a space beside which one of the words is gone, and nobody has written another one since. Only one at a time: of two that are
   * side by side then, the other one may be between words.
   */
  findNeedless(events: Events): string[] {
    // What is permanent stays.
    for (const id of this.#spacing) if (!events.get(id)) this.#spacing.delete(id);
    const needless = [...this.#spacing].filter((id) => {
      const [space] = this.tree.typedBy(events.controlsOf(id));
      if (!space || !modelNodeRegistry.hasInModel(space.id)) return false;
      const isNew = (letter: TextPosition) => {
        const writer = this.tree.writerBefore(letter.id, letter.index + 1);
        const event = events.get(eventOf(writer ?? ""));
        const isLater = event !== undefined && !events.isKnownTo(event.id, id);
        return isLater && LETTER.test(textOf(letter).value[letter.index]!);
      };
      return !this.#isBetween(events, id, space, isNew);
    });
    return needless.slice(0, 1);
  }

  /** Returns an event that has taken away a space though its words touch again, as somebody has brought one back. */
  findMissing(events: Events): string | undefined {
    for (const id of this.#spacing) {
      const undoing = events.events.find((event) => event.undoOf === id && !events.isUndone(event.id));
      if (!undoing) continue;
      const [place] = this.tree.placesOfRemoved(undoneLetters(events.controlsOf(id)).typed);
      if (place && modelNodeRegistry.hasInModel(place.id) && this.#isBetween(events, id, place)) return undoing.id;
    }
    return undefined;
  }

  /** Whether the space of an event, or the place where it was, is between two words that it has parted, or others that count. */
  #isBetween(
    events: Events,
    id: string,
    { text = "", ...place }: TextPosition & { readonly text?: string },
    counts: (letter: TextPosition) => boolean = () => false,
  ): boolean {
    const words = this.tree.presentLetters(namedLetters(events.controlsOf(id)));
    const isWord = (letter: TextPosition) =>
      words.some(
        (word) => word.id === letter.id && word.index <= letter.index && letter.index < word.index + word.text.length,
      );
    const isOther = (letter: TextPosition) => !isWord(letter);
    const behind = { id: place.id, index: place.index + text.length };
    return [letterBefore(place, isOther), letterBehind(behind, isOther)].every(
      (letter) => letter && (isWord(letter) || counts(letter)),
    );
  }
}

/**
 * Returns what puts spaces between words that several have typed side by side, for each place where they run together. With tracked changes a space
 * belongs to the second one: what somebody has only written in front of another word ends with its own.
 */
export function spaceWords(letters: readonly TypedLetters[], own: ReadonlySet<TypedLetters>): TreeInstruction[][] {
  const words = wordsIn(letters, own);
  const named = letters.map(
    ({ id, index, text }): TreeInstruction => [TreeOp.Empty, { spaced: id, offset: index, length: text.length }],
  );
  return words.flatMap((word, at) => {
    const next = words[at + 1];
    if (!next) return [];
    const [last, first] = [word.at(-1)!, next[0]!];
    const end = { id: last.id, index: last.index + last.text.length };
    const behind = letterBehind(end, () => true);
    const isTouching = behind?.id === first.id && behind.index === first.index;
    if (!isTouching || !wouldJoin(charactersOf(word), first.text)) return [];
    const isAtEnd = !textOf(first).ins && (textOf(end).ins || own.has(last));
    const { id, index } = isAtEnd ? end : first;
    return [[...named, [TreeOp.InsertText, id, index, " "]]];
  });
}

/** Whether words that several have typed side by side would be one without a space. */
export function areRunningTogether(letters: readonly TypedLetters[], own: ReadonlySet<TypedLetters>): boolean {
  const words = wordsIn(letters, own).map(charactersOf);
  return words.some((word, at) => at > 0 && wouldJoin(words[at - 1]!, word));
}

/** The letters of each author who has typed there, one behind the other. */
export function wordsIn(letters: readonly TypedLetters[], own: ReadonlySet<TypedLetters>): TypedLetters[][] {
  const authorOf = (typed: TypedLetters) => (own.has(typed) ? "" : pageOf(typed.opId));
  const words: TypedLetters[][] = [];
  for (const typed of letters) {
    const last = words.at(-1);
    if (last && authorOf(last[0]!) === authorOf(typed)) last.push(typed);
    else words.push([typed]);
  }
  return words;
}

function wouldJoin(text: string, next: string): boolean {
  return (WORD_END.test(text) && LETTER.test(next[0]!)) || (/\p{N}$/u.test(text) && FRACTION.test(next));
}

export function charactersOf(letters: readonly TypedLetters[]): string {
  return letters.map(({ text }) => text).join("");
}
