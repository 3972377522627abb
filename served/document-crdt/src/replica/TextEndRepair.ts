import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { DocumentTree } from "@zorvy/egwalker";
import { idGenerator } from "@zorvy/signals";
import { deriveId } from "@zorvy/utils";
import {
  type DocumentNode,
  isInReadOnlyText,
  isPositionMarker,
  type ModelTreeNode,
  ParagraphIdentity,
  SectionIdentity,
  type Snapshot,
  TableCellIdentity,
  TableIdentity,
  takeTimestamp,
} from "@zorvy/zizove";
import { attachedNodeOf, type MergedDocument } from "./ModelUpdate.ts";
import { isRepair } from "./repairs.ts";

/**
 * Ensures that texts end with a paragraph, so that a caret can be placed there. Concurrent edits can leave a table at
 * the end, or move everything out of a new section. The result is the same on all replicas.
 */
export class TextEndRepair {
  /** The sections, cells and similar texts whose end may have changed. */
  readonly #texts = new Set<NodeRef>();
  /**
   * Deleted nodes, with the time of their last check. Some may be kept because other users have written into them.
   */
  readonly #deleted = new Map<NodeRef, number>();
  /** Paragraphs that were only added as the end of a text. */
  readonly #added = new Set<NodeRef>();

  constructor(
    private readonly tree: DocumentTree,
    private readonly places: Pick<MergedDocument, "snapshotOf">,
  ) {}

  /** Must be called for each instruction before the replica applies it. */
  note(instruction: TreeInstruction, opId: string): void {
    const [op, id] = instruction;
    if (op === TreeOp.Insert) {
      const { _typeName, children } = instruction[2];
      // New cells contain a paragraph.
      const added = isRepair(opId) ? [instruction[2], ...((children as Snapshot[] | undefined) ?? [])] : [];
      for (const node of added) if (node._typeName === ParagraphIdentity._typeName) this.#added.add(node._id);
      if (_typeName === TableIdentity._typeName) this.#noteTextOf(id);
    } else if (op === TreeOp.Delete) {
      if (this.#noteTextOf(id)) this.#deleted.set(id, 0);
    } else if (op === TreeOp.Union || op === TreeOp.Move) this.#noteTextOf(id);
    else if (op === TreeOp.Split && this.#noteTextOf(id)) this.#texts.add(instruction[2]);
  }

  /** Earlier merges have left some stored texts without a last paragraph. */
  noteStored(texts: readonly NodeRef[]): void {
    for (const text of texts) this.#texts.add(text);
  }

  /** Returns whether the node is a block, such as a paragraph or table. */
  #noteTextOf(id: NodeRef): boolean {
    const node = this.tree.getNode(id);
    const text = idGenerator.isHead(id) ? idGenerator.parentOfHeadOrTail(id) : node?.isTree && node.parent?.id;
    if (text) this.#texts.add(text);
    return Boolean(text);
  }

  /** Returns the instructions that add missing last paragraphs and remove surplus ones. */
  findRepairs(): TreeInstruction[] {
    const added = [...this.#added].flatMap((id): TreeInstruction[] =>
      this.#isNeedless(id) ? [[TreeOp.Delete, id]] : [],
    );
    for (const text of this.#openTextsInDeleted()) this.#texts.add(text);
    return [...added, ...[...this.#texts].flatMap((id) => this.#addLastParagraph(id))];
  }

  *#openTextsInDeleted(): Iterable<NodeRef> {
    for (const [id, seen] of this.#deleted) {
      const part = attachedNodeOf(id);
      if (!part || part.changedAt <= seen) continue;
      this.#deleted.set(id, takeTimestamp());
      yield* openTextsIn(part);
    }
  }

  #addLastParagraph(id: NodeRef): TreeInstruction[] {
    const text = attachedNodeOf(id);
    if (!text || !isOpen(text)) return [];
    const last = text.tail!.prevSibling!;
    const { _typeName } = ParagraphIdentity;
    const _id = deriveId(id, last._id);
    // Restored as it was, because a user may have changed it.
    const paragraph = this.tree.getNode(_id) ? this.places.snapshotOf(_id) : { unsupported: { __isAdded: true } };
    return [[TreeOp.Insert, last._id, { ...paragraph, _typeName, _id, children: [] }]];
  }

  /** Whether an added paragraph is unused and next to another one. */
  #isNeedless(id: NodeRef): boolean {
    const node = attachedNodeOf(id);
    if (!ParagraphIdentity.is(node) || node.hasContent || this.tree.getNode(id)?.rest?.deepExists) return false;
    return ParagraphIdentity.is(blockBefore(node)) || !node.isLastParagraph;
  }
}

/** Returns the texts of a document that don't end with a paragraph. */
export function findOpenTexts({ localRoots }: DocumentNode): NodeRef[] {
  return [...localRoots].filter((story) => !isInReadOnlyText(story)).flatMap(openTextsIn);
}

function openTextsIn(node: ModelTreeNode): NodeRef[] {
  if (node.isLeaf || ParagraphIdentity.is(node)) return [];
  const inside = Array.from(node.children).flatMap(openTextsIn);
  return isOpen(node) ? [node._id, ...inside] : inside;
}

/** Whether a text ends with a table, or is empty. Other nodes, such as those of formulas, can be empty. */
function isOpen(text: ModelTreeNode): boolean {
  const last = blockBefore(text.tail!);
  return TableIdentity.is(last) || (last === text.head && (SectionIdentity.is(text) || TableCellIdentity.is(text)));
}

/** Returns the previous sibling, without position markers. */
function blockBefore({ prevSibling }: ModelTreeNode): ModelTreeNode | undefined {
  return isPositionMarker(prevSibling) ? blockBefore(prevSibling!) : prevSibling;
}
