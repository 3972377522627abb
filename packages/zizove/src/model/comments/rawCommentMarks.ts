import type { TypedElement } from "@zorvy/xsd-types";
import { CommentRangeEndIdentity, CommentRangeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import type { CommentNode } from "./CommentNode.ts";
import type { CommentRange, CommentRangeEnd } from "./CommentRange.ts";
import { threadOf } from "./commentElements.ts";

/**
 * A mark of a comment within content that is kept raw, such as an equation. The model has the end of the comment's
 * range next to that content. As long as it stays there, the mark within is saved in its place.
 */
export interface RawCommentMark {
  readonly tag: "commentRangeStart" | "commentRangeEnd" | "commentReference";
  readonly id: number;
}

const MARK_TAG = /^(?:w:)?(commentRangeStart|commentRangeEnd|commentReference)$/;

export function findRawCommentMarks(element: TypedElement): RawCommentMark[] {
  const marks: RawCommentMark[] = [];
  const visit = (value: Snapshot) => {
    const mark = markOf(value);
    if (mark) marks.push(mark);
    else for (const name in value) if (isObject(value[name])) visit(value[name]);
  };
  visit(element);
  return marks;
}

/** Leaves out those elements of a range's start or end that the raw content next to it has already. */
export function withoutMarksOfNeighbour(
  edge: CommentRange | CommentRangeEnd,
  elements: TypedElement[],
): TypedElement[] {
  const step = CommentRangeIdentity.is(edge) ? "nextSibling" : "prevSibling";
  let neighbour = edge[step];
  while (isEdge(neighbour)) neighbour = neighbour[step];
  const marks = neighbour instanceof UnsupportedTreeNode ? neighbour.commentMarks : undefined;
  if (!marks) return elements;
  return elements.filter((element) => {
    const [written] = findRawCommentMarks(element);
    return !marks.some(({ tag, id }) => tag === written!.tag && id === written!.id);
  });
}

/** A node's raw content without the marks of comments that are gone, or that begin or end elsewhere by now. */
export function withoutStrayMarks(node: UnsupportedTreeNode, numberOf: (comment: CommentNode) => number): Snapshot {
  const beginning = commentsBeside(node, "prevSibling").map(numberOf);
  const ending = commentsBeside(node, "nextSibling").map(numberOf);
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

/** The comments that begin right before a node, or those that end right behind it. */
function commentsBeside(node: ModelTreeNode, step: "prevSibling" | "nextSibling"): CommentNode[] {
  const comments: CommentNode[] = [];
  for (let edge = node[step]; isEdge(edge); edge = edge[step]) {
    if (CommentRangeIdentity.is(edge) !== (step === "prevSibling")) continue;
    const range = CommentRangeIdentity.is(edge) ? edge : (edge.start as CommentRange | undefined);
    if (range?.hasComment) comments.push(...threadOf(range.comment));
  }
  return comments;
}

/** Raw content has typed elements, and plain ones where no schema says what may stand. */
function markOf(element: Snapshot): RawCommentMark | undefined {
  const tag = MARK_TAG.exec(element.__tag ?? element.t_ ?? "")?.[1] as RawCommentMark["tag"] | undefined;
  return tag && { tag, id: Number(element.id ?? element["w:id"]) };
}

function isEdge(node: ModelTreeNode | undefined): node is CommentRange | CommentRangeEnd {
  return CommentRangeIdentity.is(node) || CommentRangeEndIdentity.is(node);
}

function isObject(value: unknown): value is Snapshot {
  return typeof value === "object" && value !== null;
}
