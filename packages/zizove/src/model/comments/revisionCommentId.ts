import {
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  SectionIdentity,
  TableCellIdentity,
  TableIdentity,
  TableRowIdentity,
} from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findAncestor } from "../../common/walk.ts";
import { ChangeRevisionNode } from "../revisions/ChangeRevisionNode.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import { DelRevisionNode, InsRevisionNode } from "../revisions/revisionNodes.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";

/**
 * Identifies the revision that a discussion belongs to. It is stored in the id of the comment, because files only have
 * ordinary comments: the kind of revision (insertion, deletion or change of properties), and the kind of the changed
 * node next to the comment.
 */
export interface RevisionCommentIntent {
  kind: "ri" | "rd" | "rc";
  owner: keyof typeof ownerKinds | "n";
}

export type RevisionCommentId =
  | { type: "root"; commentId: string; intent?: RevisionCommentIntent }
  | { type: "answer"; commentId: string; decision: "a" | "r" };

/** Letters for the kinds of changed nodes, in the order in which they are checked. "n" stands for all others. */
const ownerKinds = {
  g: ParagraphGlyphIdentity,
  p: ParagraphIdentity,
  c: TableCellIdentity,
  r: TableRowIdentity,
  t: TableIdentity,
  s: SectionIdentity,
};

const idForm = /^qix:(?:(r[idc])\/([gpcrtsn])|ra\/([ar])|ru)\/([0-9a-z]{14})$/;

/** Parses the id of a comment in a file. Returns `undefined` if it doesn't belong to the discussion of a revision. */
export function parseRevisionCommentId(id: string | undefined): RevisionCommentId | undefined {
  const match = id && idForm.exec(id);
  if (!match) return;
  const [, kind, owner, decision, rest] = match;
  const commentId = `qix:${rest}`;
  if (decision) return { type: "answer", commentId, decision: decision as "a" | "r" };
  if (!kind) return { type: "root", commentId };
  return { type: "root", commentId, intent: { kind, owner } as RevisionCommentIntent };
}

/**
 * Returns the id for the first comment of a revision's discussion in a file. This and the following functions return
 * `undefined` for an invalid id.
 */
export function toRevisionCommentId(id: string, { kind, owner }: RevisionCommentIntent): string | undefined {
  return withMeaning(id, `${kind}/${owner}`);
}

/** Like `toRevisionCommentId`, for a discussion whose revision no longer exists. */
export function toRevisionRootCommentId(id: string): string | undefined {
  return withMeaning(id, "ru");
}

/** Returns the id in a file for a reply that accepted or rejected a revision. */
export function toRevisionAnswerCommentId(id: string, decision: "a" | "r"): string | undefined {
  return withMeaning(id, `ra/${decision}`);
}

function withMeaning(id: string, meaning: string): string | undefined {
  return /^qix:[0-9a-z]{14}$/.test(id) ? id.replace(":", `:${meaning}/`) : undefined;
}

/** Returns the data that identifies a revision in a file, or `undefined` if the revision has no node. */
export function revisionCommentIntent(revision: RevisionNode): RevisionCommentIntent | undefined {
  const kind = kindOf(revision);
  const node = revision.getTreeNode();
  if (!kind || !node) return;
  const isSectionEnd = SectionIdentity.is(node.parent) && node === node.parent.tail;
  const letters = Object.keys(ownerKinds) as (keyof typeof ownerKinds)[];
  return { kind, owner: isSectionEnd ? "s" : (letters.find((letter) => ownerKinds[letter].is(node)) ?? "n") };
}

function kindOf(revision: RevisionNode): RevisionCommentIntent["kind"] | undefined {
  if (InsRevisionNode.is(revision)) return "ri";
  if (DelRevisionNode.is(revision)) return "rd";
  return ChangeRevisionNode.is(revision) ? "rc" : undefined;
}

/**
 * Finds the revision that a comment from a file discusses.
 *
 * @param parent the node that contains the comment
 * @param nextChild the node after the comment
 */
export function resolveRevisionCommentOwner(
  parent: ModelTreeNode,
  nextChild: ModelTreeNode | undefined,
  { kind, owner }: RevisionCommentIntent,
): RevisionNode | undefined {
  const node = owner === "n" ? nextChild : findOwner(parent, owner, kind);
  return node && !(owner === "n" && node.isSynthetic) ? revisionOfOwner(node, { kind }) : undefined;
}

/** Returns the revision of this kind that a node has. */
export function revisionOfOwner(
  node: ModelTreeNode,
  { kind }: Pick<RevisionCommentIntent, "kind">,
): RevisionNode | undefined {
  if (kind === "ri") return node.ins;
  if (kind === "rd") return node.del;
  return peekOwnStyles(node)?.change ?? node.change;
}

function findOwner(parent: ModelTreeNode, owner: keyof typeof ownerKinds, kind: string): ModelTreeNode | undefined {
  if (owner === "g") return findAncestor(parent, ParagraphIdentity.is)?.tail;
  const node = findAncestor(parent, ownerKinds[owner].is);
  return owner === "s" && kind !== "rc" ? node?.tail : node;
}
