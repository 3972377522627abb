import {
  ComplexFieldHyperlink,
  ComplexFieldHyperlinkIdentity,
  FieldLockNode,
  type ModelTreeNode,
  nodesBetween,
  ParagraphIdentity,
  type ParagraphNode,
  TableIdentity,
} from "@zorvy/zizove";
import { holdsWords } from "../editing/holdsWords.ts";
import type { Side } from "../editing/PlainCommands.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";

/**
 * Finds room for a table or a section break that is to go before a child of a paragraph, and returns the child before
 * which it can. Other programs flatten or refuse a field with one of them in it, and an update of the field would
 * delete it. So a link ends there and begins again, and of any other field the place is on the given side.
 */
export function leaveFields(next: ModelTreeNode, side: Side = "next"): ModelTreeNode {
  return leave(fieldsOpenAt(next), next, side);
}

/** Finds room for a link in the same way, as none can stand in another. Any other field can have one in it. */
export function leaveLinks(next: ModelTreeNode): ModelTreeNode {
  return leave(fieldsOpenAt(next).filter(ComplexFieldHyperlinkIdentity.is), next, "next");
}

function leave([field, ...inner]: readonly FieldLockNode[], next: ModelTreeNode, side: Side): ModelTreeNode {
  if (!field) return next;
  // Rejecting couldn't make one link of two again.
  const canCut = !inner.length && !trackingSwitch.isTracking && !field.ins && !field.del && !field.change;
  if (canCut && ComplexFieldHyperlinkIdentity.is(field)) return cutLink(field, next);
  return side === "next" ? field.end.nextSibling! : field;
}

/** Makes a paragraph begin where `leaveFields` finds room, and returns it. Nothing for a place that is in no field. */
export function beginParagraphOutside(cut: ModelTreeNode, side?: Side): ParagraphNode | undefined {
  if (!fieldsOpenAt(cut).length) return undefined;
  const next = leaveFields(cut, side);
  return (next === next.parent!.firstChild ? next.parent : edit().splitElement(next)) as ParagraphNode;
}

/**
 * The fields that begin before a node and don't end before it, the outermost first. One that came with a table or a
 * section break in it doesn't count: it may be as long as the document.
 */
function fieldsOpenAt(next: ModelTreeNode): FieldLockNode[] {
  const [first, last] = (["prevSibling", "nextSibling"] as const).map((side) => {
    let block = next.parent!;
    while (!block.isSentinel && !TableIdentity.is(block)) block = block[side]!;
    return block;
  });
  const following = new Set([next, ...nodesBetween(next, last!)]);
  return [...nodesBetween(first!.tail ?? first!, next)].filter(
    (node): node is FieldLockNode => node instanceof FieldLockNode && following.has(node.end),
  );
}

/**
 * Neither half reaches into a paragraph of which it has nothing, and a link with all its words on one side stays whole
 * there.
 */
function cutLink(link: ComplexFieldHyperlink, next: ModelTreeNode): ModelTreeNode {
  const paragraph = next.parent!;
  const start = next === paragraph.tail ? paragraphBeside(paragraph, "nextSibling").firstChild! : next;
  const end = next === paragraph.firstChild ? paragraphBeside(paragraph, "prevSibling").tail! : next;
  if (!hasWords(nodesBetween(link, next))) {
    edit().moveToElement(start, link, "prev");
    return start === next ? link : next;
  }
  if (next === link.end || !hasWords([next, ...nodesBetween(next, link.end)])) {
    const following = next === link.end ? next.nextSibling! : next;
    if (end !== link.end) edit().moveToElement(end, link.end, "prev");
    return following;
  }
  const { tooltip, tgtFrame, docLocation, otherSwitches, anchor } = link;
  const rest = ComplexFieldHyperlink.new({ link: link.link, anchor, tooltip, tgtFrame, docLocation, otherSwitches });
  edit().addToElement(start, rest, "prev");
  edit().addToElement(link.end, rest.end);
  edit().moveToElement(start === end ? rest : end, link.end, "prev");
  return start === next ? rest : next;
}

function hasWords(nodes: Iterable<ModelTreeNode>): boolean {
  return [...nodes].some((node) => node.isLeaf && holdsWords(node, () => true));
}

function paragraphBeside(paragraph: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode {
  let block = paragraph[side]!;
  while (!ParagraphIdentity.is(block)) block = block[side]!;
  return block;
}
