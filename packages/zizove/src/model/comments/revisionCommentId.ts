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
 * Which tracked change a discussion is about. Files know comments only, so a comment's id tells it: the kind of change
 * (insertion, deletion, or change of properties), and the kind of node that was changed beside the comment's place.
 */
export interface RevisionCommentIntent {
  kind: "ri" | "rd" | "rc";
  owner: keyof typeof ownerKinds | "n";
}

export type RevisionCommentId =
  | { type: "root"; commentId: string; intent?: RevisionCommentIntent }
  | { type: "answer"; commentId: string; decision: "a" | "r" };

/** The letters for what can be changed, in the order in which they are tried; "n" stands for anything else. */
const ownerKinds = {
  g: ParagraphGlyphIdentity,
  p: ParagraphIdentity,
  c: TableCellIdentity,
  r: TableRowIdentity,
  t: TableIdentity,
  s: SectionIdentity,
};

const idForm = /^qix:(?:(r[idc])\/([gpcrtsn])|ra\/([ar])|ru)\/([0-9a-z]{14})$/;

/** Reads the id of a comment in a file. Nothing, if it doesn't belong to a discussion of a tracked change. */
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
 * The id in a file of a comment that begins the discussion of a change. Nothing, here and below, for an id of another
 * form.
 */
export function toRevisionCommentId(id: string, { kind, owner }: RevisionCommentIntent): string | undefined {
  return withMeaning(id, `${kind}/${owner}`);
}

/** The same where the file doesn't say which change it is. */
export function toRevisionRootCommentId(id: string): string | undefined {
  return withMeaning(id, "ru");
}

/** The id in a file of an answer that has settled a change. */
export function toRevisionAnswerCommentId(id: string, decision: "a" | "r"): string | undefined {
  return withMeaning(id, `ra/${decision}`);
}

function withMeaning(id: string, meaning: string): string | undefined {
  return /^qix:[0-9a-z]{14}$/.test(id) ? id.replace(":", `:${meaning}/`) : undefined;
}

/** How a file tells which change this is. Nothing, if the change marks no node. */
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
 * Finds the change that a comment from a file is about.
 *
 * @param parent the node in which the comment stood
 * @param nextChild what followed it there
 */
export function resolveRevisionCommentOwner(
  parent: ModelTreeNode,
  nextChild: ModelTreeNode | undefined,
  { kind, owner }: RevisionCommentIntent,
): RevisionNode | undefined {
  const node = owner === "n" ? nextChild : findOwner(parent, owner, kind);
  return node && !(owner === "n" && node.isSynthetic) ? revisionOfOwner(node, { kind }) : undefined;
}

/** The change of this kind that a node carries. */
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
