import { VError } from "@zorvy/utils";
import {
  AnchorEndNode,
  ChangeRevisionNode,
  calcGridWithAppliedRevisions,
  compareNodes,
  DelRevisionNode,
  FieldLockNode,
  hasVisibleContent,
  isInReadOnlyText,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  type RevisionNode,
  SectionIdentity,
  TableCellIdentity,
  type TableCellNode,
  TableIdentity,
  type TableNode,
  TableRowIdentity,
  type TableRowNode,
  trackWholeDocument,
  unsupportedBeforeRevision,
  valuesChangedByDiff,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { containsContent } from "../editing/containsContent.ts";
import { adjacentBlock, isNonFormField, otherMarkerOf } from "../editing/markers.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { removeColumns } from "../tables/structure/columns.ts";
import { removeRows, rowsOf } from "../tables/structure/rows.ts";
import { joinWithNextParagraph } from "../typing/deleteRange.ts";
import { findInsertionsInUse } from "./findInsertionsInUse.ts";
import { includeWholeMoves } from "./newRevision.ts";
import type { ReviewDecision } from "./ReviewDecision.ts";
import { hasRawRevisions, resolveRawRevisions } from "./rawChanges.ts";
import { restoreMovedText } from "./restoreMovedText.ts";

/**
 * Accepts or rejects `revisions` and leaves all others unchanged. Content that stays loses its mark, the rest is
 * deleted, and paragraphs are joined if the mark between them is deleted. There are three exceptions: both halves of a
 * move are resolved together, a new table stays if it contains another author's insertions, and text that is moved back
 * keeps the changes of other authors. Returns the number of revisions that remain because they are in notes or text
 * boxes, which are read-only.
 */
export const resolveRevisions = command(
  { actionName: "settleRevisions", revisionsDisabled: true },
  (revisions: readonly RevisionNode[], decision: ReviewDecision): number => {
    const all = includeWholeMoves(revisions);
    const fixed = new Set(includeWholeMoves(all.filter((revision) => isInReadOnlyText(revision.getTreeNode()!))));
    const open = all.filter((revision) => !fixed.has(revision));
    const kept = new Set(decision === "reject" ? findInsertionsInUse(open) : []);
    const tables = Array.from(kept, (revision) => revision.getTreeNode()).filter(TableIdentity.is);
    const resolved = new Set(open.filter((revision) => !kept.has(revision)));
    const back = decision === "reject" ? restoreMovedText(resolved) : [];
    for (const mark of back) resolved.delete(mark);
    resolveInOrder([...kept, ...back], "accept");
    resolveInOrder([...resolved], decision);
    for (const row of tables.flatMap(rowsOf)) if (!containsContent(row)) removeRow(row);
    return fixed.size;
  },
);

function resolveInOrder(marks: readonly RevisionNode[], decision: ReviewDecision): void {
  // Moving text back may have removed some revisions.
  const revisions = marks.filter(({ id }) => commandManager.document.revisions.has(id));
  if (!revisions.length) return;
  const grids = gridsAfter(revisions, decision);
  // Iterates over ids, because joining paragraphs recreates the revision of the paragraph mark.
  const ids = sortForResolving(revisions).map(({ id }) => id);
  for (const id of ids) {
    const revision = commandManager.document.revisions.getRevisionById(id);
    if (revision) (decision === "accept" ? acceptRevision : rejectRevision)(revision);
  }
  for (const [table, grid] of grids) if (!table.destroyed) trackingSwitch.plain.updateElement(table, { ...grid });
}

/**
 * Accepts or rejects all revisions of the document, including those in raw data. Returns the number of revisions that
 * remain.
 */
export const resolveAllRevisions = command(
  { actionName: "settleAllRevisions", revisionsDisabled: true },
  (decision: ReviewDecision): number => {
    const all = [...commandManager.document.revisions.revisions].map(([, revision]) => revision);
    const left = resolveRevisions(all, decision)!;
    for (const story of storiesOf()) resolveRawRevisions(story, decision);
    return left;
  },
);

/** Whether `resolveAllRevisions` has anything to do. */
export function hasRevisions(): boolean {
  const { document } = commandManager;
  const [first] = document.revisions.revisions;
  return first !== undefined || trackWholeDocument(document, () => storiesOf().some(hasRawRevisions));
}

function storiesOf(): ModelTreeNode[] {
  return [...commandManager.document.localRoots].filter((story) => !isInReadOnlyText(story));
}

/**
 * Sorts the revisions. Paragraphs and sections are joined last, from top to bottom, when their remaining content is
 * known.
 */
function sortForResolving(revisions: readonly RevisionNode[]): RevisionNode[] {
  const stories = storiesOf();
  const entries = revisions.map((revision) => ({
    revision,
    node: revision.getTreeNode()!,
    turn: resolvingOrderOf(revision),
  }));
  const storyOf = ({ closestRoot }: ModelTreeNode) => stories.indexOf(closestRoot);
  return entries
    .sort((a, b) => a.turn - b.turn || storyOf(a.node) - storyOf(b.node) || compareNodes(a.node, b.node, true))
    .map(({ revision }) => revision);
}

function resolvingOrderOf(revision: RevisionNode): number {
  const node = revision.getTreeNode()!;
  if (ChangeRevisionNode.is(revision)) return 0;
  if (ParagraphGlyphIdentity.is(node)) return 4;
  // Columns can only be identified by their cells, so they are deleted before rows.
  if (TableCellIdentity.is(node)) return 2;
  return SectionIdentity.is(node.parent) && node.isSentinel ? 5 : node.isLeaf ? 1 : 3;
}

/** Returns the new column widths of the affected tables. Must be called while all their columns still exist. */
function gridsAfter(revisions: readonly RevisionNode[], decision: ReviewDecision) {
  const resolved = new Set(revisions);
  const tables = new Set<TableNode>();
  for (const revision of revisions) {
    const node = revision.getTreeNode()!;
    if (TableIdentity.is(node) && node.orignialGrid) tables.add(node);
    if (TableCellIdentity.is(node) && !ChangeRevisionNode.is(revision) && isWholeColumn(node, revision))
      tables.add(node.table!);
  }
  return [...tables].map(
    (table) => [table, calcGridWithAppliedRevisions(table, decision === "accept", resolved)] as const,
  );
}

export function acceptRevision(revision: RevisionNode): void {
  const node = nodeOf(revision, "Accept");
  if (ChangeRevisionNode.is(revision)) {
    const values = valuesChangedByDiff(revision.base!, revision.diff);
    trackingSwitch.plain.updateElement(node, { ...values, change: undefined }, true, pathTo(revision));
  } else if (DelRevisionNode.is(revision)) removeNode(node, "del");
  else removeRevision(node, "ins");
}

export function rejectRevision(revision: RevisionNode): void {
  const node = nodeOf(revision, "Reject");
  if (ChangeRevisionNode.is(revision)) {
    const unsupported = SectionIdentity.is(node) && unsupportedBeforeRevision(node);
    if (unsupported) trackingSwitch.plain.setNodeAsProperty(node, unsupported, ["unsupported"]);
    trackingSwitch.plain.updateElement(node, { change: undefined }, true, pathTo(revision));
  } else if (DelRevisionNode.is(revision)) removeRevision(node, "del");
  else removeNode(node, "ins");
}

function nodeOf(revision: RevisionNode, action: string): ModelTreeNode {
  const node = revision.getTreeNode();
  if (node) return node;
  throw new VError(
    `${action} revision {revisionId} is not supported for revision type {revisionType} and base node type {baseType}`,
    { additional: { revisionId: revision.id, revisionType: revision._typeName, baseType: revision.base?._typeName } },
  );
}

/** Returns the path of a formatting change in its node. */
function pathTo(change: ChangeRevisionNode): string[] {
  return change.base === change.getTreeNode() ? [] : ["styles", "ownStyles"];
}

/** Removes the revision from a node that stays, and from the nodes that depend on it. */
function removeRevision(node: ModelTreeNode, kind: "ins" | "del"): void {
  for (const part of [node, ...dependentNodesOf(node)]) trackingSwitch.plain.setNodeAsProperty(part, undefined, [kind]);
}

/**
 * Returns the other end marker of a field, or for a section break the paragraph mark that contains it, and vice versa.
 */
export function dependentNodesOf(node: ModelTreeNode): ModelTreeNode[] {
  const other = ParagraphGlyphIdentity.is(node)
    ? node.isSectionSplitter() && node.parent!.parent!.tail
    : SectionIdentity.is(node.parent) && node.isSentinel
      ? node.parent.lastChild!.tail
      : otherMarkerOf(node);
  return other ? [other] : [];
}

function removeNode(node: ModelTreeNode, kind: "ins" | "del"): void {
  const { plain } = trackingSwitch;
  const { parent } = node;
  if (SectionIdentity.is(parent) && node.isSentinel) {
    if (parent.isLast) removeRevision(node, kind);
    // Removing an inserted section break restores the original start of the section.
    else plain.joinWithNext(parent, { keepsBeginning: kind === "ins" });
  } else if (ParagraphGlyphIdentity.is(node)) removeParagraphMark(node, kind);
  else if (TableRowIdentity.is(node)) removeRow(node);
  else if (TableCellIdentity.is(node)) removeCell(node, kind);
  else if (node instanceof FieldLockNode || node instanceof AnchorEndNode) removeField(node, kind);
  else {
    const { prevSibling: before, nextSibling: after } = node;
    plain.deleteElement(node);
    // Other applications mark the text of a link as deleted, but not the link itself.
    if (isNonFormField(before) && before.end === after && !before.isAtomic) plain.deleteElement(before);
  }
}

function removeParagraphMark(mark: ModelTreeNode, kind: "ins" | "del"): void {
  const paragraph = mark.parent as ParagraphNode;
  // The mark can't be deleted before a table that was inserted between the two parts of the text. It keeps its revision
  // until that of the table is resolved.
  if (hasVisibleContent(paragraph) && isWholeTableRevised(adjacentBlock(paragraph, "nextSibling"), kind)) return;
  const sectionEnd = paragraph.parent!.tail!;
  if (paragraph.glyphNode.isSectionSplitter() && sectionEnd[kind]) removeNode(sectionEnd, kind);
  // The last paragraph mark before a table or the end of the story has to stay.
  removeRevision(mark, kind);
  joinWithNextParagraph(paragraph);
}

/** Whether a whole table was inserted or deleted. Some applications mark all its rows instead. */
export function isWholeTableRevised(table: ModelTreeNode | undefined, kind: "ins" | "del"): table is TableNode {
  return TableIdentity.is(table) && (table[kind] !== undefined || rowsOf(table).every((row) => row[kind]));
}

/**
 * A field is deleted when both its markers are. Its result has revisions of its own, unless the field counts as one
 * character.
 */
function removeField(end: FieldLockNode | AnchorEndNode, kind: "ins" | "del"): void {
  const other = otherMarkerOf(end);
  const start = end instanceof AnchorEndNode ? other : end;
  if (other && !other[kind]) removeRevision(end, kind);
  else {
    const content = start instanceof FieldLockNode && start.isAtomic ? [...nodesBetween(start, start.end)] : [];
    for (const node of [...content, end])
      if (!node.destroyed && !node.isSentinel) trackingSwitch.plain.deleteElement(node);
  }
}

function removeRow(row: TableRowNode): void {
  const table = row.table!;
  const index = table.meta.rowIndexByRow.get(row)!;
  if (table.meta.rowsCount === 1) trackingSwitch.plain.deleteElement(table);
  else removeRows(table, [index, index]);
}

/**
 * Deletes the column of a cell. If the revision doesn't cover the whole column, the cell stays and only its text is
 * deleted.
 */
function removeCell(cell: TableCellNode, kind: "ins" | "del"): void {
  const table = cell.table!;
  const { gridColumn } = cell.meta!;
  const isOnly = table.meta.matrix.flat().every((position) => position.gridColumn === gridColumn);
  if (!isWholeColumn(cell, cell[kind]!)) removeRevision(cell, kind);
  else if (isOnly) trackingSwitch.plain.deleteElement(table);
  else removeColumns(table, [gridColumn, gridColumn]);
}

function isWholeColumn({ meta, table }: TableCellNode, revision: RevisionNode): boolean {
  const kind = DelRevisionNode.is(revision) ? "del" : "ins";
  return table!.meta.matrix.every((_, row) => {
    const cell = table!.meta.metaAt(row, meta!.gridColumn)?.positionNode;
    return !cell || cell[kind] || cell.isInvisible || cell.parent!.ins;
  });
}
