import type { FollowedPosition, NodeRef, Position, UpdateSelection } from "@zorvy/document-editor/editing";
import { compareOpIds, type DocumentTree, pageOf, type ReplicaNode } from "@zorvy/egwalker";
import { compareStructural, idGenerator, measured } from "@zorvy/signals";
import { CursorDirection, type ModelTreeNode, modelNodeRegistry, TextIdentity } from "@zorvy/zizove";
import { classifySnapshot } from "./classifySnapshot.ts";

const LETTER = /[\p{L}\p{N}]/u;

/** A selection that stays with its characters, also while they are gone. */
export interface KeptSelection {
  get(): UpdateSelection;
  release(): void;
}

/** Letters that are found as long as some of them are there. */
export interface KeptLetters {
  /** The place in front of them. */
  get(): Position | undefined;
  /** What they say now. */
  read(): string;
  /** What follows them in the word that their writer was in the midst of. */
  readRest(): string;
  /** The texts that have the first and the last of them. */
  holders(): NodeRef[];
  release(): void;
}

/** In front of a letter of a text. */
interface Place {
  readonly id: NodeRef;
  readonly index: number;
}

/** Letters of a text, which stand beside each other. */
export interface Letters {
  readonly id: NodeRef;
  readonly index: number;
  readonly text: string;
}

/** Keeps places and selections with their characters while others' edits are merged, and for steps of undo. */
export class KeptPlaces {
  /** What others have put last behind a caret in an empty paragraph. */
  brought: NodeRef | undefined;
  /** Whether others have left the user what stood in front of his caret when he did something last. */
  isWordLeft = true;

  /** `know` gets from the model what is needed to find a node in the tree. */
  constructor(
    private readonly tree: DocumentTree,
    private readonly know: (id: NodeRef) => ReplicaNode | undefined,
  ) {}

  /** The present one goes through a merge. Otherwise it is that of a step of undo, where the text may be another one now. */
  @measured("export-cursors")
  keepSelection([op, userId, ranges]: UpdateSelection, isPresent = false): KeptSelection {
    const kept = ranges.map((ends) => {
      const isCaret = compareStructural(ends[0], ends[1]);
      return ends.map((position) => {
        const shown = isCaret && isPresent ? atLineEnd(position) : position;
        const place =
          this.#keepBehindText(shown, isPresent, !isCaret) ||
          (isCaret && this.#keepLineEnd(shown)) ||
          this.#keepInText(shown);
        return isCaret ? this.#keepCaret(position, place, isPresent) : place;
      });
    });
    return {
      get: () => [
        op,
        userId,
        kept.map((ends, range) => {
          const [anchor, head] = ends.map((end, at) => onSide(end.get(), ranges[range]![at]![2]));
          return [anchor!, head!];
        }),
      ],
      release: () => kept.flat().forEach((position) => position.release()),
    };
  }

  /**
   * The end of a paragraph goes elsewhere when others cut that or join it with the next one, but not the text in front of it. What they
   * only write there comes before the present end, and behind the place of a step of undo.
   */
  #keepBehindText([id, , side]: Position, isPresent: boolean, isRange = false): FollowedPosition | undefined {
    const last = this.#lastBefore(id);
    const length = last && this.tree.getNode(last)?.isText ? this.tree.textOf(last).length : 0;
    if (!length) return undefined;
    const next = isPresent ? modelNodeRegistry.get(id)?.parent?.nextSibling?._id : undefined;
    const { get, release } = this.#keepInText([last!, length - 1, CursorDirection.RIGHT]);
    return {
      get: () => {
        const place = get();
        const [text, index] = place;
        const node = modelNodeRegistry.get(text);
        const end = node?.parent?.tail;
        if (!end || !TextIdentity.is(node)) return place;
        // What is selected begins with the end itself.
        const isAtEnd =
          (index === node.length - 1 && node.nextSibling === end) || (isRange && side === CursorDirection.LEFT);
        const isJoined = next !== undefined && !modelNodeRegistry.hasInModel(next);
        return isAtEnd || (isPresent && !isJoined) ? [end._id, 0, side] : place;
      },
      release,
    };
  }

  /**
   * What others write where a caret stands comes behind it, as they may be in the midst of a word, but for who goes on with his own letters in front
   * of it. Once they take away the letter there, the present caret goes along with what stands behind it: they may write something else for that, or
   * for both letters.
   */
  #keepCaret(position: Position, { get, release }: FollowedPosition, isPresent: boolean): FollowedPosition {
    const found = this.#lettersAround(position);
    if (!found) return { get, release };
    const { id, index, text, next, paragraph } = found;
    const isStruck = () => {
      const [text = id, at = 0] = letter.get() ?? [];
      return this.tree.isStruck({ id: text, index: at });
    };
    const letter = this.keepLetters({ id, index: Math.max(index, 0), text: text.charAt(Math.max(index, 0)) });
    const isAtEnd = idGenerator.isTail(atLineEnd(position)[0]);
    const [staysBehind, wasStruck] = [this.isWordLeft || !isPresent, isStruck()];
    const nextIndex = next === id ? index + 1 : 0;
    const cursor = next ? this.tree.keepCursor(next, nextIndex, true) : undefined;
    const replacement = next && isPresent ? this.#keepReplaced({ id: next, index: nextIndex }) : undefined;
    return {
      get: () => {
        const [place, beside, nextPlace] = [get(), letter.get(), cursor?.getPlace()];
        const end = beside ? undefined : replacement?.findEnd(nextPlace!);
        const behind = end ?? nextPlace;
        const isThere = modelNodeRegistry.hasInModel(place[0]);
        const holder = isThere ? modelNodeRegistry.get(place[0])!.parent : modelNodeRegistry.get(paragraph);
        if (!staysBehind || !beside || (isPresent && !wasStruck && isStruck())) {
          if (isPresent) this.isWordLeft = false;
          const isBehind = position[2] === CursorDirection.RIGHT || end !== undefined;
          const before = isBehind && behind && holder && endBefore(behind, holder);
          if (before && (!isThere || isInFront(place, before))) return before;
          return !isThere && isAtEnd && holder?.tail ? [holder.tail._id, 0, CursorDirection.LEFT] : place;
        }
        if (index < 0) return (holder?._id === paragraph && startOf(holder)) || place;
        const start = this.#behindWriter(beside, behind);
        return holder && modelNodeRegistry.get(start[0])?.parent === holder ? start : place;
      },
      release: () => {
        release();
        letter.release();
        cursor?.release();
        replacement?.release();
      },
    };
  }

  /**
   * The letter behind which a caret stands, and the text that has the next one. At the start of a paragraph that begins with letters, the index is -1.
   */
  #lettersAround([id, index, side]: Position) {
    const node = this.know(id);
    const paragraph = node?.isText ? node.parent : node;
    if (!node?.deepExists || !paragraph) return undefined;
    const siblings = [...paragraph.children()];
    let at = node.isText ? siblings.indexOf(node) : siblings.length;
    let before = node.isText ? index - Number(side === CursorDirection.LEFT) : -1;
    if (before < 0 && at > 0) before = this.#lengthOf(siblings[--at]!) - 1;
    const [text, next] = [siblings[at], siblings[at + 1]];
    const length = text ? this.#lengthOf(text) : 0;
    if (!text || !length || (before < 0 && at > 0)) return undefined;
    const nextText = before + 1 < length ? text : next && this.#lengthOf(next) ? next : undefined;
    return { id: text.id, index: before, text: this.tree.textOf(text.id), next: nextText?.id, paragraph: paragraph.id };
  }

  #lengthOf({ id, isText }: ReplicaNode): number {
    return isText ? this.tree.textOf(id).length : 0;
  }

  /** Finds what others write in place of a letter while that goes. */
  #keepReplaced({ id, index }: Place) {
    const letter = this.keepLetters({ id, index, text: "." });
    const known = new Set(this.tree.writersIn(id));
    return {
      findEnd: (place: Place): Place | undefined => {
        const writer = letter.get() ? undefined : this.tree.writerBefore(place.id, place.index + 1);
        if (!writer || known.has(writer)) return undefined;
        const [text, last] = this.#behindWriter([place.id, place.index, CursorDirection.LEFT], undefined);
        return { id: text, index: last + 1 };
      },
      release: () => letter.release(),
    };
  }

  /** Behind a letter, and what the same user has written on from there. */
  #behindWriter([id, index]: Position, next: Place | undefined): Position {
    const writerOf = (at: number) => this.tree.writerBefore(id, at + 1);
    const writer = writerOf(index);
    const end = next?.id === id ? next.index : this.tree.textOf(id).length;
    let last = index;
    while (writer && last + 1 < end && pageOf(writerOf(last + 1) ?? "") === pageOf(writer)) last++;
    return [id, last, CursorDirection.RIGHT];
  }

  /** A caret at the end of a paragraph that shows no text there stays in front of what others put behind it. */
  #keepLineEnd(position: Position): FollowedPosition | undefined {
    const [id] = position;
    const previous = this.#lastBefore(id);
    if (!previous) return undefined;
    const get = (): Position => {
      const [before, end] = [previous, id].map((node) => modelNodeRegistry.get(node));
      const next = before?.hasRoot && before.parent === end?.parent ? before.nextSibling : end;
      if (!next || next === end) return position;
      this.brought = next._id;
      return [next._id, 0, CursorDirection.LEFT];
    };
    return { get, release() {} };
  }

  /** What stands at the end of a paragraph. For a step of undo, the model may say something else than the replica there. */
  #lastBefore(end: NodeRef): NodeRef | undefined {
    const isKnown = () => this.tree.getNode(idGenerator.parentOfHeadOrTail(end)) || modelNodeRegistry.hasInModel(end);
    const paragraph = idGenerator.isTail(end) && isKnown() ? this.know(end) : undefined;
    return paragraph && ([...paragraph.children()].at(-1)?.id ?? idGenerator.head(paragraph.id));
  }

  /** Keeps a place of the page while others' edits are merged. */
  keepPosition(position: Position): FollowedPosition {
    return this.#keepBehindText(position, true) ?? this.#keepInText(position);
  }

  #keepInText(position: Position): FollowedPosition {
    const [id, index, side] = position;
    const node = this.tree.getNode(id) ?? (modelNodeRegistry.hasInModel(id) ? this.know(id) : undefined);
    if (!node?.isText || !node.deepExists || index > this.tree.textOf(id).length)
      return { get: () => position, release() {} };
    // Behind a character, it stays behind that, or behind the one before once that is gone.
    const isBehind = side === CursorDirection.RIGHT && index < this.tree.textOf(id).length;
    const cursor = this.tree.keepCursor(id, isBehind ? index + 1 : index, !isBehind);
    return {
      get: () => {
        const place = cursor.getPlace();
        if (isBehind && place.index) return [place.id, place.index - 1, side];
        const last = this.tree.textOf(place.id).length - 1;
        return place.index > last && last >= 0
          ? [place.id, last, CursorDirection.RIGHT]
          : [place.id, place.index, isBehind ? CursorDirection.LEFT : side];
      },
      release: () => cursor.release(),
    };
  }

  /** With what the writer of the letter in front of a place has gone on there since, to the end of the word. */
  restOfWord({ id, index }: Place): string {
    const text = this.tree.textOf(id);
    const writer = this.tree.writerBefore(id, index);
    const isWord = (at: number) => LETTER.test(text.charAt(at));
    const isGoingOn = (at: number) => {
      const next = this.tree.writerBefore(id, at + 1);
      return writer && next && pageOf(next) === pageOf(writer) && compareOpIds(next, writer) > 0;
    };
    let end = index;
    while (isWord(end - 1) && isWord(end) && isGoingOn(end)) end++;
    return text.slice(index, end);
  }

  /**
   * Holds on to letters through all that is merged. Tells the place in front of them, and nothing once none is left, and what they say now: as long
   * as they are in one text.
   */
  keepLetters({ id, index, text }: Letters): KeptLetters {
    this.know(id);
    const ends = [this.tree.keepCursor(id, index, true), this.tree.keepCursor(id, index + text.length)];
    return {
      read: () => {
        const [start, end] = ends.map((cursor) => cursor.getPlace());
        return start!.id === end!.id ? this.tree.textOf(start!.id).slice(start!.index, end!.index) : text;
      },
      readRest: () => this.restOfWord(ends[1]!.getPlace()),
      holders: () => ends.map((cursor) => cursor.getPlace().id),
      get: () => {
        const [start, end] = ends.map((cursor) => cursor.getPlace());
        const isEmpty = start!.id === end!.id && start!.index === end!.index;
        return isEmpty || !start!.exists ? undefined : [start!.id, start!.index, CursorDirection.LEFT];
      },
      release: () => ends.forEach((cursor) => cursor.release()),
    };
  }
}

/** In front of the next letter is the same place as behind this one, but where a line ends between them. */
function onSide([id, index, side]: Position, wanted: CursorDirection | undefined): Position {
  const node = modelNodeRegistry.get(id);
  const hasNext = TextIdentity.is(node) && index + 1 < node.length;
  const isBehind = side === CursorDirection.RIGHT;
  return isBehind && hasNext && wanted === CursorDirection.LEFT ? [id, index + 1, wanted] : [id, index, side];
}

/** Behind the last letter of a paragraph is its end, whatever nobody sees between the two, such as the end of a bookmark. */
function atLineEnd(position: Position): Position {
  const node = modelNodeRegistry.get(position[0]);
  const end = node?.parent?.tail;
  if (!end || !TextIdentity.is(node) || offsetIn(position) !== node.length) return position;
  let next = node.nextSibling;
  while (next && next !== end && classifySnapshot({ _typeName: next._typeName }).isMark) next = next.nextSibling;
  return next === end ? [end._id, 0, CursorDirection.LEFT] : position;
}

/** Whether one place is in front of another one in the same paragraph. */
function isInFront(first: Position, second: Position): boolean {
  if (first[0] === second[0]) return offsetIn(first) < offsetIn(second);
  let node = modelNodeRegistry.get(first[0])?.nextSibling;
  while (node && node._id !== second[0]) node = node.nextSibling;
  return node !== undefined;
}

/** Behind what stands in front of a letter, if that is in the paragraph. */
function endBefore({ id, index }: Place, paragraph: ModelTreeNode): Position | undefined {
  const node = modelNodeRegistry.get(id);
  if (node?.parent !== paragraph) return undefined;
  if (index) return [id, index - 1, CursorDirection.RIGHT];
  const before = node.prevSibling;
  return TextIdentity.is(before) && before.length ? [before._id, before.length - 1, CursorDirection.RIGHT] : undefined;
}

function offsetIn([, index, side]: Position): number {
  return index + Number(side === CursorDirection.RIGHT);
}

/** The start of a paragraph that begins with letters. */
function startOf(paragraph: ModelTreeNode | undefined): Position | undefined {
  const first = paragraph?.head?.nextSibling;
  return TextIdentity.is(first) ? [first._id, 0, CursorDirection.LEFT] : undefined;
}
