import type { TreeInstruction } from "@zorvy/document-editor/editing";
import {
  type EditEvent,
  type EventManager,
  eventOf,
  lostLetters,
  pageOf,
  removedLetters,
  type TypedLetters,
} from "@zorvy/egwalker";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { findLettersBeside } from "./replica/findLettersBeside.ts";
import { WordsBeside } from "./WordsBeside.ts";

/** What has met since the user was told of it, and what both have done since. */
interface Meeting {
  readonly own: Set<string>;
  readonly others: Set<string>;
  /** The pages that have replaced the same words. */
  readonly pages: ReadonlySet<string>;
  /** The letters that both have removed. */
  readonly removed: ReadonlySet<object>;
  /** Those that the user has brought back by undo. */
  readonly returned: ReadonlySet<object>;
}

/**
 * Knows which words the user has replaced while others did the same, so that both new ones stand side by side. That is told to whose edit came
 * later at the server, and to nobody else: he gets the others' edits before his own one is stored.
 */
export class ReplacedWords {
  /** The user's events that the server has yet to store. */
  readonly #unstored = new Set<string>();
  #meeting: Meeting | undefined;
  /** What others have done since they removed all that the user had selected. */
  #emptying: Set<string> | undefined;
  /** Whether his next event goes where that was. */
  #isReplacing = false;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Whether there is something to tell, as far as nobody has undone it. */
  get hasMet(): boolean {
    return this.#meeting !== undefined;
  }

  /** Has to be told of each event of the user. */
  note({ id }: EditEvent<TreeInstruction>): void {
    this.#unstored.add(id);
    this.#meeting?.own.add(id);
    if (!this.#isReplacing) return;
    this.#begin([id], [...this.#emptying!], (letters) => letters);
    this.leaveSelection();
  }

  /** These events of others have removed all that the user had selected. He may still write in its place, and means to replace it. */
  loseSelection(received: readonly string[]): void {
    this.#emptying = new Set(this.#othersIn(received));
  }

  /** What the user does next is done there. */
  replaceSelection(): void {
    this.#isReplacing = this.#emptying !== undefined;
  }

  /** He has gone elsewhere. */
  leaveSelection(): void {
    this.#emptying = undefined;
    this.#isReplacing = false;
  }

  /** The server has these events. */
  confirm(ids: readonly string[]): void {
    for (const id of ids) this.#unstored.delete(id);
  }

  /** To be called when others' events have been merged. Returns whether they meet own ones, or come from somebody whose earlier ones did. */
  meet(received: readonly string[]): boolean {
    const others = this.#othersIn(received);
    for (const id of others) this.#emptying?.add(id);
    if (this.#meeting) {
      for (const id of others) this.#meeting.others.add(id);
      return others.some((id) => this.#meeting!.pages.has(pageOf(id)));
    }
    const own = new Set(this.#removedBy(this.#unstored));
    if (own.size) this.#begin(this.#unstored, others, (letters) => letters.filter((removed) => own.has(removed)));
    return this.hasMet;
  }

  /**
   * To be called before the user undoes events. Returns whether that may bring back words beside those by which others have replaced what he had
   * put in their place.
   */
  undo(ids: readonly string[]): boolean {
    const lost = new Set(ids.flatMap((id) => lostLetters(this.events.controlsOf(id))));
    if (!lost.size) return false;
    const { events } = this.events;
    const own = new Set(ids.map(pageOf));
    const first = events.findIndex(
      ({ id }) => !own.has(pageOf(id)) && this.#removedBy([id]).some((letters) => lost.has(letters)),
    );
    if (first < 0) return false;
    const others = events.slice(first).flatMap(({ id }) => (own.has(pageOf(id)) ? [] : id));
    this.#begin([], others, (letters) => letters.filter((removed) => lost.has(removed)), this.#removedBy(ids));
    return true;
  }

  /** Nothing has met unless the others have removed some of the letters that are meant. */
  #begin(
    own: Iterable<string>,
    others: readonly string[],
    meant: (letters: object[]) => object[],
    returned: readonly object[] = [],
  ): void {
    const removals = others.map((id) => [id, meant(this.#removedBy([id]))] as const).filter(([, { length }]) => length);
    if (!removals.length) return;
    this.#meeting = {
      own: new Set([...(this.#meeting?.own ?? []), ...own]),
      others: new Set([...(this.#meeting?.others ?? []), ...others]),
      pages: new Set([...(this.#meeting?.pages ?? []), ...removals.map(([id]) => pageOf(id))]),
      removed: new Set([...(this.#meeting?.removed ?? []), ...removals.flatMap(([, letters]) => letters)]),
      returned: new Set([...(this.#meeting?.returned ?? []), ...returned]),
    };
  }

  /** Returns what the user and others have put side by side since the last call. */
  take(): WordsBeside[] {
    if (!this.#meeting) return [];
    const { own: ownEvents, others, removed, returned } = this.#meeting;
    this.#meeting = undefined;
    const typedBy = (ids: Iterable<string>) =>
      Array.from(ids).flatMap((id) => this.replica.typedBy(this.events.controlsOf(id)));
    const back = this.replica.presentLetters(returned);
    const own = new Set([...typedBy(ownEvents), ...back]);
    const places = this.replica.placesOfRemoved(removed);
    const present = (letters: readonly TypedLetters[]) => {
      const ops = new Set(letters.map(({ opId }) => opId));
      const typed = typedBy(new Set(Array.from(ops, eventOf))).filter(({ opId }) => ops.has(opId));
      return letters.some((some) => back.includes(some)) ? this.replica.presentLetters(returned) : typed;
    };
    return findLettersBeside([...own], typedBy(others)).flatMap((letters) => {
      const areReplacing = letters.some(({ id, index, text }) =>
        places.some((place) => place.id === id && place.index >= index && place.index <= index + text.length),
      );
      // What others have written beside words that come back has nothing to do with them.
      const isChance = !areReplacing && letters.some((some) => back.includes(some));
      return isChance ? [] : new WordsBeside(letters, own, areReplacing, present);
    });
  }

  #othersIn(received: readonly string[]): string[] {
    return received.filter((id) => !this.#unstored.has(id));
  }

  #removedBy(ids: Iterable<string>): object[] {
    return Array.from(ids).flatMap((id) => removedLetters(this.events.controlsOf(id)));
  }
}
