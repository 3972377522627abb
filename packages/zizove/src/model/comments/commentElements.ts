import { ensureIdented, get, type Typed } from "@zorvy/xsd-types";
import { writtenId } from "../../elements/writtenId.ts";
import type { RevisionAuthor } from "../revisions/isSameRevision.ts";
import type { CommentNode } from "./CommentNode.ts";
import type { CommentRange, CommentRangeEnd } from "./CommentRange.ts";

/** Gives out the numbers by which a file connects a comment with its places in the text. */
type NumberOf = (comment: CommentNode) => number;

export function commentRangeStartElement(id: number): Typed<"w:CT_MarkupRange"> {
  return ensureIdented({ id }, get("w:CT_MarkupRange"), "commentRangeStart");
}

export function commentRangeEndElement(id: number): Typed<"w:CT_MarkupRange"> {
  return ensureIdented({ id }, get("w:CT_MarkupRange"), "commentRangeEnd");
}

/** A run that says that a comment belongs here. */
export function commentReferenceRun(id: number): Typed<"w:CT_R"> {
  const reference = ensureIdented({ id }, get("w:CT_Markup"), "commentReference");
  return ensureIdented({ children: [reference] }, get("w:CT_R"), "r");
}

/** The elements that begin a thread's range: one for each of its comments. The first has the id of the range. */
export function commentRangeStartToOoxml(range: CommentRange, numberOf: NumberOf): Typed<"w:CT_MarkupRange">[] {
  const starts = threadOf(range.comment).map((comment) => commentRangeStartElement(numberOf(comment)));
  starts[0]!._id = writtenId(range);
  return starts;
}

/**
 * The elements that end a thread's range, each followed by the run that refers to its comment: other programs read the
 * comments in reverse if the references follow all ends.
 */
export function commentRangeEndToOoxml(
  { start }: CommentRangeEnd,
  numberOf: NumberOf,
): (Typed<"w:CT_MarkupRange"> | Typed<"w:CT_R">)[] {
  return threadOf((start as CommentRange).comment).flatMap((comment) => [
    commentRangeEndElement(numberOf(comment)),
    { ...comment.unsupported.__reference, ...commentReferenceRun(numberOf(comment)) },
  ]);
}

/** The comment and those of its answers that the document has. */
export function threadOf(comment: CommentNode): CommentNode[] {
  const { comments } = comment.root;
  const answers = [...comment.answerComments].map((id) => comments?.getComment(id));
  return [comment, ...answers.filter((answer) => answer !== undefined)];
}

/** Lists an author whose account is known. */
export function writePerson({ name, providerId, userId }: RevisionAuthor): Typed<"w15:CT_Person"> | undefined {
  if (!providerId || !userId) return;
  const presenceInfo = ensureIdented({ providerId, userId }, get("w15:CT_PresenceInfo"), "presenceInfo");
  return ensureIdented({ author: name, presenceInfo }, get("w15:CT_Person"), "person");
}

/** What a file says of a comment beside its text: whether it is settled, and which one it answers. */
export function writeCommentEx(entry: {
  comment: CommentNode;
  /** The ids of the last paragraphs of the comment and of the one that it answers. */
  paraId: string;
  paraIdParent?: string;
}): Typed<"w15:CT_CommentEx"> {
  const { comment, paraId, paraIdParent } = entry;
  return ensureIdented({ paraId, paraIdParent, done: comment.done }, get("w15:CT_CommentEx"), "commentEx");
}
