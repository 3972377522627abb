import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { anyOfIdentities } from "../../common/Identity.ts";
import { CommentRangeEndIdentity, CommentRangeIdentity, ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { nodesBetween } from "../../common/walk.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { CommentNode } from "./CommentNode.ts";
import { CommentRange } from "./CommentRange.ts";
import { moveCommentMarkersIntoParagraphs } from "./moveCommentMarkersIntoParagraphs.ts";
import { type RevisionCommentIntent, resolveRevisionCommentOwner } from "./revisionCommentId.ts";
import type { UnsupportedCommentMark } from "./unsupportedCommentMarks.ts";

const CommentRangeKind = anyOfIdentities(CommentRangeIdentity, CommentRangeEndIdentity);

/** The markers of a comment in the text. */
interface CommentMarks {
  range: CommentRange;
  hasEnd: boolean;
  /** The run that refers to the comment. */
  reference?: TypedElement;
  /** The unsupported nodes that contain markers of the comment. */
  raw?: Partial<Record<UnsupportedCommentMark["tag"], ModelTreeNode>>;
}

interface ReadComment {
  comment: CommentNode;
  /** The comment that this one replies to. */
  parent?: ReadComment;
  intent: RevisionCommentIntent | undefined;
}

/**
 * Connects comments with their ranges while a document is read. Text is read backwards: the reference to a comment
 * comes first, then the end marker, then the start marker.
 */
export class CommentsBuilder {
  readonly #marks = new Map<number, CommentMarks>();
  readonly #comments = new Map<number, ReadComment>();
  readonly #byParagraph = new Map<string, ReadComment>();
  /** The ids of the paragraphs whose comment extensions have been read. */
  readonly #extended = new Set<string>();

  /** Returns the end marker of the comment, or `undefined` if the file has an explicit one. */
  readReference(id: number): ModelTreeNode | undefined {
    const { range, hasEnd } = this.#marksOf(id);
    return hasEnd ? undefined : range.end;
  }

  keepReference(id: number, run: TypedElement): void {
    const { children, ...reference } = run;
    this.#marksOf(id).reference = reference;
  }

  readRangeEnd(id: number): ModelTreeNode {
    const marks = this.#marksOf(id);
    marks.hasEnd = true;
    return marks.range.end;
  }

  readRangeStart(id: number, nodeId: string | undefined): ModelTreeNode {
    const { range } = this.#marksOf(id);
    return nodeId ? range.refreshId(nodeId) : range;
  }

  readRawMark({ tag, id }: UnsupportedCommentMark, holder: ModelTreeNode): void {
    (this.#marksOf(id).raw ??= {})[tag] = holder;
  }

  #marksOf(id: number): CommentMarks {
    let marks = this.#marks.get(id);
    if (!marks) this.#marks.set(id, (marks = { range: new CommentRange(), hasEnd: false }));
    return marks;
  }

  hasComment(id: number): boolean {
    return this.#comments.has(id);
  }

  /** `paraId` is the id of the comment's last paragraph, which other parts of the file use to refer to the comment. */
  setComment(comment: CommentNode, id: number, paraId: string, intent?: RevisionCommentIntent): void {
    const read = { comment, intent };
    this.#comments.set(id, read);
    if (!paraId) logger.warn("Cannot find a paraId of for the comment", "model");
    // If a comment ends with a table, programs differ in which paragraph they consider the last one.
    const paragraphs = [...nodesBetween(comment.head!, comment.tail!)].filter(ParagraphIdentity.is);
    for (const name of [paraId, ...paragraphs.map(({ unsupported }) => unsupported.paraId)]) {
      if (name && !this.#byParagraph.has(name)) this.#byParagraph.set(name, read);
    }
  }

  /** Reads whether a comment is resolved, and which comment it replies to. */
  readExtension({ paraId, paraIdParent, done }: Typed<"w15:CT_CommentEx">): void {
    if (this.#extended.has(paraId!)) {
      const cause = "likely have conflicting files with comment extensions";
      const text = `multiple comment extensions with paraId ${paraId} during transformation; ${cause}`;
      logger.warn(text, "transformator");
      return;
    }
    this.#extended.add(paraId!);
    const read = this.#byParagraph.get(paraId!);
    if (!read) return;
    if (!read.comment.author?.userId) {
      logger.warn("Haven't find associated presenceInfo config for comment", "model");
    }
    read.comment.done = done ?? false;
    const parent = paraIdParent ? this.#byParagraph.get(paraIdParent) : undefined;
    if (paraIdParent && !parent) {
      logger.warn(`Comment should have answer, but there is no such comment with paraId ${paraIdParent}`, "model");
    }
    read.parent = parent;
  }

  /** Adds the comments to the document, and their ranges to the text. */
  build({ comments }: DocumentNode): void {
    for (const [id, read] of this.#comments) {
      const { comment } = read;
      const marks = this.#marks.get(id);
      this.#marks.delete(id);
      if (marks?.reference) comment.unsupported = { ...comment.unsupported, __reference: marks.reference };
      const thread = threadOf(read);
      if (thread) {
        comment.setParentComment(thread._id);
        thread.setAnswerCommentId(comment._id);
      }
      if (marks) place(read, marks);
      comments.addComment(comment);
    }
    for (const [id, { range }] of this.#marks) {
      logger.error(`Didn't found a comment in comments.xml for [${id}] id`, "model");
      removeRange(range);
    }
  }
}

/** Returns the first comment of the thread, or `undefined` for that comment itself and for circular replies. */
function threadOf(read: ReadComment): CommentNode | undefined {
  const seen = new Set([read]);
  let { parent } = read;
  while (parent?.parent && !seen.has(parent)) {
    seen.add(parent);
    parent = parent.parent;
  }
  return parent && !seen.has(parent) ? parent.comment : undefined;
}

function place({ comment, intent }: ReadComment, { range, hasEnd, raw }: CommentMarks): void {
  if (raw?.commentRangeStart && !range.hasParent) range.prependToTarget(raw.commentRangeStart);
  const endsIn = raw?.commentRangeEnd ?? raw?.commentReference;
  if (endsIn && !hasEnd) range.end.appendToTarget(endsIn);
  if (!range.hasParent) range.prependToTarget(range.end);
  else if (!range.end.hasParent) range.end.appendToTarget(range);
  if (comment.parentComment !== undefined) removeRange(range);
  else if (!intent || !bindToRevision(comment, intent, range)) {
    moveCommentMarkersIntoParagraphs(range);
    range.setCommentId(comment._id);
  }
}

/** Turns a comment into the discussion of the revision next to it. Returns whether a revision was found. */
function bindToRevision(comment: CommentNode, intent: RevisionCommentIntent, range: CommentRange): boolean {
  const parent = range.end.parent!;
  let next = range.end.nextSibling;
  while (CommentRangeKind.is(next)) next = next.nextSibling;
  const revision = resolveRevisionCommentOwner(parent, next, intent);
  if (!revision) {
    logger.warn("Cannot resolve revision comment; importing it as detached", "model");
    return false;
  }
  comment.update({ revisionId: revision.id });
  removeRange(range);
  return true;
}

function removeRange(range: CommentRange): void {
  if (range.end.hasParent) range.end.removeSelf();
  if (range.hasParent) range.removeSelf();
}
