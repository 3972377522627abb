import {
  AnchorEndNode,
  ComplexFieldHyperlinkIdentity,
  type CursorLike,
  type FieldLockNode,
  type ModelTreeNode,
  ownRunProps,
  ParagraphGlyphIdentity,
  type Snapshot,
  TextIdentity,
} from "@zorvy/zizove";
import { isClosedField } from "../editing/pairs.ts";
import { splitTextAt } from "../editing/splitText.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toData } from "../instructions/snapshots.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { behind, characterAfter, characterBefore, offsetOf, takesPlace } from "../places/places.ts";
import { deleteRange } from "./deleteRange.ts";

/** Deletes what is selected, within a command. Returns the caret that is left; what is typed there looks like what is gone. */
export function deleteSelection(): CursorLike {
  const { caret, ranges, kind } = editorSelection;
  if (caret) return caret;
  const rPr = typingProps();
  const places = ranges.toReversed().map(deleteRange);
  editorSelection.setCaret(places.at(-1)!);
  if (kind === "text") editorSelection.typingProps = rPr;
  return editorSelection.caret!;
}

/** What floats is no part of the text, and typing doesn't replace it: a text box would go with all its words. */
export function leaveFloatingPicture(): void {
  const { kind, first } = editorSelection;
  if (kind === "picture" && !takesPlace(first.from.node)) editorSelection.setCaret(first.from);
}

/** The own formatting that text gets when it is typed now. */
export function typingProps(): Snapshot {
  if (editorSelection.typingProps) return editorSelection.typingProps;
  const { caret, first } = editorSelection;
  if (!caret) return first.isCellRange ? {} : runPropsOf(first.from.node);
  const model = (characterBefore(caret) ?? characterAfter(caret)).from.node;
  const left = linksLeftAt(caret);
  if (!left) return runPropsOf(model);
  // Beside a link, text looks like that on the link's other side.
  const outside = characterBefore({ node: left, index: 0 })?.from.node ?? characterAfter(behind(left.end)).from.node;
  const { styleId, ...plain } = runPropsOf(outside);
  return outside.hasAnchorMeta && outside.anchorMeta.findRef(ComplexFieldHyperlinkIdentity.is)
    ? plain
    : runPropsOf(outside);
}

/** A node's own formatting of characters as the reader sees it. The look of a note's mark is not one to type in. */
export function runPropsOf(node: ModelTreeNode): Snapshot {
  const { vanish, ...rPr } = (toData(ownRunProps(node)) ?? {}) as Snapshot;
  return node.length ? rPr : {};
}

/**
 * Puts new nodes at the caret, within a command, and the caret behind them. Returns the last as it stands in the document. The
 * nodes bring their own formatting: `typingProps` has the usual one.
 */
export function insertAtCaret<Node extends ModelTreeNode>(...nodes: Node[]): Node {
  const next = makeRoomAt(deleteSelection());
  const last = nodes.map((node) => edit().addToElement(next, node, "prev")).at(-1)!;
  editorSelection.setCaret(behind(last));
  return last;
}

/** Makes the caret lie between two nodes, outside the links and fields at whose edge it stands. Returns the second node. */
export function makeRoomAt(caret: CursorLike): ModelTreeNode {
  const edges = edgesAt(caret);
  const last = edges.findLast((node) => node instanceof AnchorEndNode);
  return last?.nextSibling ?? edges[0] ?? splitTextAt(characterBefore(caret)?.to ?? caret);
}

/** The text that typing at the caret goes on with, and where in it. Nothing at the edge of a link or a field. */
export function textAt(caret: CursorLike): CursorLike | undefined {
  if (edgesAt(caret).length) return undefined;
  return [characterBefore(caret)?.to, characterAfter(caret).from].find((cursor) => TextIdentity.is(cursor?.node));
}

/** The link that ends at the caret, or begins there at the beginning of its paragraph. */
function linksLeftAt(caret: CursorLike): FieldLockNode | undefined {
  const fields = edgesAt(caret).map((node) => (node instanceof AnchorEndNode ? node.start : node));
  return fields.find(ComplexFieldHyperlinkIdentity.is);
}

/**
 * The ends of the fields that close at a caret or, at the beginning of a paragraph, the starts of those that open there. What
 * is typed into the result of a field would be lost when that is worked out again.
 */
function edgesAt(caret: CursorLike): ModelTreeNode[] {
  const left = characterBefore(caret)?.to;
  if (left && offsetOf(left) < left.node.length) return [];
  const edges: ModelTreeNode[] = [];
  let node = (left?.node ?? caret.node.parent!.head!).nextSibling;
  for (; node && !takesPlace(node) && !ParagraphGlyphIdentity.is(node); node = node.nextSibling) {
    const field = left ? node instanceof AnchorEndNode && node.start : node;
    if (isClosedField(field)) edges.push(node);
  }
  return edges;
}
