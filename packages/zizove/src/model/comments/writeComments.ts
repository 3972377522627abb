/*
 * Saves the comments of a document in one part of the file, and the links between threads and
 * answers in a second one. The comment numbers are prepared first, and an unchanged part can end
 * the work there. Otherwise each exportable comment becomes an element, and the id of its last
 * paragraph goes into a map. The second part is built from that map, so it has to come after all
 * elements.
 */
import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import { logger } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";
import { ensureIdented, get, type Typed } from "@zorvy/xsd-types";
import { RevisionCommentIdentity } from "../../common/identities.ts";
import { listIgnorablePrefixes } from "../../elements/listIgnorablePrefixes.ts";
import { findPart, isPartUnchanged, writePart } from "../../elements/parts.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import { writeRelationships } from "../relationships/writeRelationships.ts";
import type { CommentNode } from "./CommentNode.ts";
import { commentThreadOf, writeCommentEx } from "./commentElements.ts";
import { writeCommentElement } from "./writeCommentElement.ts";

/**
 * Writes the comments of a document and their extensions. Must precede the text, which refers to the numbers of the
 * comments.
 */
export function* writeComments(document: DocumentNode, mainFile: ContentFile, context: ExportContext): Task<void> {
  const { comments } = document;
  const { commentsTransformer, revisionCommentsTransformer: discussions, peopleTransformer } = context;
  // Both preparations come before the early return, because the text needs the comment numbers
  // even if the comments aren't written again.
  commentsTransformer.prepare(document);
  discussions.prepare(document);
  // How a discussion is written depends on its revision, so it can change without a change of the comments.
  if (!discussions.hasAnchors && isPartUnchanged(mainFile, "w:CT_Comments", document, comments)) return;

  const written = new Map<CommentNode, string>();
  const children: Typed<"w:CT_Comment">[] = [];
  // In files, the order of the comments determines the order of the replies.
  const threads = [...comments.collection].flatMap((comment) =>
    comments.getComment(comment.parentComment) ? [] : commentThreadOf(comment),
  );
  // A Set keeps the first position of a duplicate, so the threads fix the order and the collection
  // adds just the comments that no thread reached.
  for (const comment of new Set([...threads, ...comments.collection])) {
    if (!isExportableComment(comment)) continue;
    const { element, paraId } = yield* writeCommentElement(comment, context);
    if (comment.author) element.author = peopleTransformer.registerAuthorAndGetUniqueName(comment.author);
    children.push(element);
    written.set(comment, paraId);
  }
  const { comments: Type, commentsExtended } = relationshipTypes;
  // Also true if the document has nothing but revisions without discussion. The file must not keep
  // referring to comments it no longer has.
  if (!children.length) {
    for (const type of [Type, commentsExtended]) mainFile.relationships?.removeRelationship(type, "Type");
    return;
  }
  const root = findPart(mainFile, "w:CT_Comments")?.content ?? ensureIdented({}, get("w:CT_Comments"), "comments");
  const Ignorable = { "mc:Ignorable": listIgnorablePrefixes((root as any)["mc:Ignorable"]) };
  writePart(mainFile, { ...root, ...Ignorable, children }, { Type, Target: "comments.xml" });
  // Must follow `writePart`: the cast relies on the part existing by now, even if the file had no
  // comments before.
  writeRelationships(comments.rels, findPart(mainFile, "w:CT_Comments") as ContentFile);
  writeExtensions(written, mainFile);
}

/** Whether a comment is saved. A revision that nobody has discussed yet has an empty comment, which isn't. */
function isExportableComment(comment: CommentNode): boolean {
  return !RevisionCommentIdentity.is(comment) || comment.hasDiscussion;
}

/**
 * If A was written with paragraph id P1 and its answer B with P2, A is listed without a parent,
 * and B after all threads with parent P1.
 */
function writeExtensions(written: ReadonlyMap<CommentNode, string>, mainFile: ContentFile): void {
  const threads: Typed<"w15:CT_CommentEx">[] = [];
  const answers: Typed<"w15:CT_CommentEx">[] = [];
  for (const [comment, paraId] of written) {
    // A reply whose parent is gone from the collection becomes a thread of its own.
    const isThread = comment.root.comments!.getComment(comment.parentComment) === undefined;
    if (paraId && isThread) threads.push(writeCommentEx({ comment, paraId }));
    for (const id of comment.answerComments) {
      const answer = comment.root.comments!.getComment(id);
      const answerParaId = answer && written.get(answer);
      // An answer that is unknown, wasn't written or has no paragraph is logged and left out, and
      // the export goes on.
      if (answerParaId) answers.push(writeCommentEx({ comment: answer, paraId: answerParaId, paraIdParent: paraId }));
      else logger.error("Cannot link comment with paraId during transformation", "model");
    }
  }
  const root =
    findPart(mainFile, "w15:CT_CommentsEx")?.content ?? ensureIdented({}, get("w15:CT_CommentsEx"), "commentsEx");
  const relationship = { Type: relationshipTypes.commentsExtended, Target: "commentsExtended.xml" };
  writePart(mainFile, { ...root, children: [...threads, ...answers] }, relationship);
}
