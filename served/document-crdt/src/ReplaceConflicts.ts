import type { TreeInstruction } from "@zorvy/document-editor/editing";
import {
  type EditEvent,
  type EventManager,
  eventOf,
  pageOf,
  removedLetters,
  type TypedLetters,
  undoneLetters,
} from "@zorvy/egwalker";
import { controlsOfWords } from "./controlsOfWords.ts";
import { findStuckLetters, joinTouching } from "./findStuckLetters.ts";
import { ReplaceConflict } from "./ReplaceConflict.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { findLettersBeside } from "./replica/findLettersBeside.ts";
import { letterBefore, letterBehind } from "./replica/letterBeside.ts";
import { type RemovedBeside, RemovedPlaces } from "./replica/RemovedPlaces.ts";
import { areRunningTogether } from "./replica/SeparatingSpaces.ts";

/** What has met since the user was told of it, and what both have done since. */
interface Meeting {
  readonly own: Set<string>;
  readonly others: Set<string>;
  /** Those of the user's that were at the server before some of the others' who didn't know them. */
  readonly earlier: ReadonlySet<string>;
  /** The pages that have replaced the same words. */
  readonly pages: ReadonlySet<string>;
  /** The letters that both have removed, or one around what the other has typed. */
  readonly removed: ReadonlySet<object>;
  /** The letters of words that one has removed while the other has typed at their edge. */
  readonly removedBeside: ReadonlySet<object>;
  /** Those that the user has brought back by undo, and those that others have. */
  readonly returned: ReadonlySet<object>;
  readonly returnedByOthers: ReadonlySet<object>;
}

/**
 * Two users replace the same words at the same time, and both new texts stand side by side. Or one of them brings words back by undo that the other one
 * has replaced since. This knows where, so that both can be told. Where both have written the same, the page whose edit came later at the server leaves
 * it there once.
 */
export class ReplaceConflicts {
  /** The user's events that the server has yet to store. */
  readonly #unstored = new Set<string>();
  /** Those that it has stored since, in their order, and that others may not know yet. */
  readonly #stored: string[] = [];
  /** The events of all in the order in which the server has them. */
  readonly #arrived = new Set<string>();
  /** He may have made events in pages that are closed by now. */
  readonly #ownPages = new Set<string>();
  #meeting: Meeting | undefined;
  /** His events since he came to where he writes now. */
  readonly #writing = new Set<string>();
  /** What he has undone that others may not know yet: the undone events, and the last one by which he has done so. */
  #undone: { readonly ids: readonly string[]; readonly last: string }[] = [];
  /** What others have done since they replaced some of that. */
  #overwriting: Set<string> | undefined;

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
    this.#ownPages.add(pageOf(id));
    this.#unstored.add(id);
    this.#meeting?.own.add(id);
    if (this.#overwriting) this.#goOn([id], [...this.#overwriting]);
    this.#overwriting = undefined;
    this.#writing.add(id);
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.#overwriting = undefined;
    this.#writing.clear();
  }

  /** The server has these events. */
  confirm(ids: readonly string[]): void {
    for (const id of ids) {
      this.#arrived.add(id);
      if (this.#unstored.delete(id)) this.#stored.push(id);
    }
  }

  /** To be called when others' events have been merged. Returns whether they meet own ones, or come from somebody whose earlier ones did. */
  meet(received: readonly string[]): boolean {
    const others = this.#othersIn(received);
    for (const id of others) this.#arrived.add(id);
    const earlier = this.#takeUnknownTo(others);
    this.#meetWriting(others);
    const isStuck = this.#meetStuck(others);
    const wasMet = this.hasMet;
    for (const id of others) this.#meeting?.others.add(id);
    const own = [...earlier, ...this.#unstored];
    const removed = new Set(this.#removedBy(own));
    const isMet = this.#begin(own, others, (letters) => letters.filter((letter) => removed.has(letter)));
    const found = [...this.#findRemovedBeside(own, others), ...this.#findRemovedBeside(others, own)];
    const [around, beside] = [found.flatMap((some) => some.around), found.flatMap((some) => some.beside)];
    const isBeside = around.length + beside.length > 0;
    if (isBeside) this.#add({ own, others, pages: others.map(pageOf), removed: around, removedBeside: beside });
    if (isMet || isBeside) this.#add({ earlier, others: this.#metBy(own[0]!) });
    if (wasMet) return isStuck || others.some((id) => this.#meeting!.pages.has(pageOf(id)));
    this.#meetReturned(
      others.flatMap((id) => this.events.get(id)?.undoOf ?? []),
      false,
    );
    return this.hasMet;
  }

  /**
   * Returns what some events have removed around the letters that others have typed into the same text without knowing that, or beside them, if they
   * stand at the edge of a word that is gone. What takes its place may come later.
   */
  #findRemovedBeside(typing: readonly string[], removing: readonly string[]): RemovedBeside[] {
    const removed = this.#removedBy(removing);
    const typed = removed.length ? joinTouching(this.#typedBy(typing)) : [];
    if (!typed.length) return [];
    const places = new RemovedPlaces(this.replica, removed);
    const replacing = new Set(removing);
    return typed.map((letters) => places.findBeside(letters, (op) => replacing.has(eventOf(op))));
  }

  /** Returns what the others have done that an event didn't know. Some of their word may have come before they replaced the same. */
  #metBy(own: string): string[] {
    const ids = this.events.events.map(({ id }) => id);
    return ids.filter((id) => this.#meeting!.pages.has(pageOf(id)) && !this.events.isKnownTo(id, own));
  }

  /** Returns those of the user's stored events that others didn't know, and forgets all that they know by now. */
  #takeUnknownTo(others: readonly string[]): string[] {
    const [first, last] = [others[0], others.at(-1)];
    if (!first || !last) return [];
    const countKnown = (other: string) => this.#stored.findLastIndex((own) => this.events.isKnownTo(own, other)) + 1;
    const unknown = this.#stored.slice(countKnown(first));
    this.#stored.splice(0, countKnown(last));
    return unknown;
  }

  /** Others may replace a word before the user has written it to the end. */
  #meetWriting(others: readonly string[]): void {
    for (const id of others) this.#overwriting?.add(id);
    const written = this.#written();
    const replacing = others.filter((id) => this.#removedBy([id]).some((letter) => written.has(letter)));
    if (!replacing.length) return;
    this.#overwriting ??= new Set(others);
    this.#goOn(
      [...this.#writing].filter((own) => !replacing.some((id) => this.events.isKnownTo(own, id))),
      others,
    );
  }

  /** What the user has written since goes on with his word, unless that was complete. */
  #goOn(own: readonly string[], others: readonly string[]): void {
    const [first] = this.#typedBy(own.slice(0, 1));
    if (!first || !/^[\p{L}\p{N}]/u.test(first.text)) return;
    const written = this.#written();
    this.#begin(own, others, (letters) => letters.filter((letter) => written.has(letter)));
  }

  #written(): ReadonlySet<object> {
    return new Set([...this.#writing].flatMap((id) => undoneLetters(controlsOfWords(this.events, id)).typed));
  }

  /**
   * To be called before the user undoes events. Returns whether that may bring back words beside those by which others have replaced what he had
   * put in their place.
   */
  undo(ids: readonly string[]): boolean {
    return this.#meetReturned(ids, true);
  }

  /**
   * To be called when the user has undone events by others, or done them again. Returns whether what is back runs together with words that others have
   * written there since.
   */
  bringBack(ids: readonly string[], undoing: readonly string[]): boolean {
    const last = undoing.at(-1);
    if (last) this.#undone.push({ ids, last });
    return this.#addStuck(ids, true);
  }

  /** The same for what others have undone, or written before they knew what the user has. */
  #meetStuck(others: readonly string[]): boolean {
    const last = others.at(-1);
    if (!last) return false;
    const areNew = new Set(others);
    const own = this.#undone.map(({ ids, last: undoing }) =>
      this.#addStuck(ids, true, (id) => areNew.has(id) && !this.events.isKnownTo(undoing, id)),
    );
    this.#undone = this.#undone.filter(({ last: undoing }) => !this.events.isKnownTo(undoing, last));
    const undone = others.flatMap((id) => this.events.get(id)?.undoOf ?? []);
    return [...own, this.#addStuck(undone, false)].includes(true);
  }

  #addStuck(undone: readonly string[], isOwn: boolean, isMeant: (writing: string) => boolean = () => true): boolean {
    const { events, replica } = this;
    const isOther = (id: string) => this.#ownPages.has(pageOf(id)) !== isOwn;
    // Who has written there before he knew that they were gone, or once they were back, has written beside them.
    const isSince = (id: string, known: string) =>
      isOther(id) && isMeant(id) && events.isKnownTo(known, id) && !events.isUndone(known, id);
    const stuck = findStuckLetters(events, replica, undone, isSince);
    if (!stuck.length) return false;
    const since = events.after(events.get(undone[0]!)?.frontier ?? []).filter(isOther);
    if (isOwn) this.#add({ others: since, pages: since.map(pageOf), removed: stuck, returned: stuck });
    else this.#add({ own: since, pages: undone.map(pageOf), removed: stuck, returnedByOthers: stuck });
    return true;
  }

  /** What somebody brings back as he undoes events meets what the other side has written in the place of what these had put there. */
  #meetReturned(undone: readonly string[], isOwn: boolean): boolean {
    const letters = undone.map((id) => undoneLetters(controlsOfWords(this.events, id)));
    const lost = new Set(letters.flatMap(({ typed }) => typed));
    if (!lost.size) return false;
    const { events } = this.events;
    const isMeant = (removed: object[]) => removed.filter((some) => lost.has(some));
    const isReplacing = (id: string) => this.#ownPages.has(pageOf(id)) !== isOwn;
    const first = events.findIndex(({ id }) => isReplacing(id) && isMeant(this.#removedBy([id])).length);
    if (first < 0) return false;
    const replacing = events.slice(first).flatMap(({ id }) => (isReplacing(id) ? id : []));
    const returned = letters.flatMap(({ removed }) => removed);
    if (isOwn) this.#begin([], replacing, isMeant, returned);
    else {
      const removed = isMeant(this.#removedBy(replacing));
      this.#add({ own: replacing, pages: undone.map(pageOf), removed, returnedByOthers: returned });
    }
    return true;
  }

  /** Returns whether something has met: the others have removed some of the letters that are meant. */
  #begin(
    own: Iterable<string>,
    others: readonly string[],
    meant: (letters: object[]) => object[],
    returned: readonly object[] = [],
  ): boolean {
    const removals = others.map((id) => [id, meant(this.#removedBy([id]))] as const).filter(([, { length }]) => length);
    if (!removals.length) return false;
    const pages = removals.map(([id]) => pageOf(id));
    this.#add({ own, others, pages, removed: removals.flatMap(([, letters]) => letters), returned });
    return true;
  }

  #add(
    met: Partial<Record<"own" | "others" | "earlier" | "pages", Iterable<string>>> &
      Partial<Record<"removed" | "removedBeside" | "returned" | "returnedByOthers", Iterable<object>>>,
  ): void {
    const known = this.#meeting;
    this.#meeting = {
      own: join(known?.own, met.own),
      others: join(known?.others, met.others),
      earlier: join(known?.earlier, met.earlier),
      pages: join(known?.pages, met.pages),
      removed: join(known?.removed, met.removed),
      removedBeside: join(known?.removedBeside, met.removedBeside),
      returned: join(known?.returned, met.returned),
      returnedByOthers: join(known?.returnedByOthers, met.returnedByOthers),
    };
  }

  /** Returns what the user and others have put side by side since the last call. */
  take(): ReplaceConflict[] {
    const found = this.find();
    this.#meeting = undefined;
    return found;
  }

  /** The same, while they are still to be told. */
  find(): ReplaceConflict[] {
    if (!this.#meeting) return [];
    const { own: ownEvents, others: othersEvents, earlier, returned, returnedByOthers } = this.#meeting;
    const { removed: replaced, removedBeside } = this.#meeting;
    const removed = join(replaced, removedBeside);
    // What is permanent can't meet anything.
    for (const id of this.#arrived) if (!this.events.get(id)) this.#arrived.delete(id);
    const [back, othersBack] = [returned, returnedByOthers].map((letters) => this.replica.presentLetters(letters));
    const own = new Set([...this.#typedBy(ownEvents), ...back!]);
    const others = [...this.#typedBy(othersEvents), ...othersBack!];
    const [atReplaced, atBeside] = [replaced, removedBeside].map((some) => this.#standingAt(some));
    const present = (letters: readonly TypedLetters[]) => {
      if (letters.some((some) => back!.includes(some))) return this.replica.presentLetters(returned);
      if (letters.some((some) => othersBack!.includes(some))) return this.replica.presentLetters(returnedByOthers);
      const ops = new Set(letters.map(({ opId }) => opId));
      return this.#typedBy(new Set(Array.from(ops, eventOf))).filter(({ opId }) => ops.has(opId));
    };
    return this.#findBeside([...own], others).flatMap((letters) => {
      const [{ areThere, areBesideStruck }, beside] = [atReplaced!(letters), atBeside!(letters)];
      const areReplacing = areThere || beside.areThere;
      const isBeside = !areThere && !areBesideStruck && (beside.areThere || beside.areBesideStruck);
      // A word of its own beside the one that another has replaced has nothing to do with that.
      if (isBeside && !areRunningTogether(letters, own)) return [];
      const isAmong = (returned: readonly TypedLetters[]) => letters.some((some) => returned.includes(some));
      // What somebody has written beside words that come back has nothing to do with them.
      const isChance = !areReplacing && (isAmong(back!) || isAmong(othersBack!));
      if (isChance) return [];
      const [writing, othersWriting] = [true, false].map((isOwn) =>
        letters.flatMap((typed) => (own.has(typed) === isOwn ? eventOf(typed.opId) : [])),
      ) as [string[], string[]];
      const isEarlier = writing.some((id) => earlier.has(id)) && this.#isFirst(writing, othersWriting, removed);
      // Whoever has brought them back unites them with the same ones.
      const isUniting = (areReplacing || areBesideStruck || isBeside) && !isEarlier && !isAmong(othersBack!);
      const words = new ReplaceConflict(letters, own, isUniting, present, this.#findBeside, this.replica.places);
      return isEarlier && words.areSame ? [] : words;
    });
  }

  /** Returns what tells whether letters stand where others were, or beside such that are still there, as changes are tracked. */
  #standingAt(removed: ReadonlySet<object>) {
    const places = this.replica.placesOfRemoved(removed);
    const struck = new Set(this.replica.presentLetters(removed).map(({ id }) => id));
    const isThere = ({ id, index, text }: TypedLetters) =>
      places.some((place) => place.id === id && place.index >= index && place.index <= index + text.length);
    const isBesideStruck = ({ id, index, text }: TypedLetters) =>
      [letterBefore({ id, index }), letterBehind({ id, index: index + text.length })].some(
        (letter) => letter && struck.has(letter.id),
      );
    return (letters: readonly TypedLetters[]) => ({
      areThere: letters.some(isThere),
      areBesideStruck: letters.some(isBesideStruck),
    });
  }

  /**
   * Whether the user's words at a place were at the server before those of others, who may have been first elsewhere. Of a word that others had
   * replaced before its author could write it to the end, he has typed the beginning again, and that counts.
   */
  #isFirst(own: readonly string[], others: readonly string[], removed: ReadonlySet<object>): boolean {
    const isReplacing = (id: string) => this.#removedBy([id]).some((letter) => removed.has(letter));
    const [first, second] = [own, others].map((ids) => {
      const replacing = ids.filter(isReplacing);
      return new Set(replacing.length ? replacing : ids);
    });
    for (const id of this.#arrived) if (first!.has(id) || second!.has(id)) return first!.has(id);
    return false;
  }

  /** The spaces between such words part nothing. */
  readonly #findBeside: typeof findLettersBeside = (own, others) => {
    const { spaced } = this.replica;
    const isWord = (letters: TypedLetters) => !spaced.isSpace(letters);
    return findLettersBeside(own.filter(isWord), others.filter(isWord), spaced.findSpaces(this.events));
  };

  #othersIn(received: readonly string[]): string[] {
    return received.filter((id) => !this.#unstored.has(id));
  }

  #typedBy(ids: Iterable<string>): TypedLetters[] {
    return Array.from(ids).flatMap((id) => this.replica.typedBy(controlsOfWords(this.events, id)));
  }

  #removedBy(ids: Iterable<string>): object[] {
    return Array.from(ids).flatMap((id) => removedLetters(controlsOfWords(this.events, id)));
  }
}

function join<Item>(known: Iterable<Item> = [], more: Iterable<Item> = []): Set<Item> {
  return new Set([...known, ...more]);
}
