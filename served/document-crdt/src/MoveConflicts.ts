import { type NodeRef, type PositionRange, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, pageOf } from "@zorvy/egwalker";
import { type ModelTreeNode, modelNodeRegistry } from "@zorvy/zizove";
import { FollowedWords, wordsIn } from "./FollowedWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { isTakenBack } from "./replica/DoubleMoves.ts";

/** What has become of words that the user has moved. */
export interface MisplacedWords {
  readonly text: string;
  /** Where they are now. Nothing while they are gone. */
  readonly range: PositionRange | undefined;
  /** Whether they are where the user wants them: others have undone what they did, or he has moved them again, or undone that. */
  readonly isInPlace: boolean;
}

interface Move {
  readonly event: string;
  readonly node: NodeRef;
}

/** Words that stand where the user has moved them, before others' events are merged. */
interface Place extends Move {
  /** What a paragraph stands behind. Nothing for words within one. */
  readonly previous: NodeRef | undefined;
  readonly words: FollowedWords;
  /** Those in which the words stand. */
  readonly paragraphs: readonly NodeRef[];
}

/**
 * The user moves text while another user deletes it, moves it elsewhere or joins it with the paragraph before. What the other user did counts. This
 * knows of which text that is so, so that the user can be told.
 */
export class MoveConflicts {
  /** The moves that others may not know yet. */
  #moves: readonly Move[] = [];
  /** The user's events since the first of them. */
  readonly #own = new Set<string>();
  #places: readonly Place[] = [];
  /** What was misplaced since the user was told of it. */
  #misplaced: readonly Place[] = [];

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event of the user. */
  note({ id: event, ops = [] }: EditEvent<TreeInstruction>): void {
    const nodes = new Set(ops.flatMap((op) => (op[0] === TreeOp.Move ? op[1] : [])));
    if (nodes.size) this.#moves = [...this.#moves, ...Array.from(nodes, (node) => ({ event, node }))];
    if (this.#moves.length) this.#own.add(event);
  }

  /** To be called before others' events are merged. */
  notePlaces(): void {
    this.#moves = this.#moves.filter(({ event }) => this.events.get(event));
    this.#places = this.#moves.flatMap((move) => {
      if (this.replica.placedBy(move.node) !== move.event) return [];
      const node = liveNode(move.node);
      const isParagraph = node?.head !== undefined;
      const letters = isParagraph ? wordsIn(node) : this.replica.ownLettersOf(move.node);
      if (!letters.length) return [];
      const previous = isParagraph ? node.prevSibling!._id : undefined;
      const paragraphs = letters.flatMap(({ id }) => paragraphOf(id) ?? []);
      return { ...move, previous, words: new FollowedWords(letters, this.replica), paragraphs };
    });
  }

  /** To be called when they have been merged. Returns whether they are the first ones that misplace something. */
  meet(received: readonly string[]): boolean {
    const wasMisplaced = this.#misplaced.length > 0;
    const others = received.filter((id) => !this.#own.has(id));
    const isUnknown = ({ event }: Move) => others.some((id) => !this.events.isKnownTo(event, id));
    const misplaced = this.#places.filter((place) => isUnknown(place) && !this.#isInPlace(place));
    for (const place of this.#places) if (!misplaced.includes(place)) place.words.release();
    this.#places = [];
    this.#misplaced = [...this.#misplaced, ...misplaced];
    const last = others.at(-1);
    if (last) this.#moves = this.#moves.filter(({ event }) => !this.events.isKnownTo(event, last));
    if (!this.#moves.length) this.#own.clear();
    return !wasMisplaced && misplaced.length > 0;
  }

  /** Returns what is still misplaced since the user was told the last time. It is followed from then on, as he may be told of it for long. */
  take(): MisplacedWords[] {
    const misplaced = this.#misplaced.filter((place) => !this.#isInPlace(place));
    for (const place of this.#misplaced) if (!misplaced.includes(place)) place.words.release();
    this.#misplaced = [];
    const isInPlace = (place: Place) => this.#isInPlace(place);
    const isUndone = ({ event }: Place) => this.events.get(event) !== undefined && isTakenBack(this.events, event);
    return misplaced.map((place) => ({
      text: place.words.text,
      get range() {
        return place.words.range;
      },
      get isInPlace() {
        return isUndone(place) || isInPlace(place);
      },
    }));
  }

  #isInPlace(place: Place): boolean {
    const { words, event } = place;
    if (!words.range || !this.#isHeld(place)) return false;
    if (!place.previous) return true;
    // Others may have joined it with what was moved together with it.
    const id = this.replica.holderOf(place.node) ?? place.node;
    const node = liveNode(id);
    if (!node) return false;
    const placedBy = this.replica.placedBy(id);
    if (placedBy && pageOf(placedBy) === pageOf(event)) return true;
    return id === place.node && node.prevSibling!._id === place.previous;
  }

  /** Whether some of the words are still in their paragraphs, or in what others have cut off from these. */
  #isHeld({ event, paragraphs, words }: Place): boolean {
    const holders = paragraphs.map((id) => this.replica.holderOf(id) ?? id);
    return words.holders.some((text) => {
      const id = paragraphOf(text);
      if (!id) return false;
      if (holders.includes(id)) return true;
      const cutBy = this.replica.cutBy(id);
      return cutBy !== undefined && this.events.get(cutBy) !== undefined && !this.events.isKnownTo(cutBy, event);
    });
  }
}

function paragraphOf(text: NodeRef): NodeRef | undefined {
  return modelNodeRegistry.get(text)?.parent?._id;
}

function liveNode(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}
