import { nestedDifference } from "@zorvy/utils";
import { type Origin, originsOf } from "./CutChange.ts";
import { RemovalChange } from "./RemovalChange.ts";
import { holderOf, type ReplicaNode } from "./ReplicaNode.ts";
import { Effect } from "./TreeChange.ts";
import type { TreeEditor } from "./TreeEditor.ts";

/**
 * Gives a node the content of the next one. It holds for as long as nothing that others did stands between the two. Texts are joined since
 * they look the same, so they stay apart where only one of them has changed its looks.
 */
export class JoinChange extends RemovalChange {
  /** In what the texts differed for the author. */
  readonly #difference: unknown;
  readonly #origins: readonly Origin[];

  constructor(
    opId: string,
    private readonly node: ReplicaNode,
    private readonly next: ReplicaNode,
    rejected: readonly ReplicaNode[],
    /** Both, if they are texts, and those that were joined with them. */
    texts: readonly ReplicaNode[],
  ) {
    super(opId, rejected);
    if (texts.length) this.#difference = differenceOf(node, next);
    this.#origins = originsOf(texts);
    for (const text of new Set(this.#origins.map(([origin]) => origin))) text.joins = [...text.joins, this];
  }

  override get wanted(): Effect {
    const wanted = super.wanted;
    const isChanged = (origin: Origin) => origin[0].updates.some((change) => change.partsFrom(this, origin));
    return wanted === Effect.Done && this.#origins.some(isChanged) ? Effect.None : wanted;
  }

  /** Whether it has found the two beside each other. Something may have come between them since. */
  get hasJoined(): boolean {
    return this.next.joinedBy === this;
  }

  override get nodes(): ReplicaNode[] {
    return [this.next];
  }

  override perform(editor: TreeEditor): void {
    const { next } = this;
    const node = editor
      .wholesOf(holderOf(this.node), this)
      .flatMap((whole) => editor.chainOf(whole, this))
      .filter((piece) => piece.isKept)
      .at(-1);
    if (!next.isKept || !node || keptAfter(node) !== next) return;
    if (next.isText && nestedDifference(this.#difference, differenceOf(node, next)) !== undefined) return;
    // What others write into a deleted text between the two has to stay there.
    for (let { next: text } = node; next.isText && text !== next; text = text!.next) {
      if (text!.isPlaced && text!.texts) this.#join(text!, node, editor);
    }
    this.#join(next, node, editor);
  }

  #join(next: ReplicaNode, node: ReplicaNode, editor: TreeEditor): void {
    if (next.isText) editor.joinTexts(node, next);
    else editor.moveRest(next.first, node);
    editor.journal.write(next, "mergedInto", node);
    editor.journal.write(next, "joinedBy", this);
  }
}

function differenceOf({ own: { values: first } }: ReplicaNode, { own: { values: second } }: ReplicaNode): unknown {
  return [nestedDifference(first, second), nestedDifference(second, first)];
}

function keptAfter({ next }: ReplicaNode): ReplicaNode | undefined {
  let node = next;
  while (node && !node.isKept) node = node.next;
  return node;
}
