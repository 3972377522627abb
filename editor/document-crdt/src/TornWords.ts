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
    const words = torn.map(([rest, removed]) => ({ ops: this.#typeAgain(rest, removed), frontier: frontier!, rest }));
    events.putBack(later);
    return words.filter(({ ops }) => ops.length);
  }

  /** Returns the user's events that may have gone on with words of his, and what these events have deleted without knowing that. */
  #findTorn(later: readonly string[]): [rest: string, removed: object[]][] {
    const { events } = this;
    const torn = new Map<string, object[]>();
    let known = 0;
    for (const id of later) {
      // Everybody knows what is permanent.
      const next = this.#own.findIndex((own) => events.get(own) && !events.isKnownTo(own, id));
      known = Math.max(known, next < 0 ? this.#own.length : next);
      // What is cut out comes back elsewhere, and what is rejected was only proposed.
      if (next < 1 || this.#begun.has(this.#own[next]!) || isCuttingOut(events, id) || isSettling(events, id)) continue;
      const removed = removedLetters(controlsOfWords(events, id));
      const { typed } = undoneLetters(removed.length ? controlsOfWords(events, this.#own[next - 1]!) : []);
      const rest = this.#own[next]!;
      if (typed.some((letters) => removed.includes(letters))) torn.set(rest, [...(torn.get(rest) ?? []), ...removed]);
    }
    for (const own of this.#own.splice(0, known - 1)) this.#begun.delete(own);
    return [...torn].filter(([rest]) => this.#isLeft(rest));
  }

  /** Whether nobody has deleted what an event has typed, or means to. */
  #isLeft(event: string): boolean {
    const letters = this.replica.typedBy(controlsOfWords(this.events, event));
    return letters.some(({ id }) => !modelNodeRegistry.get(id)?.del);
  }

  /** Nothing where some of the user's letters are left: who has deleted only the others has corrected the word. */
  #typeAgain(rest: string, removed: readonly object[]): TreeInstruction[] {
    const { replica } = this;
    const [next] = replica.typedBy(controlsOfWords(this.events, rest));
    if (!next || /^\s/.test(next.text)) return [];
    const { id, index: end } = next;
    const text = replica.textOf(id);
    const isOwn = (index: number) => pageOf(replica.writerBefore(id, index) ?? "") === pageOf(rest);
    let start = end;
    while (start && /\S/.test(text[start - 1]!) && isOwn(start)) start--;
    const gone = replica.presentLetters(removed).filter((letters) => letters.id === id);
    const isGone = (at: number) => gone.some(({ index, text }) => index <= at && at < index + text.length);
    for (let at = start; at < end; at++) if (!isGone(at)) return [];
    const word = text.slice(start, end);
    return word
      ? [
          [TreeOp.DeleteText, id, start, word.length],
          [TreeOp.InsertText, id, start, word],
        ]
      : [];
  }
}
