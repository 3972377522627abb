import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { compareOpIds, type DocumentTree, holderOf, pageOf, type ReplicaNode } from "@zorvy/egwalker";
import { ParagraphIdentity } from "@zorvy/zizove";
import type { NodeKind } from "./classifySnapshot.ts";
import { updatedFields } from "./FieldRenewals.ts";

/**
 * Returns what lets new paragraphs of others stay apart in which a page has written with these instructions. Once their authors undo them, the
 * words would stand in the paragraph beside them, as if they belonged to that.
 */
export function findParted(
  tree: DocumentTree,
  instructions: readonly TreeInstruction[],
  page: string,
): TreeInstruction[] {
  const paragraphs = new Set<ReplicaNode>();
  for (const [index, instruction] of instructions.entries()) {
    const [op, id] = instruction;
    // What a field shows is nobody's words.
    if (updatedFields(instructions.slice(Math.max(0, index - 1), index)).length) continue;
    const written = op === TreeOp.InsertText ? id : op === TreeOp.Insert ? String(instruction[2]._id) : undefined;
    const node = written === undefined ? undefined : tree.getNode(written);
    if (!node) continue;
    // Texts that look the same are one by now, and so is what was pasted with the paragraph around it.
    const holder = holderOf(node);
    const paragraph = holder !== node && isParagraph(holder) ? holder : holder.parent;
    if (holder.deepExists && isParagraph(paragraph)) paragraphs.add(paragraph);
  }
  const parted = new Set(Array.from(paragraphs).flatMap((paragraph) => findCutOff(tree, paragraph, page) ?? []));
  return Array.from(parted, (id) => [TreeOp.Empty, { parted: id }]);
}

/**
 * Returns the paragraph that was cut off when somebody else has put a new one beside what was there before: it is that one, or the next. Nothing
 * where the two stand in the middle of what was one paragraph, as its halves belong together.
 */
function findCutOff(tree: DocumentTree, paragraph: ReplicaNode, page: string): NodeRef | undefined {
  const { nextSibling: next } = paragraph;
  const cut = [paragraph, next].map(openCutOf).find((other) => other && pageOf(other.opId) !== page);
  if (!cut) return undefined;
  const author = pageOf(cut.opId);
  const isCutOff = (node: ReplicaNode | undefined) => pageOf(openCutOf(node)?.opId ?? "") === author;
  const isOld = (node: ReplicaNode) =>
    tree.writersIn(node.id).some((op) => !op || (pageOf(op) !== author && compareOpIds(op, cut.opId) < 0));
  if (isOld(paragraph)) return undefined;
  let [isBehindOld, isBeforeOld] = [false, false];
  for (let node = paragraph; isCutOff(node) && node.previousSibling; node = node.previousSibling)
    isBehindOld ||= isOld(node.previousSibling);
  for (let node = next; node && isCutOff(node); node = node.nextSibling) isBeforeOld ||= isOld(node);
  if (isBeforeOld) return isBehindOld ? undefined : next!.id;
  return isCutOff(paragraph) ? paragraph.id : undefined;
}

/** What has cut a node off from the one before, if its author can still undo that. */
function openCutOf(node: ReplicaNode | undefined) {
  const cut = node?.cutBy;
  return cut?.exists && !cut.isPermanent ? cut : undefined;
}

function isParagraph(node: ReplicaNode | undefined): node is ReplicaNode {
  return (node?.meta as NodeKind | undefined)?.typeName === ParagraphIdentity._typeName;
}
