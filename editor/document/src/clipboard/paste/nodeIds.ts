/*
 * Works on plain snapshot data: one function finds markers whose other half is absent, the other
 * replaces ids in place. Both use `idGenerator` to get from an end's id to its start's, which
 * keeps such pairs recognisable after renewal.
 */
import { idGenerator } from "@zorvy/signals";
import {
  AnchorEndNode,
  AnchorNode,
  BookmarkIdentity,
  ModelTreeNode,
  modelNodeRegistry,
  RevisionNode,
  type Snapshot,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";

/** Returns a function that is `false` for markers without their counterpart. */
export function createMarkerFilter(leaves: readonly Snapshot[]): (leaf: Snapshot) => boolean {
  const open = new Map<string, Snapshot>();
  const halves = new Set<Snapshot>();
  for (const leaf of leaves) {
    const Class = ModelTreeNode.implemented(leaf._typeName);
    const isBookmark = leaf._typeName.startsWith("Bookmark");
    const opens = leaf._typeName === BookmarkIdentity._typeName || Class.prototype instanceof AnchorNode;
    if (!opens && !isBookmark && !(Class.prototype instanceof AnchorEndNode)) continue;
    // Both halves of a bookmark share `id`, whereas the `_id` of other ends leads to that of their
    // start.
    const key = isBookmark ? String(leaf.id) : idGenerator.startOfEnd(leaf._id ?? "");
    const start = open.get(key);
    // A start counts as a half until its end follows, so leaves must be in document order.
    if (opens || !start) halves.add(leaf);
    if (opens) open.set(key, leaf);
    else if (start && open.delete(key)) halves.delete(start);
  }
  return (leaf) => !halves.has(leaf);
}

/**
 * Gives all nodes in some data new ids, and updates references to them. A revision keeps its id if that is unused, so
 * that its discussion stays attached.
 */
export function renewIds(data: unknown): void {
  // Maps old ids to new ones for one call only, so data that refer to each other must be passed
  // together.
  const ids = new Map<string, string>();
  const taken = new Set<string>();
  const { revisions } = commandManager.document;
  const renewed = (id: string): string => {
    const start = idGenerator.startOfEnd(id);
    if (start !== id) return idGenerator.end(renewed(start));
    while (!ids.has(id)) {
      const next = modelNodeRegistry.getNextId();
      // The left size is read before adding: a repeated id gives, say, 3 < 3, and the loop draws
      // another.
      if (taken.size < taken.add(next).size) ids.set(id, next);
    }
    return ids.get(id)!;
  };
  const visit = (value: unknown): void => {
    if (typeof value !== "object" || value === null) return;
    const node = value as Snapshot;
    for (const key of ["_id", "commentId", "parentComment"]) if (node[key]) node[key] = renewed(node[key]);
    if (node.answerComments) {
      const answers = Object.keys(node.answerComments).map(renewed);
      node.answerComments = Object.fromEntries(answers.map((id) => [id, id]));
    }
    if (node._typeName?.endsWith("RevisionNode") && revisions.getRevisionById(node.id)) node.id = RevisionNode.newId();
    // Anything under `unsupported` keeps its ids.
    for (const key in node) if (key !== "unsupported") visit(node[key]);
  };
  visit(data);
}
