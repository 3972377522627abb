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
import { containsContent } from "../editing/containsContent.ts";
import type { Side } from "../editing/PlainCommands.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";

/**
 * Makes it possible to insert a table or section break at a child of a paragraph, and returns the child to insert it
 * before. Other applications flatten or reject a field that contains one, and updating the field would delete it. So a
 * link is split there, and for any other field the position is outside, on the given side.
 */
export function leaveFieldsAt(next: ModelTreeNode, side: Side = "next"): ModelTreeNode {
  return leaveField(fieldsOpenAt(next), next, side);
}

/** Like `leaveFieldsAt`, but for inserting a link: links can't be nested, but other fields can contain them. */
export function leaveLinks(next: ModelTreeNode): ModelTreeNode {
  return leaveField(fieldsOpenAt(next).filter(ComplexFieldHyperlinkIdentity.is), next, "next");
}

function leaveField([field, ...inner]: readonly FieldLockNode[], next: ModelTreeNode, side: Side): ModelTreeNode {
  if (!field) return next;
  // A link isn't split while changes are tracked, because rejecting the revision couldn't join its parts again.
  const canCut = !inner.length && !trackingSwitch.isTracking && !field.ins && !field.del && !field.change;
  if (canCut && ComplexFieldHyperlinkIdentity.is(field)) return splitLink(field, next);
  return side === "next" ? field.end.nextSibling! : field;
}

/**
 * Begins a new paragraph at the position found by `leaveFieldsAt`, and returns it. Returns `undefined` if the position
 * isn't in a field.
 */
export function beginParagraphOutside(cut: ModelTreeNode, side?: Side): ParagraphNode | undefined {
  if (!fieldsOpenAt(cut).length) return undefined;
  const next = leaveFieldsAt(cut, side);
  return (next === next.parent!.firstChild ? next.parent : edit().splitElement(next)) as ParagraphNode;
}

/**
 * Returns the fields that contain the position before a node, the outermost first. Ignores fields that already contain
 * a table or section break: they may be as long as the document.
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
 * Splits a link. If all its text is on one side, moves its start or end marker instead. Neither link extends into a
 * paragraph without any of its text.
 */
function splitLink(link: ComplexFieldHyperlink, next: ModelTreeNode): ModelTreeNode {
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
  return [...nodes].some((node) => node.isLeaf && containsContent(node, () => true));
}

function paragraphBeside(paragraph: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode {
  let block = paragraph[side]!;
  while (!ParagraphIdentity.is(block)) block = block[side]!;
  return block;
}
