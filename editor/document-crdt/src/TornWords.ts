import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, pageOf, removedLetters, undoneLetters } from "@zorvy/egwalker";
import { modelNodeRegistry } from "@zorvy/zizove";
import { controlsOfWords, isCuttingOut, isSettling } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/** The beginning of a word, to be typed again where it was. */
export interface TornWord {
  readonly ops: TreeInstruction[];
  /** The latest events of the version in which it was there. */
  readonly frontier: readonly string[];
  /** The event that has gone on with the word. */
  readonly rest: string;
}

/**
 * Knows the words that the user was typing while others deleted what they had of them. Only the rest would stay, which they didn't know. The beginning
 * stays with it if he types that again as if he hadn't heard of them, and is there only once when they take back what they did.
 */
export class TornWords {
  /** The user's events, from the last one on that others know. */
  readonly #own: string[] = [];
  /** Those before which he has gone elsewhere. */
  readonly #begun = new Set<string>();
  #hasLeft = false;
  /** The latest events that he knew before others' came. */
  #frontier: readonly string[] | undefined;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event that the user makes. */
  note({ id }: EditEvent<TreeInstruction>): void {
    this.#own.push(id);
    if (this.#hasLeft) this.#begun.add(id);
    this.#hasLeft = false;
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.#hasLeft = true;
  }

  /** To be called before others' events are merged into this version. */
  notePlaces(frontier: readonly string[]): void {
    this.#frontier = frontier;
  }

  /** To be called when they have been merged. */
  take(): TornWord[] {
    const { events } = this;
    const frontier = this.#frontier;
    this.#frontier = undefined;
    const later = frontier ? events.after(frontier) : [];
    const torn = this.#findTorn(later);
    if (!torn.length) return [];
    events.takeOut(later);
    const words = torn.map(([rest, other]) => ({ ops: this.#typeAgain(rest, other), frontier: frontier!, rest }));
    events.putBack(later);
    return words.filter(({ ops }) => ops.length);
  }

  /** Returns the user's events that may have gone on with a word of his, and which of these events has deleted some of that. */
  #findTorn(later: readonly string[]): [rest: string, other: string][] {
    const { events } = this;
    const torn = new Map<string, string>();
    let known = 0;
    for (const id of later) {
      // Everybody knows what is permanent.
      const next = this.#own.findIndex((own) => events.get(own) && !events.isKnownTo(own, id));
      known = Math.max(known, next < 0 ? this.#own.length : next);
      // What is cut out comes back elsewhere, and what is rejected was only proposed.
      if (next < 1 || this.#begun.has(this.#own[next]!) || isCuttingOut(events, id) || isSettling(events, id)) continue;
      const removed = removedLetters(controlsOfWords(events, id));
      const { typed } = undoneLetters(removed.length ? controlsOfWords(events, this.#own[next - 1]!) : []);
      if (typed.some((letters) => removed.includes(letters))) torn.set(this.#own[next]!, id);
    }
    for (const own of this.#own.splice(0, known - 1)) this.#begun.delete(own);
    return [...torn].filter(([rest]) => this.#isLeft(rest));
  }

  /** Whether nobody has deleted what an event has typed, or means to. */
  #isLeft(event: string): boolean {
    const letters = this.replica.typedBy(controlsOfWords(this.events, event));
    return letters.some(({ id }) => !modelNodeRegistry.get(id)?.del);
  }

  /** Nothing where the other one has corrected the word: he has left some of its letters, or written something else for them alone. */
  #typeAgain(rest: string, other: string): TreeInstruction[] {
    const { events, replica } = this;
    const [next] = replica.typedBy(controlsOfWords(events, rest));
    if (!next || /^\s/.test(next.text)) return [];
    const { id, index: end } = next;
    const text = replica.textOf(id);
    const isOwn = (index: number) => pageOf(replica.writerBefore(id, index) ?? "") === pageOf(rest);
    let start = end;
    while (start && /\S/.test(text[start - 1]!) && isOwn(start)) start--;
    const { typed, removed } = undoneLetters(controlsOfWords(events, other));
    const gone = replica.presentLetters(removed);
    const isGone = (at: number) =>
      gone.some((letters) => letters.id === id && letters.index <= at && at < letters.index + letters.text.length);
    const word = text.slice(start, end);
    const isReplaced = typed.length > 0 && gone.map((letters) => letters.text).join("") === word;
    if (!word || isReplaced || !Array.from(word, (_, at) => start + at).every(isGone)) return [];
    return [
      [TreeOp.DeleteText, id, start, word.length],
      [TreeOp.InsertText, id, start, word],
    ];
  }
}
