import type { FollowedPosition, Position, UpdateSelection } from "@zorvy/document-editor/editing";
import type { DocumentTree, ReplicaNode } from "@zorvy/egwalker";
import { measured } from "@zorvy/signals";
import { CursorDirection, modelNodeRegistry } from "@zorvy/zizove";

/** A selection that follows its characters, even while they are deleted. */
export interface TrackedSelection {
  get(): UpdateSelection;
  release(): void;
}

/** Tracks positions and selections by their characters, for undo steps and recreated texts. */
export class PositionTracker {
  /** `load` loads from the model what is needed to find a node in the tree. */
  constructor(
    private readonly tree: DocumentTree,
    private readonly know: (id: string) => ReplicaNode | undefined,
  ) {}

  @measured("export-cursors")
  keepSelection([op, userId, ranges]: UpdateSelection): TrackedSelection {
    const kept = ranges.map(([anchor, head]) => [this.keepPosition(anchor), this.keepPosition(head)] as const);
    return {
      get: () => [op, userId, kept.map(([anchor, head]) => [anchor.get(), head.get()])],
      release: () => kept.flat().forEach((position) => position.release()),
    };
  }

  keepPosition(position: Position): FollowedPosition {
    const [id, index, side] = position;
    const node = this.tree.getNode(id) ?? (modelNodeRegistry.hasInModel(id) ? this.know(id) : undefined);
    if (!node?.isText || !node.deepExists || index > this.tree.textOf(id).length)
      return { get: () => position, release() {} };
    // A position after a character stays after it, or after the previous one once that is deleted.
    const isBehind = side === CursorDirection.RIGHT && index < this.tree.textOf(id).length;
    const cursor = this.tree.keepCursor(id, isBehind ? index + 1 : index, !isBehind);
    return {
      get() {
        const place = cursor.getPlace();
        return isBehind && place.index
          ? [place.id, place.index - 1, side]
          : [place.id, place.index, isBehind ? CursorDirection.LEFT : side];
      },
      release: () => cursor.release(),
    };
  }
}
