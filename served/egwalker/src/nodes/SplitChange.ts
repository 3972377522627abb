import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** The properties in which the second half of a node and its sentinels differ from the first half. */
export interface SplitProperties {
  readonly own?: unknown;
  readonly head?: unknown;
  readonly tail?: unknown;
}

/** Splits a node. The second half is put after the first one and gets its properties. */
export abstract class SplitChange extends TreeChange {
  constructor(
    opId: string,
    /** The second half. */
    readonly node: ReplicaNode,
    private readonly properties: SplitProperties,
    /** The node that the author has split. Another user may have joined it with the previous one. */
    readonly whole: ReplicaNode,
  ) {
    super(opId);
    node.cutBy = this;
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  override perform(editor: TreeEditor): void {
    // Other users refer to the earlier half, so it is restored.
    const undone = editor.undoneHalfOf(this.node);
    if (undone) this.restore(editor, undone);
    if (editor.isNameTaken(this.node)) {
      const namesake = editor.namesakeOf(this.node);
      if (namesake) editor.journal.write(namesake, "alsoCutBy", [...namesake.alsoCutBy, this]);
      this.#join(editor, namesake?.isTree ? namesake : this.findHolder(editor));
      return;
    }
    const holder = this.findHolder(editor);
    this.takeContent(editor);
    this.#place(editor, holder);
  }

  /** Joins the halves again, including what other users have written into them. */
  override performUndone(editor: TreeEditor): void {
    this.#join(editor, this.findHolder(editor));
  }

  #join(editor: TreeEditor, holder: ReplicaNode): void {
    this.#place(editor, holder);
    editor.journal.write(this.node, "mergedInto", holder);
  }

  /** The node to split now. Another user may already have split the first one. */
  abstract findHolder(editor: TreeEditor): ReplicaNode;

  /** The node whose end is split off, if it is currently part of the holder. */
  protected halfBefore(): ReplicaNode | undefined {
    return undefined;
  }

  /** The node after which the second half is put: the first half, or a node that is part of it. */
  protected lastBefore(holder: ReplicaNode, editor: TreeEditor): ReplicaNode {
    const half = this.halfBefore();
    return half && editor.isDirectlyAfter(half, holder) ? half : holder;
  }

  /** Moves the content after the split into the second half. */
  abstract takeContent(editor: TreeEditor, node?: ReplicaNode): void;

  /** Separates the second half again. */
  restore(editor: TreeEditor, node = this.node): void {
    const holder = this.findHolder(editor);
    this.takeContent(editor, node);
    editor.journal.write(node, "mergedInto", undefined);
    editor.putAfter(node, holder);
  }

  #place(editor: TreeEditor, holder: ReplicaNode): void {
    const { node, properties } = this;
    const { journal } = editor;
    // Content that was moved out of a joined node isn't part of it any more, and neither is a half that is split off
    // there.
    const half = this.halfBefore();
    const before = half?.joinedBy ? half : holder;
    editor.link(node, holder.parent!, this.lastBefore(holder, editor));
    journal.write(node, "rest", before.rest);
    journal.write(before, "rest", node);
    journal.write(node, "deletedBy", holder.deletedBy);
    journal.write(node, "isUndone", holder.isUndone);
    journal.write(node, "placedBy", before.placedBy);
    editor.properties.copy(holder, node);
    for (const part of ["own", "head", "tail"] as const) {
      const value = properties[part];
      if (value !== undefined) editor.properties.update(node, part, { path: [], value, merge: true });
    }
  }
}

/** Keeps the half of an undone split separate, because a user has moved, deleted or formatted only this half. */
export function restoreSplit(node: ReplicaNode, editor: TreeEditor): void {
  if (isSplitUndone(node)) node.cutBy!.restore(editor);
}

/** Whether a half is part of the first one again, because its split was undone. */
export function isSplitUndone({ mergedInto, joinedBy, cutBy }: ReplicaNode): boolean {
  return mergedInto !== undefined && !joinedBy && cutBy?.effect === Effect.Undone;
}

/**
 * A text, or an earlier text that contained it, with the split or join that connects the two. An author who knows this
 * change only means the text itself.
 */
export type TextOrigin = readonly [text: ReplicaNode, by: TreeChange | undefined];

/**
 * Returns texts with the earlier texts that contained them, because other users may have formatted or joined these
 * before they knew the split. All users know permanent splits.
 */
export function textOriginsOf(texts: readonly ReplicaNode[]): TextOrigin[] {
  const origins: TextOrigin[] = [];
  const cuts = new Set<SplitChange>();
  for (const text of new Set(texts)) {
    origins.push([text, text.mergedInto && text.joinedBy]);
    for (let { cutBy } = text; cutBy && !cutBy.isPermanent && !cuts.has(cutBy); { cutBy } = cutBy.whole) {
      cuts.add(cutBy);
      origins.push([cutBy.whole, cutBy]);
    }
  }
  return origins;
}
