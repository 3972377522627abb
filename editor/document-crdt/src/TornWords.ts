import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, removedLetters, undoneLetters } from "@zorvy/egwalker";
import { controlsOfWords, isCuttingOut, isSettling } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import type { Letters } from "./replica/KeptPlaces.ts";

/** What an event has typed. */
interface Piece extends Letters {
  readonly event: string;
}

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
  /** The user's events that have typed letters one behind the other. */
  #runs: (readonly string[])[] = [];
  /** What they had typed before others' events came. */
  #places: readonly (readonly Piece[])[] = [];
  #frontier: readonly string[] = [];
  #hasLeft = false;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event that the user makes. */
  note({ id }: EditEvent<TreeInstruction>): void {
    const run = this.#hasLeft ? [] : (this.#runs.at(-1) ?? []);
    this.#hasLeft = false;
    if (run.length && this.#piecesOf([...run.slice(-1), id]).length === 2) this.#runs.splice(-1, 1, [...run, id]);
    // Others have all that one event has typed, or nothing.
    else this.#runs = [...this.#runs.filter(({ length }) => length > 1), [id]];
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.#hasLeft = true;
  }

  /** An event has typed the beginning of a word again. */
  mend(id: string, { rest }: TornWord): void {
    this.#runs = this.#runs.map((run) => (run.includes(rest) ? [id, ...run.slice(run.indexOf(rest))] : run));
  }

  /** To be called before others' events are merged into this version. */
  notePlaces(frontier: readonly string[]): void {
    this.#frontier = frontier;
    this.#places = this.#runs.map((run) => this.#piecesOf(run)).filter(({ length }) => length > 1);
  }

  /** To be called when they have been merged. */
  take(): TornWord[] {
    const later = this.#places.length ? this.events.after(this.#frontier) : [];
    const torn = this.#places.flatMap((pieces) => this.#findTorn(pieces, later) ?? []);
    this.#places = [];
    const isKnown = (event: string) => later.some((other) => this.events.isKnownTo(event, other));
    this.#runs = this.#runs.filter((run, index) => index === this.#runs.length - 1 || !isKnown(run.at(-1)!));
    return torn;
  }

  #findTorn(pieces: readonly Piece[], later: readonly string[]): TornWord | undefined {
    for (const other of later) {
      const known = pieces.findIndex(({ event }) => !this.events.isKnownTo(event, other));
      // What is cut out comes back elsewhere, and what is rejected was only proposed.
      if (known < 1 || isCuttingOut(this.events, other) || isSettling(this.events, other)) continue;
      const [first, last, rest] = [pieces[0]!, pieces[known - 1]!, pieces[known]!];
      const text = textOf(pieces.slice(0, known));
      const [word = ""] = /^\S/.test(rest.text) ? (/\S+$/.exec(text) ?? []) : [];
      const removed = new Set(removedLetters(controlsOfWords(this.events, other)));
      const isTorn =
        word &&
        undoneLetters(controlsOfWords(this.events, last.event)).typed.some((letters) => removed.has(letters)) &&
        this.#isGone(pieces.slice(0, known), text, word) &&
        this.#textOf(rest.event);
      if (!isTorn) continue;
      const { id } = first;
      const index = first.index + text.length - word.length;
      const ops: TreeInstruction[] = [
        [TreeOp.DeleteText, id, index, word.length],
        [TreeOp.InsertText, id, index, word],
      ];
      return { ops, frontier: this.#frontier, rest: rest.event };
    }
    return undefined;
  }

  /** Whether none of the letters is left with which a text has ended. Who has deleted only some of them has corrected the word. */
  #isGone(pieces: readonly Piece[], text: string, word: string): boolean {
    const left = pieces.map(({ event }) => this.#textOf(event)).join("");
    return left.length <= text.length - word.length && text.startsWith(left);
  }

  #textOf(event: string): string {
    return textOf(this.replica.typedBy(controlsOfWords(this.events, event)));
  }

  /** Returns what the last of these events have typed one behind the other, as far as it is there. */
  #piecesOf(run: readonly string[]): Piece[] {
    const pieces: Piece[] = [];
    for (const event of run.toReversed()) {
      const letters = this.replica.typedBy(controlsOfWords(this.events, event));
      const [first] = letters;
      const next = pieces[0];
      if (!first) break;
      const text = textOf(letters);
      const end = first.index + text.length;
      if (next && !(next.id === first.id && next.index === end)) break;
      pieces.unshift({ event, id: first.id, index: first.index, text });
    }
    return pieces;
  }
}

function textOf(letters: readonly { readonly text: string }[]): string {
  return letters.map(({ text }) => text).join("");
}
