import type { NodeRef, TreeInstruction } from "@zorvy/document-editor/editing";
import {
  type EditEvent,
  type EventManager,
  eventOf,
  pageOf,
  removedLetters,
  type TextPosition,
  type TypedLetters,
  undoneLetters,
} from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import {
  findAncestor,
  type ModelTreeNode,
  modelNodeRegistry,
  ParagraphIdentity,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { controlsOfWords } from "./controlsOfWords.ts";
import { FollowedWords, textsIn } from "./FollowedWords.ts";
import { HOLDERS, type LeftWords, RemainingWords } from "./RemainingWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import type { Letters } from "./replica/KeptPlaces.ts";
import { findUndone, takenByUndo, withoutEarlierUndos } from "./takenByUndo.ts";

type TextLength = readonly [text: NodeRef, length: number];

/** For each kind of holder, what is there. */
type Around<Item> = readonly (readonly Item[])[];

/** Where the words of an op stand. */
interface Place {
  readonly words: readonly TypedLetters[];
  readonly around: Around<TextLength>;
}

/**
 * The user writes into a paragraph, a row or a sentence while another user deletes all of it. His words stay there without the rest. This knows
 * where, so that he can be told. The same goes for words that he has deleted and brings back by undo after the other user has deleted the rest.
 */
export class SurroundingDeletions {
  /** He may have made events in pages that are closed by now. */
  readonly #pages = new Set<string>();
  /** The user's events that others may not know yet, in their order, and those since he has words that were left alone. */
  readonly #own: string[] = [];
  /** Where their words were before others' events came, by the op. */
  #places: ReadonlyMap<string, Place> = new Map();
  /** What was left alone since the user was told of it: the texts that said more around it, by the op. */
  readonly #left = new Map<string, Around<NodeRef>>();
  /** The events that have taken away the words on both sides of his since then. */
  readonly #removals = new Set<string>();
  /** Those that have taken away the beginning of a sentence that he went on with, and what finds his events there, as all of it stays. */
  readonly #mended = new Map<string, () => readonly string[]>();
  /** The texts that said more around letters when the user took them away. */
  readonly #taken = new WeakMap<object, Around<NodeRef>>();
  /** Those that he has brought back since he was told. */
  readonly #returned = new Set<object>();
  /** The paragraphs that he has begun where others had taken his away, and what tells whether that is back. */
  readonly #begun = new Map<NodeRef, () => boolean>();
  #told: readonly RemainingWords[] = [];

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event of the user. */
  note({ id }: EditEvent<TreeInstruction>): void {
    this.#pages.add(pageOf(id));
    this.#own.push(id);
    this.#noteTaken(this.#lettersOf([id]));
  }

  /** The user writes in this paragraph as others have taken away those where he was. */
  add(paragraph: NodeRef, former: readonly NodeRef[]): void {
    const places = former.map((id) => [id, this.replica.placedBy(id)] as const);
    // They may also have put them elsewhere.
    const isBack = () =>
      places.some(([id, event]) => modelNodeRegistry.hasInModel(id) && this.replica.placedBy(id) === event);
    this.#begun.set(paragraph, isBack);
  }

  /** The user goes on with a sentence of which others have taken away the beginning. All of it stays. */
  noteMended(removal: string, findEvents: () => readonly string[]): void {
    this.#removals.add(removal);
    this.#mended.set(removal, findEvents);
  }

  /** To be called before others' events are merged. */
  notePlaces(): void {
    for (const words of this.#told) words.notePlace();
    const findAround = surveyTexts();
    const typed = [...this.#typedBy(this.#own)];
    this.#places = new Map(typed.map(([op, words]) => [op, { words, around: findAround(words) }]));
  }

  /** To be called when they have been merged. Returns whether they are the first ones that leave words alone. */
  meet(received: readonly string[]): boolean {
    this.#told = this.#told.filter((words) => words.meet());
    const last = received.findLast((id) => !this.#own.includes(id));
    if (last === undefined) return false;
    const wasLeft = this.#left.size + this.#removals.size > 0;
    const typed = [...this.#typedBy(this.#own).values()].flat();
    // The last event of a step of undo stands for all of them.
    for (const id of withoutEarlierUndos(this.events, received)) {
      if (this.#pages.has(pageOf(id)) || !this.#leftIn(id, typed).length) continue;
      for (const earlier of takenByUndo(this.events, id)?.undoing ?? []) this.#removals.delete(earlier);
      this.#removals.add(id);
    }
    const known = this.#own.findLastIndex((id) => this.events.isKnownTo(id, last)) + 1;
    if (known < this.#own.length) this.#findLeft(this.#own.slice(known));
    const left = new Set(Array.from(this.#left.keys(), eventOf));
    const isAmid = (id: string) => Array.from(this.#removals).some((removal) => !this.events.isKnownTo(id, removal));
    const firstLeft = this.#own.findIndex((id) => left.has(id) || isAmid(id));
    this.#own.splice(0, firstLeft < 0 ? known : Math.min(known, firstLeft));
    return !wasLeft && this.#left.size + this.#removals.size > 0;
  }

  /**
   * To be called before the user undoes events, or does them again. What it returns has to be called after that, and tells whether words came back
   * that may be alone.
   */
  followUndo(ids: readonly string[]): () => boolean {
    const letters = this.#lettersOf(ids);
    const gone = letters.filter((letter) => !this.#isPresent(letter));
    return () => {
      const returned = gone.filter((letter) => this.#taken.get(letter)?.some(isAny) && this.#isPresent(letter));
      for (const letter of returned) this.#returned.add(letter);
      this.#noteTaken(letters);
      return returned.length > 0;
    };
  }

  /** Returns the words that are still alone since the user was told the last time, for each paragraph or removal. */
  take(): LeftWords[] {
    const own = this.#typedBy(this.#own);
    const lacksLetters = (id: NodeRef) => this.replica.lacksLetters(id);
    const returned = Array.from(this.#returned, (letter) => ({
      words: this.replica.presentLetters([letter]),
      // What its authors have taken back was as little there when the user wrote his words.
      around: (this.#taken.get(letter) ?? []).map((texts) => (texts.some(lacksLetters) ? texts : [])),
    }));
    const others = returned.flatMap(({ words }) => words.filter(({ opId }) => !own.has(opId)));
    const saysMore = findMore([...own.values(), others].flat());
    const left = Array.from(this.#left, ([op, around]) => ({ words: own.get(op) ?? [], around }));
    const paragraphs = new Map<ModelTreeNode, RemainingWords>();
    for (const { words, around } of [...left, ...returned]) {
      const kind = findLeftBy(words, around, saysMore);
      const paragraph = modelNodeRegistry.get(words[0]?.id ?? "")?.parent;
      if (!kind || !paragraph || paragraphs.has(paragraph)) continue;
      paragraphs.set(paragraph, new RemainingWords(paragraph, kind, this.replica));
    }
    for (const [id, isBack] of this.#begun) {
      const paragraph = modelNodeRegistry.hasInModel(id) ? modelNodeRegistry.get(id)! : undefined;
      if (paragraph && textsIn(paragraph).length && !isBack())
        paragraphs.set(paragraph, new RemainingWords(paragraph, HOLDERS[0]!, this.replica, isBack));
    }
    this.#begun.clear();
    this.#left.clear();
    this.#returned.clear();
    const found = [...paragraphs.values()];
    this.#told = [...this.#told, ...found];
    const typed = [...own.values()].flat();
    const amid = [...this.#removals].flatMap((removal) => {
      const mended = this.#mended.get(removal);
      const left = mended ? inOrder([...this.#typedBy(mended()).values()].flat()) : this.#leftIn(removal, typed);
      const letters = left.filter(({ id }) => !paragraphs.has(modelNodeRegistry.get(id)!.parent!));
      return letters.length ? this.#follow(letters, removal) : [];
    });
    this.#removals.clear();
    this.#mended.clear();
    return [...found, ...amid];
  }

  /** There is nothing to tell any more once the words around them are back, or have been moved themselves. */
  #follow(letters: readonly Letters[], removal: string): LeftWords {
    const words = new FollowedWords(letters, this.replica);
    // Who has cut them out may do that again, and then take it back once more to paste them.
    const { first } = findUndone(this.events, this.events.get(removal)!);
    const isUndone = () => this.events.isUndone(first);
    const wasUndone = isUndone();
    const areBack = () => this.events.get(first) !== undefined && isUndone() !== wasUndone;
    return {
      get text() {
        return words.textNow;
      },
      get range() {
        return areBack() ? undefined : words.range;
      },
    };
  }

  /**
   * Of words that the user has typed, returns those amid what others have taken away without knowing them. Who does that by undo also leaves those
   * that he knows, however old they are.
   */
  #leftIn(removal: string, latest: readonly TypedLetters[]): Letters[] {
    const { events, replica } = this;
    const undo = takenByUndo(events, removal);
    const letters = undo?.letters ?? (latest.length ? removedLetters(controlsOfWords(events, removal)) : []);
    const removed = letters.filter((letter) => !this.#isPresent(letter));
    if (!removed.length) return [];
    const since = undo?.since.filter((id) => this.#pages.has(pageOf(id)));
    const typed = since ? [...this.#typedBy(since).values()].flat() : latest;
    const places = replica.placesOfRemoved(removed);
    const isLeft = ({ opId }: TypedLetters) => undo !== undefined || !events.isKnownTo(eventOf(opId), removal);
    return holdersOf(places, ParagraphIdentity)
      .flatMap((paragraph) => wordsAmid(places, typed, textsIn(paragraph)))
      .flatMap((words) => (words.every(isLeft) ? words : []));
  }

  #findLeft(unknown: readonly string[]): void {
    const ops = new Set(unknown);
    const before = [...this.#places].filter(([op]) => ops.has(eventOf(op)));
    const saidMore = findMore(before.flatMap(([, { words }]) => words));
    const typed = this.#typedBy(unknown);
    const saysMore = findMore([...typed.values()].flat());
    for (const [op, place] of before) {
      const around = place.around.map((texts) => texts.filter(saidMore).map(([text]) => text));
      if (findLeftBy(typed.get(op) ?? [], around, saysMore)) this.#left.set(op, around);
    }
  }

  /** What these events have typed and removed, also if somebody has undone that. */
  #lettersOf(ids: readonly string[]): object[] {
    return ids.flatMap((id) => Object.values(undoneLetters(controlsOfWords(this.events, id))).flat());
  }

  /**
   * Notes what is around those of a step's letters that are gone. The others go when these come back, so they don't count. Nor does what others have
   * written into letters that are gone a second time, as they are while their author takes back that he has moved them.
   */
  #noteTaken(letters: readonly object[]): void {
    const gone = letters.filter((letter) => !this.#taken.has(letter) && !this.#isPresent(letter));
    if (!gone.length) return;
    const saysMore = findMore(this.replica.presentLetters(letters));
    const findAround = surveyTexts();
    for (const letter of gone) {
      const id = this.replica.shownHolderOf(letter);
      const around = findAround(id ? [{ id }] : []);
      this.#taken.set(
        letter,
        around.map((texts) => texts.filter(saysMore).map(([text]) => text)),
      );
    }
  }

  #isPresent(letter: object): boolean {
    return this.replica.presentLetters([letter]).length > 0;
  }

  /** By the op. */
  #typedBy(ids: readonly string[]): ReadonlyMap<string, readonly TypedLetters[]> {
    return groupBy(
      ids.flatMap((id) => this.replica.typedBy(controlsOfWords(this.events, id))),
      ({ opId }) => opId,
    );
  }
}

/** Returns what finds the texts around places in a document that stays as it is. */
function surveyTexts(): (places: readonly { readonly id: NodeRef }[]) => Around<TextLength> {
  const known = new Map<ModelTreeNode, readonly TextLength[]>();
  const measure = (holder: ModelTreeNode) => {
    const lengths = known.get(holder) ?? textsIn(holder).map(({ _id, length }) => [_id, length] as const);
    known.set(holder, lengths);
    return lengths;
  };
  return (places) => HOLDERS.map((kind) => holdersOf(places, kind).flatMap(measure));
}

function holdersOf(places: readonly { readonly id: NodeRef }[], kind: (typeof HOLDERS)[number]): ModelTreeNode[] {
  const texts = new Set(
    places.flatMap(({ id }) => (modelNodeRegistry.hasInModel(id) ? modelNodeRegistry.get(id)! : [])),
  );
  return [...new Set(Array.from(texts).flatMap((text) => findAncestor(text, kind.is) ?? []))];
}

/** Returns the words of one paragraph as they stand there. */
function inOrder(words: readonly TypedLetters[]): TypedLetters[] {
  const paragraph = modelNodeRegistry.get(words[0]?.id ?? "")?.parent;
  const texts = paragraph ? textsIn(paragraph) : [];
  return texts.flatMap(({ _id }) => words.filter(({ id }) => id === _id).sort((a, b) => a.index - b.index));
}

/** For each two places between which these texts say nothing but some of the words, returns these. */
function wordsAmid(
  places: readonly TextPosition[],
  words: readonly TypedLetters[],
  texts: readonly TextNode[],
): TypedLetters[][] {
  const starts = new Map<NodeRef, number>();
  let length = 0;
  for (const text of texts) {
    starts.set(text._id, length);
    length += text.length;
  }
  const inOrder = <Place extends TextPosition>(some: readonly Place[]) =>
    some
      .flatMap((place) => (starts.has(place.id) ? { place, at: starts.get(place.id)! + place.index } : []))
      .sort((a, b) => a.at - b.at);
  const typed = inOrder(words);
  return inOrder(places).map(({ at: start }, index, all) => {
    const end = all[index + 1]?.at ?? start;
    const amid = typed.flatMap(({ place, at }) => (at >= start && at + place.text.length <= end ? place : []));
    return amid.reduce((sum, { text }) => sum + text.length, 0) === end - start ? amid : [];
  });
}

/** Returns what tells whether a text says more than these words. */
function findMore(words: readonly TypedLetters[]): (text: TextLength) => boolean {
  const lengths = new Map<NodeRef, number>();
  for (const { id, text } of words) lengths.set(id, (lengths.get(id) ?? 0) + text.length);
  return ([text, length]) => length > (lengths.get(text) ?? 0);
}

/** Returns in what words are alone, if others have deleted what was around them there. Whoever cuts that off leaves it where it is. */
function findLeftBy(
  words: readonly TypedLetters[],
  around: Around<NodeRef>,
  saysMore: (text: TextLength) => boolean,
): (typeof HOLDERS)[number] | undefined {
  if (!words.length) return undefined;
  const isThere = (id: NodeRef) => modelNodeRegistry.hasInModel(id) && saysMore([id, lengthOf(id)]);
  return HOLDERS.find((kind, at) => {
    const former = around[at] ?? [];
    if (!former.length || former.some(isThere)) return false;
    return !holdersOf(words, kind).some((holder) => textsIn(holder).some(({ _id, length }) => saysMore([_id, length])));
  });
}

function lengthOf(id: NodeRef): number {
  const text = modelNodeRegistry.get(id);
  return TextIdentity.is(text) ? text.length : 0;
}

function isAny({ length }: readonly unknown[]): boolean {
  return length > 0;
}
