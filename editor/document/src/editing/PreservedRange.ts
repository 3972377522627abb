import { observable } from "@zorvy/signals";
import {
  type CursorDirection,
  type CursorLike,
  MapperCursor,
  modelNodeRegistry,
  Ordering,
  TextIdentity,
} from "@zorvy/zizove";
import type { NodeRef } from "../instructions/Instruction.ts";
import { type StableCursor, stableCursors } from "../instructions/StableCursors.ts";
import { paragraphOf, toCaretPosition } from "../positions/positions.ts";
import { compareCursors } from "../positions/rangeBetween.ts";
import { commandManager } from "./CommandManager.ts";

/** The position of one end before its text was deleted, and that text. */
interface Home {
  readonly id: NodeRef;
  readonly text: string | undefined;
  readonly index: number;
  readonly direction: CursorDirection;
}

/**
 * The range, or the caret position, that the user is about to act on, for example to add a comment. It stays with its
 * characters during edits. If they are deleted, `isGone` is true until they are restored.
 */
export class PreservedRange {
  readonly #isCaret: boolean;
  readonly #paragraph: NodeRef;
  /** Both ends before each deletion, the oldest first. */
  readonly #homes: (readonly [Home, Home])[] = [];
  readonly #stopListening: () => void;
  #ends: readonly [StableCursor, StableCursor];
  /** Whether the text was deleted and restored. It is no longer selected then. */
  hasReturned = false;
  @observable.ref accessor #moves = 0;

  constructor(from: CursorLike, to: CursorLike) {
    this.#isCaret = compareCursors(from, to) === Ordering.EQ;
    this.#paragraph = paragraphOf(toCaretPosition(from))._id;
    this.#ends = [this.#keep(from), this.#keep(to)];
    this.#stopListening = commandManager.emitter.subscribe("afterModelChange", () => this.#comeBack());
  }

  /** The start of the text or, if that is deleted, the position where it was. */
  get from(): CursorLike {
    void this.#moves;
    return toCaretPosition(this.#ends[0].cursor);
  }

  get to(): CursorLike {
    const { from } = this;
    const to = toCaretPosition(this.#ends[1].cursor);
    return compareCursors(from, to) === Ordering.LT ? to : from;
  }

  get isGone(): boolean {
    const { from, to } = this;
    if (!this.#homes.length) return false;
    // A caret position survives the deletion of the characters next to it.
    return this.#isCaret ? !modelNodeRegistry.get(this.#paragraph)?.hasRoot : compareCursors(from, to) === Ordering.EQ;
  }

  release(): void {
    this.#stopListening();
    for (const end of this.#ends) stableCursors.release(end);
  }

  #keep(cursor: CursorLike): StableCursor {
    const noteHomes = () => this.#homes.push([homeOf(this.#ends[0]), homeOf(this.#ends[1])]);
    return stableCursors.keep(cursor, () => this.#moves++, noteHomes);
  }

  #comeBack(): void {
    const index = this.#homes.findIndex((ends) => ends.every(findHome));
    if (index < 0) return;
    const [from, to] = this.#homes[index]!.map(findHome) as [MapperCursor, MapperCursor];
    this.#homes.length = index;
    for (const end of this.#ends) stableCursors.release(end);
    this.#ends = [this.#keep(from), this.#keep(to)];
    this.hasReturned = true;
    this.#moves++;
  }
}

function homeOf({ cursor: { node, index, direction } }: StableCursor): Home {
  return { id: node._id, text: TextIdentity.is(node) ? node.value : undefined, index, direction };
}

/** The text may have been extended at either end since then. */
function findHome({ id, text, index, direction }: Home): MapperCursor | undefined {
  const node = modelNodeRegistry.get(id);
  if (!node?.hasRoot) return undefined;
  const start = text !== undefined && TextIdentity.is(node) ? node.value.indexOf(text) : 0;
  return start < 0 ? undefined : new MapperCursor(node, start + index, direction);
}
