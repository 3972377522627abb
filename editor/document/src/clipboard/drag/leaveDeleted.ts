import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  CommentRangeIdentity,
  commentThreadOf,
  ModelTreeNode,
  ParagraphIdentity,
  type Snapshot,
  TextIdentity,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { isMark, partnerOf } from "../../editing/pairs.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { ownDataOf, toData } from "../../instructions/snapshots.ts";
import { isOwn, newRevision } from "../../tracking/newRevision.ts";
import { isAllInserted, isTrackable } from "../../tracking/RevisionCommands.ts";
import { renewIds } from "../paste/nodeIds.ts";
import { UsedNames } from "../paste/UsedNames.ts";
import { dropUnrepeatable } from "../rawContent.ts";

/**
 * Whether what these leaves stand in can go elsewhere itself while changes are tracked. Else a copy has to, as of
 * paragraphs with a table between.
 */
export function canLeaveDeleted(leaves: readonly ModelTreeNode[]): boolean {
  const containers = new Set(leaves.map(({ parent }) => parent!.parent));
  return containers.size === 1 && leaves.some(isOneToMove) && leaves.every(canGo);
}

/** What another author has only proposed stays with the proposal, and a copy of it goes elsewhere as the user's own. */
function isOneToMove(leaf: ModelTreeNode): boolean {
  return !leaf.del && !isMark(leaf) && (!leaf.ins || isOwn(leaf.ins));
}

function canGo(leaf: ModelTreeNode, index: number, leaves: readonly ModelTreeNode[]): boolean {
  const { parent } = leaf;
  if (!ParagraphIdentity.is(parent)) return false;
  if (leaf !== parent.tail) return isTrackable(leaf) || isMark(leaf);
  // Who has deleted the last mark has joined its paragraph with one that doesn't go.
  if (leaf.del && index === leaves.length - 1) return false;
  // The old text of a paragraph that was inserted would be left without a mark.
  return !parent.glyphNode.isSectionSplitter() && (!leaf.ins || isAllInserted(parent));
}

/**
 * Leaves copies of some neighbours in their place, marked as deleted, and marks the neighbours themselves as inserted,
 * within a command. So they can go elsewhere with their bookmarks and all that anybody proposes in them, before and
 * meanwhile. The copies say what was there before anybody proposed something: there is none of what was inserted, and
 * of what was deleted there is.
 */
export function leaveDeleted(nodes: readonly ModelTreeNode[]): void {
  const { plain } = trackingSwitch;
  const { document } = commandManager;
  const originals = nodes.filter((node) => !isInserted(node) && !isBookmark(node));
  const leaves = withoutEmptyRanges(originals.flatMap((node) => (ParagraphIdentity.is(node) ? contentOf(node) : node)));
  const threads = leaves.flatMap(copyThreadOf);
  const names = new UsedNames(document);
  const copies = new Map(leaves.map((leaf) => [leaf, copyOf(leaf, names)]));
  for (const node of originals) {
    if (!ParagraphIdentity.is(node)) continue;
    const children = contentOf(node).flatMap((leaf) => copies.get(leaf) ?? []);
    copies.set(node, { ...copyOf(node, names), children });
    leaves.push(node.tail!);
  }
  for (const leaf of leaves) if (isTrackable(leaf)) plain.setNodeAsProperty(leaf, newRevision(), ["ins"]);
  renewIds([originals.map((node) => copies.get(node)), threads]);
  for (const comment of threads) plain.setNodeAsProperty(document, comment, ["comments", "collection", comment._id]);
  for (const node of originals) {
    const data = copies.get(node);
    if (!data) continue;
    const copy = ModelTreeNode.from(data) as ModelTreeNode;
    for (const part of ParagraphIdentity.is(copy) ? [...copy.stableChildren, copy.tail!] : [copy]) {
      if (isTrackable(part)) part.update({ del: newRevision() });
    }
    plain.addToElement(node, copy, "prev");
  }
}

function isBookmark(node: ModelTreeNode): boolean {
  return BookmarkIdentity.is(node) || BookmarkEndIdentity.is(node);
}

function isInserted(node: ModelTreeNode): boolean {
  return ParagraphIdentity.is(node) ? node.tail!.ins !== undefined && isAllInserted(node) : node.ins !== undefined;
}

/** What a paragraph has that a copy stands for. */
function contentOf(paragraph: ModelTreeNode): ModelTreeNode[] {
  return [...paragraph.stableChildren].filter((leaf) => !leaf.isSentinel && !isBookmark(leaf) && !leaf.ins);
}

/** Leaves out the ranges of comments that have no other text. */
function withoutEmptyRanges(leaves: readonly ModelTreeNode[]): ModelTreeNode[] {
  const places = new Map(leaves.map((leaf, index) => [leaf, index]));
  return leaves.filter((leaf) => {
    const partner = partnerOf(leaf);
    if (isTrackable(leaf) || !partner) return isTrackable(leaf);
    const [from, to] = [leaf, partner].map((mark) => places.get(mark)!).sort((a, b) => a - b);
    return leaves.slice(from, to).some(isTrackable);
  });
}

function copyThreadOf(leaf: ModelTreeNode): Snapshot[] {
  if (!CommentRangeIdentity.is(leaf) || !leaf.hasComment) return [];
  const [first, ...answers] = commentThreadOf(leaf.comment).map((comment): Snapshot => toData(comment));
  return [{ ...first, copyOf: first!._id }, ...answers];
}

/** A node without its children. */
function copyOf(node: ModelTreeNode, names: UsedNames): Snapshot {
  const data: Snapshot = { ...ownDataOf(node), _typeName: node._typeName };
  // By these the two ends of a pair know each other.
  if (isMark(node)) data._id = node._id;
  if (TextIdentity.is(node)) data.value = node.value;
  for (const part of [data, data.tail]) {
    if (!part) continue;
    dropUnrepeatable(part);
    delete part.del;
  }
  if (data.drawing || data.usedRelationshipIds) names.renew([data.unsupported, data.drawing?.unsupported]);
  return data;
}
