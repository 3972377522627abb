import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";

export interface RevisionAuthor {
  name: string;
  initials?: string;
  userId?: string;
  providerId?: string;
}

export const authorType = { name: "string", initials: "string", userId: "string", providerId: "string" } as const;

/** The data that identifies a revision. */
export interface RevisionMark {
  id: string;
  author?: RevisionAuthor;
  /** The date and time as ISO 8601. */
  date?: string;
}

export function isSameAuthor(a: RevisionAuthor | undefined, b: RevisionAuthor | undefined): boolean {
  if (a === b) return true;
  if (!a || !b) return false;
  return a.name === b.name && a.initials === b.initials && a.userId === b.userId && a.providerId === b.providerId;
}

/**
 * Whether two marks belong to the same change, so that files store adjacent ones in a single element. Without a date,
 * only the id is compared.
 */
export function isSameRevision(a: RevisionMark, b: RevisionMark): boolean {
  if (!a.date || !b.date) return !a.date && !b.date && a.id === b.id;
  return a.date === b.date && isSameAuthor(a.author, b.author);
}

/** Returns the insertion and deletion of a node, in this order. */
export function structuralRevisionsOf({ ins, del }: ModelTreeNode): (InsRevisionNode | DelRevisionNode)[] {
  return [ins, del].filter((revision) => revision !== undefined);
}
