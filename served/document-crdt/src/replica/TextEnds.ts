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
import { liveNode, type MergedDocument } from "./ModelUpdate.ts";
import { isRepair } from "./repairs.ts";

/**
 * Sees to it that texts end with a paragraph, where a caret can stand. One user may have deleted all from before a
 * table to the end, and another one have kept the table, or one may have moved away all that another has made a section
 * of. All pages that have the same events come to the same.
 */
export class TextEnds {
  /** The sections, cells and the like that may have got another end. */
  readonly #texts = new Set<NodeRef>();
  /**
   * What was deleted, and when it was last looked at. Some of it may have stayed for what others have written there.
   */
  readonly #deleted = new Map<NodeRef, number>();
  /** The paragraphs that were only made so that a text has one at its end. */
  readonly #added = new Set<NodeRef>();

  constructor(
    private readonly tree: DocumentTree,
    private readonly places: Pick<MergedDocument, "snapshotOf">,
  ) {}

  /** Has to be told of each instruction before the replica carries it out. */
  note(instruction: TreeInstruction, opId: string): void {
    const [op, id] = instruction;
    if (op === TreeOp.Insert) {
      const { _typeName, children } = instruction[2];
      // Cells that rows have lacked come with one.
      const added = isRepair(opId) ? [instruction[2], ...((children as Snapshot[] | undefined) ?? [])] : [];
      for (const node of added) if (node._typeName === ParagraphIdentity._typeName) this.#added.add(node._id);
      if (_typeName === TableIdentity._typeName) this.#noteTextOf(id);
    } else if (op === TreeOp.Delete) {
      if (this.#noteTextOf(id)) this.#deleted.set(id, 0);
    } else if (op === TreeOp.Union || op === TreeOp.Move) this.#noteTextOf(id);
    else if (op === TreeOp.Split && this.#noteTextOf(id)) this.#texts.add(instruction[2]);
  }

  /** Merges of the past have left some stored texts without an end. */
  noteStored(texts: readonly NodeRef[]): void {
    for (const text of texts) this.#texts.add(text);
  }

  /** Returns whether the node is a paragraph, a table or the like, and no part of one. */
  #noteTextOf(id: NodeRef): boolean {
    const node = this.tree.getNode(id);
    const text = idGenerator.isHead(id) ? idGenerator.parentOfHeadOrTail(id) : node?.isTree && node.parent?.id;
    if (text) this.#texts.add(text);
    return Boolean(text);
  }

  /** Returns what has to be done so that texts end with a paragraph, and have none more than they need for that. */
  findMisfits(): TreeInstruction[] {
    const added = [...this.#added].flatMap((id): TreeInstruction[] =>
      this.#isNeedless(id) ? [[TreeOp.Delete, id]] : [],
    );
    for (const text of this.#openTextsInDeleted()) this.#texts.add(text);
    return [...added, ...[...this.#texts].flatMap((id) => this.#endAnew(id))];
  }

  *#openTextsInDeleted(): Iterable<NodeRef> {
    for (const [id, seen] of this.#deleted) {
      const part = liveNode(id);
      if (!part || part.changedAt <= seen) continue;
      this.#deleted.set(id, takeTimestamp());
      yield* openTextsIn(part);
    }
  }

  #endAnew(id: NodeRef): TreeInstruction[] {
    const text = liveNode(id);
    if (!text || !isOpen(text)) return [];
    const last = text.tail!.prevSibling!;
    const { _typeName } = ParagraphIdentity;
    const _id = deriveId(id, last._id);
    // One that was there before comes back as it was: somebody may have changed it.
    const paragraph = this.tree.getNode(_id) ? this.places.snapshotOf(_id) : { unsupported: { __isAdded: true } };
    return [[TreeOp.Insert, last._id, { ...paragraph, _typeName, _id, children: [] }]];
  }

  /** Whether another paragraph stands beside it, and nobody has used it. */
  #isNeedless(id: NodeRef): boolean {
    const node = liveNode(id);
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

/**
 * Whether a text ends with a table, or has nothing left in it. Other nodes, such as those of formulas, can be empty.
 */
function isOpen(text: ModelTreeNode): boolean {
  const last = blockBefore(text.tail!);
  return TableIdentity.is(last) || (last === text.head && (SectionIdentity.is(text) || TableCellIdentity.is(text)));
}

/** The sibling in front that takes a place of its own. */
function blockBefore({ prevSibling }: ModelTreeNode): ModelTreeNode | undefined {
  return isPositionMarker(prevSibling) ? blockBefore(prevSibling!) : prevSibling;
}
