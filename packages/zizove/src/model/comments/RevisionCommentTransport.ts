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
import { commentRangeEndElement, commentRangeStartElement, commentReferenceRun, threadOf } from "./commentElements.ts";
import type { RevisionCommentAnswerNode } from "./RevisionCommentAnswerNode.ts";
import type { CommentTextRun, RevisionCommentNode } from "./RevisionCommentNode.ts";
import {
  revisionCommentIntent,
  revisionOfOwner,
  toRevisionAnswerCommentId,
  toRevisionCommentId,
  toRevisionRootCommentId,
} from "./revisionCommentId.ts";

/** A discussion names no more than the beginning of a long change. */
const MOST_LETTERS = 400;

type NumberOf = (comment: CommentNode) => number;
type CommentMark = Typed<"w:CT_MarkupRange"> | Typed<"w:CT_R">;
type CommentsByPlace = Map<ModelTreeNode, CommentNode[]>;

/**
 * Carries the discussions of tracked changes through a file, where they are ordinary comments: their ids tell what they
 * are about, and they stand beside what was changed. There is one for each export.
 */
export class RevisionCommentTransport {
  readonly #revisions = new Map<CommentNode, RevisionNode>();
  readonly #atParagraphStart: CommentsByPlace = new Map();
  readonly #atParagraphEnd: CommentsByPlace = new Map();
  readonly #beforeNode: CommentsByPlace = new Map();
  /** The nodes in which a discussion has its place. */
  readonly #around = new Set<ModelTreeNode>();

  /** Finds the places of a document's discussions. It comes before everything that is written. */
  prepare(document: ModelRoot): void {
    const { comments, revisions } = document;
    for (const map of [this.#revisions, this.#atParagraphStart, this.#atParagraphEnd, this.#beforeNode]) map.clear();
    for (const comment of comments?.collection ?? []) {
      if (!RevisionCommentIdentity.is(comment) || !comment.hasAnswers || comment.finalization) continue;
      const revision = revisions?.getRevisionById(comment.revisionId!);
      if (revision && comments!.getRevisionComment(revision.id) === comment) this.#anchor(comment, revision);
      // Its change was taken back by hand. Other programs don't show a comment that stands nowhere.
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

  /** Whether a discussion has its place in a node. */
  isIn(node: ModelTreeNode): boolean {
    return this.#around.has(node);
  }

  /** The id that a comment has in the file. */
  getCommentId(comment: CommentNode): string {
    const { _id, decision } = comment as RevisionCommentAnswerNode;
    if (decision) return toRevisionAnswerCommentId(_id, decision) ?? _id;
    if (!RevisionCommentIdentity.is(comment)) return _id;
    const revision = this.#revisions.get(comment);
    const intent = revision && revisionCommentIntent(revision);
    return (intent ? toRevisionCommentId(_id, intent) : toRevisionRootCommentId(_id)) ?? _id;
  }

  /**
   * What a discussion says in the file: the changed words. Other programs would show an empty comment above its
   * answers.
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
    const words = text.join("").trim().slice(0, MOST_LETTERS);
    return words ? [{ text: words, strike: kind === "rd" }] : [];
  }

  /** What a file has at these places for the discussions that belong there. */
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
 * The first paragraph in a node, or the last when going backwards. It doesn't look into a table inside a cell: there, a
 * comment would be about the inner cell.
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

/** Marks one point of the text for each comment: all starts, then each end with its reference. */
function writeMarks(comments: readonly CommentNode[] = [], numberOf: NumberOf): CommentMark[] {
  return comments.flatMap((comment) => {
    const ids = threadOf(comment).map(numberOf);
    return [
      ...ids.map(commentRangeStartElement),
      ...ids.flatMap((id) => [commentRangeEndElement(id), commentReferenceRun(id)]),
    ];
  });
}
