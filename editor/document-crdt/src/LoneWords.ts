import type { NodeRef, TreeInstruction } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, removedLetters, type TypedLetters } from "@zorvy/egwalker";
import {
  findAncestor,
  type ModelTreeNode,
  modelNodeRegistry,
  nodesBetween,
  ParagraphIdentity,
  TableRowIdentity,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { controlsOfWords } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/** What words can be left alone in. */
const HOLDERS = [ParagraphIdentity, TableRowIdentity];

/** Where the words of an event stand. */
interface Place {
  readonly words: readonly TypedLetters[];
  /** For each kind of holder, how long all texts there are. */
  readonly around: readonly (readonly (readonly [text: NodeRef, length: number])[])[];
}

/**
 * Knows where the user has written while others, who didn't know of that, deleted all the rest of the paragraph or row. His words stay, and he
 * may not see why.
 */
export class LoneWords {
  /** The user's events that others may not know yet, in their order, and those since he has words that were left alone. */
  readonly #own: string[] = [];
  /** Where their words were before others' events came. */
  #places: readonly Place[] = [];
  /** What was left alone since the user was told of it: the kind of holder by the event. */
  readonly #left = new Map<string, number>();
  /** What undo has brought back since then, where others have deleted what had taken its place. */
  #returned: readonly object[] = [];

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event of the user. */
  note({ id }: EditEvent<TreeInstruction>): void {
    this.#own.push(id);
  }

  /** To be called before others' events are merged. */
  notePlaces(): void {
    this.#places = this.#findPlaces();
  }

  /** To be called when they have been merged. Returns whether they are the first ones that leave words alone. */
  meet(received: readonly string[]): boolean {
    const last = received.findLast((id) => !this.#own.includes(id));
    if (last === undefined) return false;
    const wasLeft = this.#left.size > 0;
    const known = this.#own.findLastIndex((id) => this.events.isKnownTo(id, last)) + 1;
    if (known < this.#own.length) this.#findLeft(known);
    const firstLeft = this.#own.findIndex((id) => this.#left.has(id));
    this.#own.splice(0, firstLeft < 0 ? known : Math.min(known, firstLeft));
    return !wasLeft && this.#left.size > 0;
  }

  /** To be called before the user undoes events that have removed words. These may come back where all else is gone. */
  bringBack(ids: readonly string[]): void {
    const letters = ids.flatMap((id) => removedLetters(controlsOfWords(this.events, id)));
    this.#returned = [...this.#returned, ...letters];
  }

  /** Returns the words that are still alone since the user was told the last time, for each paragraph. */
  take(): string[] {
    const places = this.#findPlaces();
    const beside = findBeside(places);
    const paragraphs = new Set<ModelTreeNode>();
    for (const [index, { words }] of places.entries()) {
      const kind = this.#left.get(this.#own[index]!);
      if (kind === undefined || beside[index]![kind]!.length) continue;
      for (const { id } of words) {
        const paragraph = modelNodeRegistry.get(id)?.parent;
        if (paragraph) paragraphs.add(paragraph);
      }
    }
    for (const paragraph of this.#findReturned()) paragraphs.add(paragraph);
    this.#left.clear();
    this.#returned = [];
    const wordsIn = (paragraph: ModelTreeNode) => textsIn(paragraph).map(({ value }) => value);
    return Array.from(paragraphs, (paragraph) => wordsIn(paragraph).join(""));
  }

  /** The paragraphs that have nothing but words that came back. */
  #findReturned(): ModelTreeNode[] {
    const letters = this.replica.presentLetters(this.#returned);
    const lengths = new Map<ModelTreeNode, number>();
    for (const { id, text } of letters) {
      const paragraph = modelNodeRegistry.get(id)?.parent;
      if (paragraph) lengths.set(paragraph, (lengths.get(paragraph) ?? 0) + text.length);
    }
    const lengthOf = (paragraph: ModelTreeNode) => textsIn(paragraph).reduce((sum, { length }) => sum + length, 0);
    return [...lengths].flatMap(([paragraph, length]) => (length === lengthOf(paragraph) ? paragraph : []));
  }

  #findLeft(known: number): void {
    const places = this.#findPlaces().slice(known);
    const [before, after] = [findBeside(this.#places.slice(known)), findBeside(places)];
    for (const [index, { words }] of places.entries()) {
      // Who cuts a paragraph beside the words leaves the others where they are.
      const isGone = (text: NodeRef) => !modelNodeRegistry.hasInModel(text) || words.some(({ id }) => id === text);
      const isAlone = (kind: number) => {
        const texts = before[index]?.[kind] ?? [];
        return texts.length > 0 && !after[index]![kind]!.length && texts.every(isGone);
      };
      const kind = HOLDERS.findIndex((_, at) => isAlone(at));
      if (words.length && kind >= 0) this.#left.set(this.#own[known + index]!, kind);
    }
  }

  /** For each of the user's events. */
  #findPlaces(): Place[] {
    const known = new Map<ModelTreeNode, (readonly [NodeRef, number])[]>();
    const measure = (holder: ModelTreeNode) => {
      const lengths = known.get(holder) ?? textsIn(holder).map(({ _id, length }) => [_id, length] as const);
      known.set(holder, lengths);
      return lengths;
    };
    return this.#own.map((event) => {
      const words = this.replica.typedBy(controlsOfWords(this.events, event));
      const texts = new Set(words.flatMap(({ id }) => modelNodeRegistry.get(id) ?? []));
      const holdersOf = (kind: (typeof HOLDERS)[number]) =>
        new Set(Array.from(texts).flatMap((text) => findAncestor(text, kind.is) ?? []));
      return { words, around: HOLDERS.map((kind) => [...holdersOf(kind)].flatMap(measure)) };
    });
  }
}

/** Returns, for each place and kind of holder, the texts there that say more than what stands at these places. */
function findBeside(places: readonly Place[]): NodeRef[][][] {
  const own = new Map<NodeRef, number>();
  for (const { id, text } of places.flatMap(({ words }) => words)) own.set(id, (own.get(id) ?? 0) + text.length);
  const saysMore = ([text, length]: readonly [NodeRef, number]) => length > (own.get(text) ?? 0);
  return places.map(({ around }) => around.map((texts) => texts.filter(saysMore).map(([text]) => text)));
}

function textsIn(holder: ModelTreeNode): TextNode[] {
  return [...nodesBetween(holder.head!, holder.tail!)].filter(TextIdentity.is);
}
