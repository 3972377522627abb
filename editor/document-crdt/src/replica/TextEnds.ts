import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import {
  type ModelTreeNode,
  modelNodeRegistry,
  onlyMarksPlace,
  ParagraphIdentity,
  type Snapshot,
  TableIdentity,
} from "@zorvy/zizove";
import { mixIds } from "./mixIds.ts";
import { TableColumns } from "./TableColumns.ts";

/**
 * Sees to it that texts end with a paragraph, where a caret can stand. One user may have deleted all from before a table to the end, and
 * another one have kept the table. All pages that have the same events come to the same.
 */
export class TextEnds {
  /** The sections, cells and the like from which something was taken. */
  readonly #texts = new Set<NodeRef>();
  /** The paragraphs that were only made so that a text doesn't end with a table. */
  readonly #added = new Set<NodeRef>();

  constructor(private readonly tree: DocumentTree) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note([op, id, snapshot]: TreeInstruction, opId: string): void {
    if (op === TreeOp.Insert) {
      const { _typeName, _id } = snapshot as Snapshot;
      if (TableColumns.isFitting(opId) && _typeName === ParagraphIdentity._typeName) this.#added.add(_id);
    } else if (op === TreeOp.Delete || op === TreeOp.Union || op === TreeOp.Move) {
      const node = this.tree.getNode(id as NodeRef);
      if (node?.isTree && node.parent) this.#texts.add(node.parent.id);
    }
  }

  /** Returns what has to be done so that texts end with a paragraph, and have none more than they need for that. */
  findMisfits(): TreeInstruction[] {
    const added = [...this.#added].flatMap((id): TreeInstruction[] =>
      this.#isNeedless(id) ? [[TreeOp.Delete, id]] : [],
    );
    return [...added, ...[...this.#texts].flatMap((id) => this.#endAnew(id))];
  }

  #endAnew(id: NodeRef): TreeInstruction[] {
    const text = liveNode(id);
    const last = text?.lastChild;
    if (!text || !last || !TableIdentity.is(blockBefore(text.tail!))) return [];
    const { _typeName } = ParagraphIdentity;
    return [[TreeOp.Insert, last._id, { _typeName, _id: mixIds(id, last._id), unsupported: { __isAdded: true } }]];
  }

  /** Whether another paragraph stands beside it, and nobody has used it. */
  #isNeedless(id: NodeRef): boolean {
    const node = liveNode(id);
    if (!ParagraphIdentity.is(node) || node.hasContent || this.tree.getNode(id)?.rest) return false;
    return ParagraphIdentity.is(blockBefore(node)) || !node.isLastParagraph;
  }
}

/** The sibling in front that takes a place of its own. */
function blockBefore({ prevSibling }: ModelTreeNode): ModelTreeNode | undefined {
  return onlyMarksPlace(prevSibling) ? blockBefore(prevSibling!) : prevSibling;
}

function liveNode(id: NodeRef): ModelTreeNode | undefined {
  const node = modelNodeRegistry.get(id);
  return node?.hasRoot ? node : undefined;
}
