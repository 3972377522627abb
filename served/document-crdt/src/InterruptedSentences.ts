import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, removedLetters, type TextPosition, undoneLetters } from "@zorvy/egwalker";
import { groupBy } from "@zorvy/utils";
import { controlsOfWords, isCuttingOut } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/** The end of a sentence, and the beginning of the next one. Abbreviations end with a full stop, too. */
const SENTENCE_END = /[.!?…]["»”)]*(?=\s+["«“(]*\p{Lu})/gu;

/**
 * The last letter that others knew of a word, and what its author has gone on with, if the word wasn't complete. Behind a point or a comma, a number may
 * go on.
 */
const GOES_ON = /^(?:\p{N}\S|.\p{P}?[\p{L}\p{N}])/su;

/** What others have done with the beginning of a sentence. */
interface Removal {
  /** The event that has deleted it. */
  readonly removal: string;
  /** Whether that has written something else for these letters alone. */
  readonly isCorrecting: boolean;
}

/** The beginning of a sentence, to be typed again where it was. */
export interface InterruptedSentence extends Removal {
  readonly ops: TreeInstruction[];
  /** The latest events of the version in which it was there. */
  readonly frontier: readonly string[];
  /** The event that has gone on with the sentence. */
  readonly rest: string;
  /** Returns all events that have done so, or typed the beginning again. */
  readonly findAll: () => readonly string[];
}

interface OwnEvent {
  readonly id: string;
  /** Whether it has typed again what others had deleted. */
  readonly isMending: boolean;
  /** All events that the user has made without going elsewhere. */
  readonly go: readonly string[];
}

/** What the user has typed in one go, as others have found it: they didn't know it, or else have deleted or left it. */
interface Stretch extends TextPosition {
  readonly text: string;
  readonly fate: "new" | "mended" | "gone" | "kept";
}

/**
 * The user types a sentence while another user deletes or rejects its beginning. Only the rest would stay, which may say the opposite. So the user's
 * page types the beginning again, as if it hadn't heard of the deletion. When that is undone, the beginning is there only once.
 */
export class InterruptedSentences {
  /** The user's events, from the last one on that is permanent. What some of the others know may be new to the rest of them. */
  readonly #own: OwnEvent[] = [];
  #go: string[] = [];
  /** The latest events that he knew before others' came. */
  #frontier: readonly string[] | undefined;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event that the user makes. */
  note({ id }: EditEvent<TreeInstruction>, isMending = false): void {
    this.#go.push(id);
    this.#own.push({ id, isMending, go: this.#go });
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.#go = [];
  }

  /** To be called before others' events are merged into this version. */
  notePlaces(frontier: readonly string[]): void {
    this.#frontier = frontier;
  }

  /** To be called when they have been merged. */
  take(): InterruptedSentence[] {
    const { events } = this;
    const frontier = this.#frontier;
    this.#frontier = undefined;
    const later = frontier ? events.after(frontier) : [];
    const torn = this.#findTorn(later);
    if (!torn.length) return [];
    const removed = new Set(later.flatMap((id) => this.#removedBy(id)));
    events.takeOut(later);
    const words = torn.map(({ unknown, ...removal }) => {
      const { id: rest, go } = unknown[0]!;
      const findAll = () => go.slice(go.indexOf(rest));
      const ops = this.#mend(unknown, removed, removal.isCorrecting);
      return { ...removal, ops, frontier: frontier!, rest, findAll };
    });
    events.putBack(later);
    return words.filter(({ ops }) => ops.length);
  }

  /** For each sentence of which others may have deleted the beginning, returns the user's events there that they didn't know. */
  #findTorn(later: readonly string[]): (Removal & { readonly unknown: readonly OwnEvent[] })[] {
    const { events } = this;
    const typed = new Map<readonly string[], ReadonlySet<object>>();
    const torn = new Map<readonly string[], Removal & { readonly next: number }>();
    // Everybody knows what is permanent.
    this.#own.splice(0, this.#own.findIndex(({ id }) => events.get(id)) - 1);
    for (const id of later) {
      const removed = this.#removedBy(id);
      if (!removed.length) continue;
      const next = this.#own.findLastIndex((own) => !events.get(own.id) || events.isKnownTo(own.id, id)) + 1;
      const go = this.#own[next]?.go;
      if (!go || go !== this.#own[next - 1]?.go) continue;
      if (!typed.has(go)) typed.set(go, new Set(go.flatMap((own) => this.#typedBy(own))));
      const isOwn = (letters: object) => typed.get(go)!.has(letters);
      const isCorrecting = removed.every(isOwn) && this.replica.typedBy(controlsOfWords(events, id)).length > 0;
      const isLast = next >= (torn.get(go)?.next ?? 0);
      if (removed.some(isOwn) && isLast) torn.set(go, { next, removal: id, isCorrecting });
    }
    const found = Array.from(torn, ([go, { next, ...removal }]) => ({
      unknown: this.#own.slice(next).filter((own) => own.go === go && this.#isLeft(own.id)),
      ...removal,
    }));
    return found.filter(({ unknown }) => unknown.length);
  }

  /** Whether nobody has deleted what an event has typed, or means to. */
  #isLeft(event: string): boolean {
    const letters = this.replica.typedBy(controlsOfWords(this.events, event));
    return letters.some((typed) => !this.replica.isStruck(typed));
  }

  /**
   * Nothing where others have corrected the sentence: they have left some of it, and the word that he was typing, or a part of that, or have written
   * something else for words that were complete. Where he has gone on no longer, they have deleted all of it, and what he had typed again goes, too.
   */
  #mend(unknown: readonly OwnEvent[], removed: ReadonlySet<object>, isCorrecting: boolean): TreeInstruction[] {
    const stretches = this.#stretchesOf(unknown, removed);
    const next = stretches.findIndex(({ fate }) => fate === "new");
    if (next < 0) {
      const isCorrected = stretches.some(({ fate }) => fate === "kept");
      const mended = isCorrected ? [] : stretches.filter(({ fate }) => fate === "mended");
      return mended.reverse().map(({ id, index, text }) => [TreeOp.DeleteText, id, index, text.length]);
    }
    const known = stretches.slice(0, next);
    const [before, rest] = [known, stretches.slice(next)].map((some) => some.map(({ text }) => text).join(""));
    const ends = Array.from(`${before}${rest}`.matchAll(SENTENCE_END), (end) => end.index + end[0].length);
    const sentence = ends.findLast((end) => end <= before!.length) ?? 0;
    const word = before!.search(/\S*$/);
    const torn: Stretch[] = [];
    let end = before!.length;
    for (const stretch of known.reverse()) {
      if (end <= sentence || stretch.fate === "kept") break;
      const skipped = Math.max(sentence - end + stretch.text.length, 0);
      end -= stretch.text.length - skipped;
      torn.unshift({ ...stretch, index: stretch.index + skipped, text: stretch.text.slice(skipped) });
    }
    const goesOn = (isCorrecting ? GOES_ON : /^.\S/s).test(`${before!.slice(-1)}${rest}`);
    const isWordTorn = end <= word && word < before!.length && goesOn;
    return (end <= sentence && !isCorrecting) || isWordTorn ? typeAgain(torn) : [];
  }

  /** Returns what the user has typed in one go, as far as it stands side by side with what the others didn't know. */
  #stretchesOf(unknown: readonly OwnEvent[], removed: ReadonlySet<object>): Stretch[] {
    const { replica } = this;
    const fates = new Map(unknown.map(({ id, isMending }) => [id, isMending ? "mended" : "new"] as const));
    const stretches = unknown[0]!.go.flatMap((event) => {
      const fate = fates.get(event) ?? "kept";
      return this.#typedBy(event).flatMap((letters): Stretch[] =>
        replica
          .presentLetters([letters])
          .map(({ id, index, text }) => ({ id, index, text, fate: removed.has(letters) ? "gone" : fate })),
      );
    });
    const first = stretches.find(({ fate }) => fate === "new") ?? stretches.find(({ fate }) => fate === "mended");
    const parent = first && replica.parentOf(first.id);
    if (!parent) return [];
    const order = new Map(Array.from(replica.childrenOf(parent), (id, at) => [id, at]));
    const sorted = stretches
      .filter(({ id }) => order.has(id))
      .sort((a, b) => order.get(a.id)! - order.get(b.id)! || a.index - b.index);
    const isBeside = (before: Stretch | undefined, after: Stretch | undefined) => {
      if (!before || !after) return false;
      const end = before.index + before.text.length;
      if (before.id === after.id) return end === after.index;
      const isNext = order.get(before.id)! + 1 === order.get(after.id);
      return isNext && !after.index && end === replica.textOf(before.id).length;
    };
    let start = sorted.indexOf(first);
    let end = start + 1;
    while (isBeside(sorted[start - 1], sorted[start])) start--;
    while (isBeside(sorted[end - 1], sorted[end])) end++;
    return sorted.slice(start, end);
  }

  #typedBy(event: string): object[] {
    return undoneLetters(controlsOfWords(this.events, event)).typed;
  }

  /** What is cut out comes back elsewhere. */
  #removedBy(event: string): object[] {
    return isCuttingOut(this.events, event) ? [] : removedLetters(controlsOfWords(this.events, event));
  }
}

/**
 * In one piece, and right in front of what the others didn't know. Otherwise what they have written in place of the letters, which stands right behind
 * these, could come in between.
 */
function typeAgain(torn: readonly Stretch[]): TreeInstruction[] {
  if (torn.every(({ fate }) => fate !== "gone")) return [];
  const texts = Array.from(groupBy(torn, ({ id }) => id).values());
  return texts.reverse().flatMap((stretches): TreeInstruction[] => {
    const [{ id, index }] = stretches as [Stretch];
    const text = stretches.map((stretch) => stretch.text).join("");
    return [
      [TreeOp.InsertText, id, index + text.length, text],
      [TreeOp.DeleteText, id, index, text.length],
    ];
  });
}
