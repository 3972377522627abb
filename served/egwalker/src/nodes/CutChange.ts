import type { ReplicaNode } from "./ReplicaNode.ts";
import { Effect, TreeChange } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/** In what the second half of a node differs from the first, and its sentinels from those of the first. */
export interface CutProperties {
  readonly own?: unknown;
  readonly head?: unknown;
  readonly tail?: unknown;
}

/** Cuts a node in two. The second half has the properties of the first, and stands behind it. */
export abstract class CutChange extends TreeChange {
  constructor(
    opId: string,
    /** The second half. */
    readonly node: ReplicaNode,
    private readonly properties: CutProperties,
    /** The node that its author has cut. Another user may have joined it with the one before. */
    readonly whole: ReplicaNode,
  ) {
    super(opId);
    node.cutBy = this;
  }

  override get nodes(): ReplicaNode[] {
    return [this.node];
  }

  override perform(editor: TreeEditor): void {
    // Others name that one, and want it to stay.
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

  /** The halves are one again, and so is what others have written into them. */
  override performUndone(editor: TreeEditor): void {
    this.#join(editor, this.findHolder(editor));
  }

  #join(editor: TreeEditor, holder: ReplicaNode): void {
    this.#place(editor, holder);
    editor.journal.write(this.node, "mergedInto", holder);
  }

  /** The node that is to be cut now. Another user may have cut the first one already. */
  abstract findHolder(editor: TreeEditor): ReplicaNode;

  /** The node of which the end is cut off, if it is one with the holder now. */
  protected halfBefore(): ReplicaNode | undefined {
    return undefined;
  }

  /** Behind which node the second half stands: the first one, or what is a part of that. */
  protected lastBefore(holder: ReplicaNode, editor: TreeEditor): ReplicaNode {
    const half = this.halfBefore();
    return half && editor.isBeside(half, holder) ? half : holder;
  }

  /** Moves the content behind the cut into the second half. */
  abstract takeContent(editor: TreeEditor, node?: ReplicaNode): void;

  /** Makes the second half a node of its own again. */
  restore(editor: TreeEditor, node = this.node): void {
    const holder = this.findHolder(editor);
    this.takeContent(editor, node);
    editor.journal.write(node, "mergedInto", undefined);
    editor.keepBehind(node, holder);
  }

  #place(editor: TreeEditor, holder: ReplicaNode): void {
    const { node, properties } = this;
    const { journal } = editor;
    // What was moved out of a joined node isn't a part of that any more, and neither is what is cut off there.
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

/** The half of a node whose cut was undone stays cut if someone has moved, deleted or formatted just that half. */
export function restoreCut(node: ReplicaNode, editor: TreeEditor): void {
  if (isCutUndone(node)) node.cutBy!.restore(editor);
}

/** Whether a half is a part of the first one again. */
export function isCutUndone({ mergedInto, joinedBy, cutBy }: ReplicaNode): boolean {
  return mergedInto !== undefined && !joinedBy && cutBy?.effect === Effect.Undone;
}

/**
 * A text, one from which it was cut or that was joined with it, and what has done so. Whoever knows that means only the
 * text itself.
 */
export type Origin = readonly [text: ReplicaNode, by: TreeChange | undefined];

/**
 * Others may have changed or joined a text while it was one with those from which it was cut. Everybody knows a
 * permanent cut.
 */
export function originsOf(texts: readonly ReplicaNode[]): Origin[] {
  const origins: Origin[] = [];
  const cuts = new Set<CutChange>();
  for (const text of new Set(texts)) {
    origins.push([text, text.mergedInto && text.joinedBy]);
    for (let { cutBy } = text; cutBy && !cutBy.isPermanent && !cuts.has(cutBy); { cutBy } = cutBy.whole) {
      cuts.add(cutBy);
      origins.push([cutBy.whole, cutBy]);
    }
  }
  return origins;
}
