import { logger } from "@zorvy/signals";
import type { Typed } from "@zorvy/xsd-types";
import {
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  RevisionCommentIdentity,
  TableCellIdentity,
  TableIdentity,
  TextIdentity,
} from "../../common/identities.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { nodesBetween } from "../../common/walk.ts";
import { isSameRevision } from "../revisions/isSameRevision.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import type { CommentNode } from "./CommentNode.ts";
import {
  commentRangeEndElement,
  commentRangeStartElement,
  commentReferenceRun,
  commentThreadOf,
} from "./commentElements.ts";
import type { RevisionCommentAnswerNode } from "./RevisionCommentAnswerNode.ts";
import type { CommentTextRun, RevisionCommentNode } from "./RevisionCommentNode.ts";
import {
  revisionCommentIntent,
  revisionOfOwner,
  toRevisionAnswerCommentId,
  toRevisionCommentId,
  toRevisionRootCommentId,
} from "./revisionCommentId.ts";

/** The maximum length of the changed text that a discussion quotes. */
const MAX_CHARACTERS = 400;

type NumberOf = (comment: CommentNode) => number;
type CommentMark = Typed<"w:CT_MarkupRange"> | Typed<"w:CT_R">;
type CommentsByPlace = Map<ModelTreeNode, CommentNode[]>;

/**
 * Writes the discussions of revisions to a file, where they are ordinary comments next to the changed text. The id of
 * each comment identifies its revision. Create one instance per export.
 */
export class RevisionCommentTransport {
  readonly #revisions = new Map<CommentNode, RevisionNode>();
  readonly #atParagraphStart: CommentsByPlace = new Map();
  readonly #atParagraphEnd: CommentsByPlace = new Map();
  readonly #beforeNode: CommentsByPlace = new Map();
  /** The nodes that contain a discussion, with their ancestors. */
  readonly #around = new Set<ModelTreeNode>();

  /** Finds the positions of the document's discussions. Must be called before anything is written. */
  prepare(document: ModelRoot): void {
    const { comments, revisions } = document;
    for (const map of [this.#revisions, this.#atParagraphStart, this.#atParagraphEnd, this.#beforeNode]) map.clear();
    for (const comment of comments?.collection ?? []) {
      if (!RevisionCommentIdentity.is(comment) || !comment.hasAnswers || comment.finalization) continue;
      const revision = revisions?.getRevisionById(comment.revisionId!);
      if (revision && comments!.getRevisionComment(revision.id) === comment) this.#anchor(comment, revision);
      // The revision no longer exists. The comment needs a position in the text, because other programs don't show a
      // comment without one.
      else if (!comment.range) pushToMultimap(this.#atParagraphEnd, findParagraph(document, "prevSibling"), comment);
    }
    this.#around.clear();
    for (const places of [this.#atParagraphStart, this.#atParagraphEnd, this.#beforeNode])
      for (const place of places.keys())
        for (let node: ModelTreeNode | undefined = place; node; node = node.parent) this.#around.add(node);
  }

  #anchor(comment: RevisionCommentNode, revision: RevisionNode): void {
    const intent = revisionCommentIntent(revision);
    const node = revision.getTreeNode();
    if (!intent || !node) {
      logger.warn("Cannot prepare revision comment for OOXML export", "comments");
      return;
    }
    this.#revisions.set(comment, revision);
    const isSectionEnd = intent.owner === "s" && node.isSentinel;
    if (intent.owner === "n") pushToMultimap(this.#beforeNode, node, comment);
    else if (intent.owner === "g") pushToMultimap(this.#atParagraphEnd, node.parent, comment);
    else if (isSectionEnd) pushToMultimap(this.#atParagraphEnd, findParagraph(node.parent!, "prevSibling"), comment);
    else pushToMultimap(this.#atParagraphStart, findParagraph(node, "nextSibling"), comment);
  }

  get hasAnchors(): boolean {
    return this.#atParagraphStart.size + this.#atParagraphEnd.size + this.#beforeNode.size > 0;
  }

  /** Whether a node contains a discussion. */
  isIn(node: ModelTreeNode): boolean {
    return this.#around.has(node);
  }

  /** Returns the id of a comment in the file. */
  getCommentId(comment: CommentNode): string {
    const { _id, decision } = comment as RevisionCommentAnswerNode;
    if (decision) return toRevisionAnswerCommentId(_id, decision) ?? _id;
    if (!RevisionCommentIdentity.is(comment)) return _id;
    const revision = this.#revisions.get(comment);
    const intent = revision && revisionCommentIntent(revision);
    return (intent ? toRevisionCommentId(_id, intent) : toRevisionRootCommentId(_id)) ?? _id;
  }

  /**
   * Returns the changed text as the text of a discussion. Otherwise other programs would show an empty comment above
   * the replies.
   */
  getWords(comment: CommentNode): CommentTextRun[] {
    const revision = this.#revisions.get(comment);
    const node = revision?.getTreeNode();
    if (!node) return [];
    const { kind } = revisionCommentIntent(revision!)!;
    const isOfChange = (other: ModelTreeNode) => {
      const mark = revisionOfOwner(other, { kind });
      return mark !== undefined && isSameRevision(mark, revision!);
    };
    const changed = node.isLeaf ? [node] : [...nodesBetween(node.head!, node.tail!)];
    for (let next = node.nextSibling; node.isLeaf && next && isOfChange(next); next = next.nextSibling)
      changed.push(next);
    const text = changed.map((part) =>
      TextIdentity.is(part) ? part.value : ParagraphGlyphIdentity.is(part) ? " " : "",
    );
    const words = text.join("").trim().slice(0, MAX_CHARACTERS);
    return words ? [{ text: words, strike: kind === "rd" }] : [];
  }

  /** The following methods return the comment markers for the discussions at a position. */
  getParagraphStartNodes(paragraph: ModelTreeNode, numberOf: NumberOf): CommentMark[] {
    return writeMarks(this.#atParagraphStart.get(paragraph), numberOf);
  }
  getParagraphEndNodes(paragraph: ModelTreeNode, numberOf: NumberOf): CommentMark[] {
    return writeMarks(this.#atParagraphEnd.get(paragraph), numberOf);
  }
  getBeforeNodeNodes(node: ModelTreeNode, numberOf: NumberOf): CommentMark[] {
    return writeMarks(this.#beforeNode.get(node), numberOf);
  }
}

function pushToMultimap(places: CommentsByPlace, place: ModelTreeNode | undefined, comment: CommentNode): void {
  if (place) places.set(place, [...(places.get(place) ?? []), comment]);
}

/**
 * Returns the first paragraph in a node, or the last one for "prevSibling". Skips tables within a cell, because a
 * comment there would refer to the inner cell.
 */
function findParagraph(node: ModelTreeNode, step: "nextSibling" | "prevSibling"): ModelTreeNode | undefined {
  if (ParagraphIdentity.is(node)) return node;
  let child = step === "nextSibling" ? node.firstChild : node.lastChild;
  for (; child; child = child[step]) {
    const isInnerTable = TableIdentity.is(child) && TableCellIdentity.is(node);
    const paragraph = isInnerTable ? undefined : findParagraph(child, step);
    if (paragraph) return paragraph;
  }
  return undefined;
}

/** Returns markers for an empty range per comment: all start markers, then each end marker with its reference. */
function writeMarks(comments: readonly CommentNode[] = [], numberOf: NumberOf): CommentMark[] {
  return comments.flatMap((comment) => {
    const ids = commentThreadOf(comment).map(numberOf);
    return [
      ...ids.map(commentRangeStartElement),
      ...ids.flatMap((id) => [commentRangeEndElement(id), commentReferenceRun(id)]),
    ];
  });
}
