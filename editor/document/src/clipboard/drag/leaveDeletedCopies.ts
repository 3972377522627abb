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
import { isMarker, otherMarkerOf } from "../../editing/markers.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { ownDataOf, toData } from "../../instructions/snapshots.ts";
import { isOwnRevision, newRevision } from "../../tracking/newRevision.ts";
import { isAllInserted, isTrackable } from "../../tracking/RevisionCommands.ts";
import { renewIds } from "../paste/nodeIds.ts";
import { UsedIds } from "../paste/UsedIds.ts";
import { removeUniqueData } from "../rawContent.ts";

/**
 * Whether the nodes of some content can be moved themselves while changes are tracked. Otherwise a copy has to be
 * inserted, for example if there is a table between the paragraphs.
 */
export function canLeaveDeletedCopies(leaves: readonly ModelTreeNode[]): boolean {
  const containers = new Set(leaves.map(({ parent }) => parent!.parent));
  return containers.size === 1 && leaves.some(isOwnContent) && leaves.every(canMove);
}

/** Whether a node can be moved itself. Another author's tracked insertion stays in place, and a copy of it is moved. */
function isOwnContent(leaf: ModelTreeNode): boolean {
  return !leaf.del && !isMarker(leaf) && (!leaf.ins || isOwnRevision(leaf.ins));
}

function canMove(leaf: ModelTreeNode, index: number, leaves: readonly ModelTreeNode[]): boolean {
  const { parent } = leaf;
  if (!ParagraphIdentity.is(parent)) return false;
  if (leaf !== parent.tail) return isTrackable(leaf) || isMarker(leaf);
  // If the last mark is deleted, its paragraph is displayed as part of one that isn't moved.
  if (leaf.del && index === leaves.length - 1) return false;
  // If the mark was inserted, the older text of its paragraph would be left without one.
  return !parent.glyphNode.isSectionSplitter() && (!leaf.ins || isAllInserted(parent));
}

/**
 * Replaces sibling nodes by copies that are marked as deleted, and marks the nodes themselves as inserted, within a
 * command. So the nodes can be moved with their bookmarks and all revisions in them, including later ones. The copies
 * contain the text from before these revisions: without inserted text, and with deleted text.
 */
export function leaveDeletedCopies(nodes: readonly ModelTreeNode[]): void {
  const { plain } = trackingSwitch;
  const { document } = commandManager;
  const originals = nodes.filter((node) => !isInserted(node) && !isBookmark(node));
  const leaves = withoutEmptyRanges(originals.flatMap((node) => (ParagraphIdentity.is(node) ? contentOf(node) : node)));
  const threads = leaves.flatMap(copyThreadOf);
  const names = new UsedIds(document);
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

/** Returns the content of a paragraph that its copy contains. */
function contentOf(paragraph: ModelTreeNode): ModelTreeNode[] {
  return [...paragraph.stableChildren].filter((leaf) => !leaf.isSentinel && !isBookmark(leaf) && !leaf.ins);
}

/** Removes the markers of comment ranges without any other text. */
function withoutEmptyRanges(leaves: readonly ModelTreeNode[]): ModelTreeNode[] {
  const places = new Map(leaves.map((leaf, index) => [leaf, index]));
  return leaves.filter((leaf) => {
    const otherMarker = otherMarkerOf(leaf);
    if (isTrackable(leaf) || !otherMarker) return isTrackable(leaf);
    const [from, to] = [leaf, otherMarker].map((mark) => places.get(mark)!).sort((a, b) => a - b);
    return leaves.slice(from, to).some(isTrackable);
  });
}

function copyThreadOf(leaf: ModelTreeNode): Snapshot[] {
  if (!CommentRangeIdentity.is(leaf) || !leaf.hasComment) return [];
  const [first, ...answers] = commentThreadOf(leaf.comment).map((comment): Snapshot => toData(comment));
  return [{ ...first, copyOf: first!._id }, ...answers];
}

/** Returns the data of a node without its children. */
function copyOf(node: ModelTreeNode, names: UsedIds): Snapshot {
  const data: Snapshot = { ...ownDataOf(node), _typeName: node._typeName };
  // The markers of a pair refer to each other by these ids.
  if (isMarker(node)) data._id = node._id;
  if (TextIdentity.is(node)) data.value = node.value;
  for (const part of [data, data.tail]) {
    if (!part) continue;
    removeUniqueData(part);
    delete part.del;
  }
  if (data.drawing || data.usedRelationshipIds) names.renew([data.unsupported, data.drawing?.unsupported]);
  return data;
}
