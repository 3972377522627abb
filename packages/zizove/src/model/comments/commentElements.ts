import { ensureIdented, get, type Typed } from "@zorvy/xsd-types";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { RevisionAuthor } from "../revisions/isSameRevision.ts";
import type { CommentNode } from "./CommentNode.ts";
import type { CommentRange, CommentRangeEnd } from "./CommentRange.ts";

/** Returns the number that connects a comment with its markers in a file. */
type NumberOf = (comment: CommentNode) => number;

export function commentRangeStartElement(id: number): Typed<"w:CT_MarkupRange"> {
  return ensureIdented({ id }, get("w:CT_MarkupRange"), "commentRangeStart");
}

export function commentRangeEndElement(id: number): Typed<"w:CT_MarkupRange"> {
  return ensureIdented({ id }, get("w:CT_MarkupRange"), "commentRangeEnd");
}

/** Returns the run that refers to a comment. */
export function commentReferenceRun(id: number): Typed<"w:CT_R"> {
  const reference = ensureIdented({ id }, get("w:CT_Markup"), "commentReference");
  return ensureIdented({ children: [reference] }, get("w:CT_R"), "r");
}

/** Returns the start markers of a thread, one per comment. The first one has the id of the range. */
export function commentRangeStartToOoxml(range: CommentRange, numberOf: NumberOf): Typed<"w:CT_MarkupRange">[] {
  const starts = commentThreadOf(range.comment).map((comment) => commentRangeStartElement(numberOf(comment)));
  starts[0]!._id = savedIdOf(range);
  return starts;
}

/**
 * Returns the end markers of a thread. Each one is followed by its reference, because other programs show the comments
 * in reverse order if all references come last.
 */
export function commentRangeEndToOoxml(
  { start }: CommentRangeEnd,
  numberOf: NumberOf,
): (Typed<"w:CT_MarkupRange"> | Typed<"w:CT_R">)[] {
  return commentThreadOf((start as CommentRange).comment).flatMap((comment) => [
    commentRangeEndElement(numberOf(comment)),
    { ...comment.unsupported.__reference, ...commentReferenceRun(numberOf(comment)) },
  ]);
}

/** Returns a comment with those of its replies that exist in the document. */
export function commentThreadOf(comment: CommentNode): CommentNode[] {
  const { comments } = comment.root;
  const answers = [...comment.answerComments].map((id) => comments?.getComment(id));
  return [comment, ...answers.filter((answer) => answer !== undefined)];
}

/** Returns the element for an author, or `undefined` if the author has no account. */
export function writePerson({ name, providerId, userId }: RevisionAuthor): Typed<"w15:CT_Person"> | undefined {
  if (!providerId || !userId) return;
  const presenceInfo = ensureIdented({ providerId, userId }, get("w15:CT_PresenceInfo"), "presenceInfo");
  return ensureIdented({ author: name, presenceInfo }, get("w15:CT_Person"), "person");
}

/** Returns the extension of a comment: whether it is resolved, and which comment it replies to. */
export function writeCommentEx(entry: {
  comment: CommentNode;
  /** The ids of the last paragraphs of the comment and of the comment that it replies to. */
  paraId: string;
  paraIdParent?: string;
}): Typed<"w15:CT_CommentEx"> {
  const { comment, paraId, paraIdParent } = entry;
  return ensureIdented({ paraId, paraIdParent, done: comment.done }, get("w15:CT_CommentEx"), "commentEx");
}
