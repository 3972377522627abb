import { service } from "@zorvy/signals";
import {
  CursorDirection,
  type CursorLike,
  findAncestor,
  MapperCursor,
  type ModelTreeNode,
  modelNodeRegistry,
} from "@zorvy/zizove";
import { followPosition } from "./followPosition.ts";
import type { Position, TreeInstruction } from "./Instruction.ts";

const { LEFT, RIGHT } = CursorDirection;

/**
 * A cursor that survives all edits. It may end up on an invisible node: `toCaretPosition` finds the nearest valid
 * position.
 */
export interface StableCursor {
  readonly cursor: MapperCursor;
}

/** A position that is updated during edits until it is released. */
export interface FollowedPosition {
  get(): Position;
  release(): void;
}

interface TrackedCursor {
  cursor: MapperCursor;
  /** Whether its character was deleted since the last `keepThrough`. */
  isLost?: boolean;
  readonly onMove: (() => void) | undefined;
  readonly beforeLoss: (() => void) | undefined;
}

/** Keeps cursors with their characters while instructions split, join and delete nodes. */
export class StableCursors {
  readonly #byNode = new Map<ModelTreeNode, Set<TrackedCursor>>();

  /**
   * Tracks a cursor until `release`. Within a command, use `commandManager.keep`, which releases it automatically.
   * `beforeLoss` is called before the character at the cursor is deleted.
   */
  keep(cursor: CursorLike, onMove?: () => void, beforeLoss?: () => void): StableCursor {
    const kept = { cursor: new MapperCursor(cursor), onMove, beforeLoss };
    this.#add(kept);
    return kept;
  }

  release(stable: StableCursor): void {
    const { node } = stable.cursor;
    const onNode = this.#byNode.get(node);
    if (onNode?.delete(stable as TrackedCursor) && !onNode.size) this.#byNode.delete(node);
  }

  /**
   * Call this before text nodes are deleted and recreated. `follow` tracks their characters during that time. Returns a
   * function that moves the cursors back to their characters.
   */
  keepThrough(follow: (position: Position) => FollowedPosition): () => void {
    const followed = [...this.#byNode.values()].flatMap((onNode) =>
      Array.from(onNode, (kept) => {
        const { node, index, direction } = kept.cursor;
        kept.isLost = false;
        return [kept, follow([node._id, index, direction])] as const;
      }),
    );
    return () => {
      for (const [kept, position] of followed) {
        const [id, ...place] = position.get();
        position.release();
        const node = modelNodeRegistry.get(id);
        if (!kept.isLost || !node?.hasRoot || !this.#byNode.get(kept.cursor.node)?.has(kept)) continue;
        this.release(kept);
        kept.cursor = new MapperCursor(node, ...place);
        this.#add(kept);
        kept.onMove?.();
      }
    };
  }

  /** Call this before part of a text is deleted, and `follow` afterwards. */
  beforeDeleting(node: ModelTreeNode, offset: number, length: number): void {
    for (const kept of this.#byNode.get(node) ?? []) {
      const { index } = kept.cursor;
      if (index >= offset && index < offset + length) markAsLost(kept);
    }
  }

  /** Moves the cursors after an instruction has changed a text. */
  follow(node: ModelTreeNode, instruction: TreeInstruction): void {
    this.#move(node, ({ index, direction }) => {
      const [id, ...position] = followPosition([node._id, index, direction], instruction);
      return new MapperCursor(modelNodeRegistry.get(id)!, ...position);
    });
  }

  /** Moves the cursors from a paragraph's end node to the node that replaces it. */
  pass(from: ModelTreeNode, to: ModelTreeNode): void {
    this.#move(from, ({ direction }) => new MapperCursor(to, 0, to.isSentinel ? direction : LEFT));
  }

  /**
   * Moves the cursors out of a node before it is deleted with its descendants. `next` is the node that will take its
   * position.
   */
  leave(node: ModelTreeNode, next = node.nextSibling!): void {
    const inside = node.isLeaf ? [node] : [...this.#byNode.keys()].filter((inner) => isWithin(inner, node));
    for (const inner of inside) for (const kept of this.#byNode.get(inner) ?? []) markAsLost(kept);
    const previous = node.prevSibling!;
    const before = previous.isSentinel ? undefined : new MapperCursor(previous, previous.size, RIGHT);
    const after = new MapperCursor(next, 0, LEFT);
    if (node.isLeaf) this.#move(node, ({ direction }) => (direction === RIGHT && before ? before : after));
    else for (const inner of inside) this.#move(inner, () => after);
  }

  #move(node: ModelTreeNode, to: (cursor: MapperCursor) => MapperCursor): void {
    const onNode = this.#byNode.get(node);
    if (!onNode) return;
    this.#byNode.delete(node);
    for (const kept of onNode) {
      kept.cursor = to(kept.cursor);
      this.#add(kept);
      kept.onMove?.();
    }
  }

  #add(kept: TrackedCursor): void {
    const onNode = this.#byNode.get(kept.cursor.node);
    if (onNode) onNode.add(kept);
    else this.#byNode.set(kept.cursor.node, new Set([kept]));
  }
}

function markAsLost(kept: TrackedCursor): void {
  kept.isLost = true;
  kept.beforeLoss?.();
}

function isWithin(node: ModelTreeNode, above: ModelTreeNode): boolean {
  return findAncestor(node, (ancestor) => ancestor === above) !== undefined;
}

export const stableCursors = service(StableCursors);
