import type { TypedElement } from "@zorvy/xsd-types";
import { CommentRangeEndIdentity, CommentRangeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import type { CommentNode } from "./CommentNode.ts";
import type { CommentRange, CommentRangeEnd } from "./CommentRange.ts";
import { commentThreadOf } from "./commentElements.ts";

/**
 * A comment marker within unsupported content, such as an equation. In the model, the marker is next to that content.
 * While it stays there, the marker is saved at its original position.
 */
export interface UnsupportedCommentMark {
  readonly tag: "commentRangeStart" | "commentRangeEnd" | "commentReference";
  readonly id: number;
}

const MARK_TAG = /^(?:w:)?(commentRangeStart|commentRangeEnd|commentReference)$/;

export function findUnsupportedCommentMarks(element: TypedElement): UnsupportedCommentMark[] {
  const marks: UnsupportedCommentMark[] = [];
  const visit = (value: Snapshot) => {
    const mark = markOf(value);
    if (mark) marks.push(mark);
    else for (const name in value) if (isObject(value[name])) visit(value[name]);
  };
  visit(element);
  return marks;
}

/** Removes the elements of a marker that the unsupported content next to it already contains. */
export function removeDuplicateCommentMarks(
  edge: CommentRange | CommentRangeEnd,
  elements: TypedElement[],
): TypedElement[] {
  const step = CommentRangeIdentity.is(edge) ? "nextSibling" : "prevSibling";
  let neighbour = edge[step];
  while (isEdge(neighbour)) neighbour = neighbour[step];
  const marks = neighbour instanceof UnsupportedTreeNode ? neighbour.commentMarks : undefined;
  if (!marks) return elements;
  return elements.filter((element) => {
    const [written] = findUnsupportedCommentMarks(element);
    return !marks.some(({ tag, id }) => tag === written!.tag && id === written!.id);
  });
}

/**
 * Returns the unsupported content of a node without markers of comments that were deleted, or that start or end
 * elsewhere now.
 */
export function removeStrayCommentMarks(
  node: UnsupportedTreeNode,
  numberOf: (comment: CommentNode) => number,
): Snapshot {
  const beginning = adjacentComments(node, "prevSibling").map(numberOf);
  const ending = adjacentComments(node, "nextSibling").map(numberOf);
  const stays = (value: unknown) => {
    const mark = isObject(value) && markOf(value);
    return !mark || (mark.tag === "commentRangeStart" ? beginning : ending).includes(mark.id);
  };
  const copy = (value: any): any => {
    if (Array.isArray(value)) return value.filter(stays).map(copy);
    if (!isObject(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, copy(member)]));
  };
  return copy(node.unsupported);
}

/** Returns the comments that start directly before a node, or that end directly after it for "nextSibling". */
function adjacentComments(node: ModelTreeNode, step: "prevSibling" | "nextSibling"): CommentNode[] {
  const comments: CommentNode[] = [];
  for (let edge = node[step]; isEdge(edge); edge = edge[step]) {
    if (CommentRangeIdentity.is(edge) !== (step === "prevSibling")) continue;
    const range = CommentRangeIdentity.is(edge) ? edge : (edge.start as CommentRange | undefined);
    if (range?.hasComment) comments.push(...commentThreadOf(range.comment));
  }
  return comments;
}

/** Unsupported content has typed elements, and raw ones where the schema allows any content. */
function markOf(element: Snapshot): UnsupportedCommentMark | undefined {
  const tag = MARK_TAG.exec(element.__tag ?? element.t_ ?? "")?.[1] as UnsupportedCommentMark["tag"] | undefined;
  return tag && { tag, id: Number(element.id ?? element["w:id"]) };
}

function isEdge(node: ModelTreeNode | undefined): node is CommentRange | CommentRangeEnd {
  return CommentRangeIdentity.is(node) || CommentRangeEndIdentity.is(node);
}

function isObject(value: unknown): value is Snapshot {
  return typeof value === "object" && value !== null;
}
