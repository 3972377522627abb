import type { FollowedPosition, Position, UpdateSelection } from "@zorvy/document-editor/editing";
import type { DocumentTree, ReplicaNode } from "@zorvy/egwalker";
import { measured } from "@zorvy/signals";
import { CursorDirection, modelNodeRegistry } from "@zorvy/zizove";

/** A selection that stays with its characters, also while they are gone. */
export interface KeptSelection {
  get(): UpdateSelection;
  release(): void;
}

/** Keeps places and selections with their characters where texts are made anew, and for steps of undo. */
export class KeptPlaces {
  /** `know` gets from the model what is needed to find a node in the tree. */
  constructor(
    private readonly tree: DocumentTree,
    private readonly know: (id: string) => ReplicaNode | undefined,
  ) {}

  @measured("export-cursors")
  keepSelection([op, userId, ranges]: UpdateSelection): KeptSelection {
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
    // Behind a character, it stays behind that, or behind the one before once that is gone.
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
