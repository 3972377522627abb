import { compareStructural } from "@zorvy/signals";
import {
  AnchorEndNode,
  type ChangeRevisionNode,
  ComplexFieldHyperlinkIdentity,
  compareNodes,
  type DocumentNode,
  FieldLockNode,
  findAncestor,
  isDisplayedUnsupportedNode,
  isHeaderFooterNode,
  isSameAuthor,
  type ModelTreeNode,
  nodesBetween,
  PageNumberIdentity,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type RevisionNode,
  TableCellIdentity,
  TableIdentity,
  TableRowIdentity,
} from "@zorvy/zizove";
import { adjacentBlock } from "../../editing/markers.ts";
import { moveIdOf, revisionsOfMoves } from "../../tracking/newRevision.ts";
import { isTablePart } from "../../tracking/RevisionCommands.ts";
import { dependentNodesOf, isWholeTableRevised } from "../../tracking/resolveRevisions.ts";
import { compareRevisions, type RevisionKind, revisionKindOf, revisionsIn, revisionsOn } from "./revisionsOn.ts";

/**
 * The rules that determine which revisions users see as a single one. Each rule is symmetric, so a group is the same
 * whichever of its revisions it is gathered from. Revisions of different authors are always separate.
 */

/**
 * An element whose revisions of one sort belong together, however far apart they are: a move, a table, a link or a
 * table of contents.
 */
interface Scope {
  readonly owner: ModelTreeNode;
  readonly sort: string;
}

/** Returns a revision with all connected ones, divided into groups. */
export function gatherRevisions(first: RevisionNode): RevisionNode[][] {
  const found = new Set([first]);
  const searched: Scope[] = [];
  for (const revision of found) {
    const scope = groupingScopeOf(revision);
    const isNew = scope && !searched.some((other) => isSameScope(scope, other));
    if (isNew) searched.push(scope);
    const adjacent = connectedRevisionsOf(revision).filter((other) => moveIdOf(revision) === moveIdOf(other));
    for (const other of [...adjacent, ...(isNew ? revisionsOfScope(scope) : [])])
      if (isSameAuthor(first.author, other.author)) found.add(other);
  }
  const revisions = [...found].sort(compareRevisions);
  return searched.length ? [revisions] : splitByReplacements(revisions);
}

/**
 * Divides revisions so that each group replaces one text by another. A last deletion or insertion without a counterpart
 * belongs to the previous group, because the new text there may have replaced either.
 */
function splitByReplacements(revisions: readonly RevisionNode[]): RevisionNode[][] {
  const rows: RevisionNode[][][] = [];
  let last: RevisionKind | undefined;
  for (const revision of revisions) {
    const kind = revisionKindOf(revision);
    const isNext = kind !== "change" && kind !== last;
    if (!rows.length || (isNext && deletesInsertionOf(revision, revisions))) rows.push([[]]);
    else if (isNext && last) rows.at(-1)!.push([]);
    if (isNext) last = kind;
    rows.at(-1)!.at(-1)!.push(revision);
  }
  return rows.flatMap((texts) => {
    const starts = texts.flatMap((_, index) => (index % 2 || (index && index === texts.length - 1) ? [] : index));
    return starts.map((start, index) => texts.slice(start, starts[index + 1]).flat());
  });
}

/** Whether a revision deletes text that another one of `revisions` has inserted. */
function deletesInsertionOf(revision: RevisionNode, revisions: readonly RevisionNode[]): boolean {
  const { ins, del } = revision.getTreeNode()!;
  return revision === del && ins !== undefined && revisions.includes(ins);
}

export function connectedRevisionsOf(revision: RevisionNode): RevisionNode[] {
  const node = revision.getTreeNode()!;
  if (revisionKindOf(revision) === "change") {
    const { diff } = revision as ChangeRevisionNode;
    const alike = adjacentNodesOf(node)
      .flatMap(revisionsOn)
      .filter((other) => compareStructural((other as ChangeRevisionNode).diff, diff));
    return [...alike, ...marksAround(node).flatMap(({ ins }) => ins ?? [])];
  }
  const adjacent = isTablePart(node) ? [] : [node, ...adjacentNodesOf(node), ...dependentNodesOf(node)];
  const written = [...adjacent, ...tableMarkersAround(node, revisionKindOf(revision))];
  // The formatting of a new paragraph belongs to its insertion.
  const made = revisionKindOf(revision) === "ins" && ParagraphGlyphIdentity.is(node) ? paragraphsAround(node) : [];
  return [
    ...written.flatMap(revisionsOn).filter((other) => revisionKindOf(other) !== "change"),
    ...made.flatMap((paragraph) => [paragraph, paragraph.tail!].flatMap(revisionsOn)).filter(isChange),
  ];
}

/**
 * If a table was inserted within a paragraph, returns the new paragraph mark for the table, and the table for that
 * mark. The same applies to deletions.
 */
function tableMarkersAround(node: ModelTreeNode, kind: RevisionKind): ModelTreeNode[] {
  const block = ParagraphGlyphIdentity.is(node) ? adjacentBlock(node.parent!, "nextSibling") : node;
  const table = TableRowIdentity.is(block) ? block.table : block;
  if (kind === "change" || !isWholeTableRevised(table, kind)) return [];
  const above = adjacentBlock(table, "prevSibling");
  const isOlder = (child: ModelTreeNode) => !child.isSentinel && isVisibleNode(child) && !child[kind];
  if (!ParagraphIdentity.is(above) || !above.tail![kind] || ![...above.stableChildren].some(isOlder)) return [];
  return node === above.tail ? [table, ...table.stableChildren] : [above.tail!];
}

/**
 * Returns the adjacent paragraphs of a paragraph. For a node in a paragraph, returns all nodes up to the first visible
 * one on both sides.
 */
export function adjacentNodesOf(node: ModelTreeNode): ModelTreeNode[] {
  if (ParagraphIdentity.is(node)) return [node.prevSibling, node.nextSibling].filter(ParagraphIdentity.is);
  const adjacent: ModelTreeNode[] = [];
  for (const side of ParagraphIdentity.is(node.parent) ? (["prevSibling", "nextSibling"] as const) : []) {
    for (let next = stepFrom(node, side); next; next = stepFrom(next, side)) {
      adjacent.push(next);
      if (isVisibleNode(next)) break;
    }
  }
  return adjacent;
}

/** Whether a node is visible. */
export function isVisibleNode(node: ModelTreeNode): boolean {
  return node.length > 0 || ParagraphGlyphIdentity.is(node) || isDisplayedUnsupportedNode(node);
}

function stepFrom(node: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode | undefined {
  if (node[side]) return node[side];
  const block = adjacentBlock(node.parent!, side);
  return ParagraphIdentity.is(block) ? block[side === "nextSibling" ? "head" : "tail"] : undefined;
}

/** For a paragraph or its mark, returns the marks of the previous paragraph and of this one. */
function marksAround(node: ModelTreeNode): ModelTreeNode[] {
  const paragraph = ParagraphGlyphIdentity.is(node) ? node.parent : node;
  if (!ParagraphIdentity.is(paragraph)) return [];
  return [paragraph.prevSibling, paragraph].filter(ParagraphIdentity.is).map(({ tail }) => tail!);
}

function paragraphsAround({ parent }: ModelTreeNode): ModelTreeNode[] {
  return [parent, parent!.nextSibling].filter(ParagraphIdentity.is);
}

export function groupingScopeOf(revision: RevisionNode): Scope | undefined {
  const node = revision.getTreeNode()!;
  return (
    moveScope(revision, node) ??
    contentsScope(node) ??
    tableScope(revision, node) ??
    linkScope(revision, node) ??
    pageNumberScope(node)
  );
}

/** Both halves of a move belong together. */
function moveScope(revision: RevisionNode, { root }: ModelTreeNode): Scope | undefined {
  const move = moveIdOf(revision);
  return move === undefined ? undefined : { owner: root, sort: `move:${move}` };
}

function contentsScope(node: ModelTreeNode): Scope | undefined {
  for (const contents of (node.root as DocumentNode).tocs as Iterable<FieldLockNode>) {
    if (!contents.isAlive || contents.closestRoot !== node.closestRoot) continue;
    const isInside = compareNodes(contents, node, true) <= 0 && compareNodes(node, contents.end, true) <= 0;
    if (isInside) return { owner: contents, sort: "contents" };
  }
  return undefined;
}

/** The text of an inserted or deleted row or column belongs to it. */
function tableScope(revision: RevisionNode, node: ModelTreeNode): Scope | undefined {
  const kind = revisionKindOf(revision);
  let part = isTablePart(node) ? node : undefined;
  for (let above = node.parent; above && kind !== "change"; above = above.parent) {
    if (isTablePart(above) && isSameAuthor(above[kind]?.author, revision.author)) part = above;
  }
  if (!part) return undefined;
  const sort = kind === "change" ? "formatting" : `${TableCellIdentity.is(part) ? "column" : "row"}:${kind}`;
  return { owner: findAncestor(part, TableIdentity.is)!, sort };
}

/** Formatting changes only belong to a link if they apply the link style. */
function linkScope(revision: RevisionNode, node: ModelTreeNode): Scope | undefined {
  const { diff } = revision as ChangeRevisionNode;
  if (!ParagraphIdentity.is(node.parent) || (diff?.rPr && !("styleId" in diff.rPr))) return undefined;
  for (let before: ModelTreeNode | undefined = node; before; before = before.prevSibling) {
    const start = before instanceof AnchorEndNode ? before.start : before;
    if (!ComplexFieldHyperlinkIdentity.is(start) || !start.isAlive) continue;
    return before === start || before === node ? { owner: start, sort: "link" } : undefined;
  }
  return undefined;
}

/** A page number is inserted into its header or footer together with its alignment. */
function pageNumberScope(node: ModelTreeNode): Scope | undefined {
  const paragraph = isHeaderFooterNode(node.closestRoot) ? findAncestor(node, ParagraphIdentity.is) : undefined;
  const isNumbered = [...(paragraph?.stableChildren ?? [])].some((child) => PageNumberIdentity.is(child) && child.ins);
  return isNumbered ? { owner: paragraph!, sort: "page number" } : undefined;
}

export function revisionsOfScope(scope: Scope): RevisionNode[] {
  if (scope.owner.isRoot) return revisionsOfMoves([scope.sort.slice("move:".length)]);
  return revisionsUnder(scope.owner).filter((revision) => isSameScope(scope, groupingScopeOf(revision)));
}

/** Only reads the changed parts of a table, because it may be long. */
function revisionsUnder(owner: ModelTreeNode): RevisionNode[] {
  if (owner instanceof FieldLockNode) return [owner, ...nodesBetween(owner, owner.end), owner.end].flatMap(revisionsOn);
  if (!TableIdentity.is(owner)) return revisionsIn(owner);
  const ofParts = [...(owner.root.revisions!.tableRevisions.getAll(owner) ?? [])];
  return ofParts.flatMap((revision) => (isChange(revision) ? revision : revisionsIn(revision.getTreeNode()!)));
}

function isSameScope(a: Scope, b: Scope | undefined): boolean {
  return a.owner === b?.owner && a.sort === b.sort;
}

function isChange(revision: RevisionNode): boolean {
  return revisionKindOf(revision) === "change";
}
