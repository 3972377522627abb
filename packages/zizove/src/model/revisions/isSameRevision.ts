import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";

export interface RevisionAuthor {
  name: string;
  initials?: string;
  userId?: string;
  providerId?: string;
}

export const authorType = { name: "string", initials: "string", userId: "string", providerId: "string" } as const;

/** What tells one tracked change from another. */
export interface RevisionMark {
  id: string;
  author?: RevisionAuthor;
  /** ISO 8601 */
  date?: string;
}

export function isSameAuthor(a: RevisionAuthor | undefined, b: RevisionAuthor | undefined): boolean {
  if (a === b) return true;
  if (!a || !b) return false;
  return a.name === b.name && a.initials === b.initials && a.userId === b.userId && a.providerId === b.providerId;
}

/**
 * Whether two marks stem from one change: files keep such neighbours under one element. Without a date only the id can
 * tell.
 */
export function isSameRevision(a: RevisionMark, b: RevisionMark): boolean {
  if (!a.date || !b.date) return !a.date && !b.date && a.id === b.id;
  return a.date === b.date && isSameAuthor(a.author, b.author);
}

/** The revisions by which a node was inserted and deleted, in this order. */
export function structuralRevisionsOf({ ins, del }: ModelTreeNode): (InsRevisionNode | DelRevisionNode)[] {
  return [ins, del].filter((revision) => revision !== undefined);
}
