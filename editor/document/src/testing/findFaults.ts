/*
 * Tests the nodes of a document's main story and its other traversable roots against a table of
 * named conditions, and describes each match by node type, id and condition. The id makes
 * descriptions comparable between calls: editAtRandom collects those of the untouched document
 * first and then reports only new ones. The selection is checked too, but it comes from the shared
 * editorSelection and not from the document passed in.
 */
import {
  AnchorEndNode,
  AnchorNode,
  ComplexFieldHyperlinkIdentity,
  compareNodes,
  type DocumentNode,
  FieldLockNode,
  type ModelTreeNode,
  nodesBetween,
  Ordering,
  ParagraphIdentity,
  PictureKind,
  SectionIdentity,
  TableCellIdentity,
  TableIdentity,
  type TableNode,
  TextIdentity,
} from "@zorvy/zizove";
import { relationshipIdsOf } from "../clipboard/rawContent.ts";
import { otherMarkerOf } from "../editing/markers.ts";
import { editorSelection } from "../positions/EditorSelection.ts";

/** Conditions that make a document invalid, by their description. */
const faults: Readonly<Record<string, (node: ModelTreeNode) => boolean>> = {
  "doesn't end with a paragraph": (node) =>
    (SectionIdentity.is(node) || TableCellIdentity.is(node) || (node.isLocalRoot && !node.isRoot)) &&
    !ParagraphIdentity.is(node.lastChild),
  "is a text without a paragraph": (node) =>
    TextIdentity.is(node) && (SectionIdentity.is(node.parent) || TableCellIdentity.is(node.parent)),
  "has lost its other end": (node) =>
    (node instanceof AnchorNode || node instanceof AnchorEndNode) && !otherMarkerOf(node),
  "ends before it begins": (node) =>
    node instanceof AnchorNode && node.isAlive && compareNodes(node, node.end) !== Ordering.LT,
  "has a table or a section break in it": (node) =>
    node instanceof FieldLockNode &&
    node.isAlive &&
    (node.parent!.parent !== node.end.parent!.parent || [...nodesBetween(node, node.end)].some(TableIdentity.is)),
  "has a row that doesn't fill its grid": (node) => TableIdentity.is(node) && hasHole(node),
  "has a cell that is merged with none": (node) =>
    TableIdentity.is(node) &&
    node.meta.matrix
      .flat()
      .some(({ isVisible, positionNode: cell }) => isVisible && (cell.continuesLeft || cell.continuesAbove)),
  "names a relationship that its part doesn't have": (node) =>
    relationshipIdsIn(node).some((id) => id && !node.currentRels?.get(id)),
};

/**
 * Absent ids come back as undefined, and the condition that calls this skips them. A section gives
 * six entries, three each for its header and footer, while a node that refers to nothing gives an
 * empty list.
 */
function relationshipIdsIn(node: ModelTreeNode): (string | undefined)[] {
  if (PictureKind.is(node)) {
    const { embed, link, unsupported, drawing } = node;
    return relationshipIdsOf({ embed, link, unsupported, drawing: { unsupported: drawing?.unsupported } });
  }
  if (ComplexFieldHyperlinkIdentity.is(node)) return [node.id];
  const references = SectionIdentity.is(node) ? [node.header, node.footer] : [];
  return references.flatMap((reference) => [reference?.defaultId, reference?.firstId, reference?.evenId]);
}

/** Whether any row lacks cells, or doesn't declare the columns that it skips. */
function hasHole({ meta, grid }: TableNode): boolean {
  // A row's width is the column after its last cell plus the columns it declares as skipped: a
  // last cell in grid column 2 with a gridAfter of 1 gives 2 + 1 + 1 = 4. A row without cells
  // gives 0.
  const widths = meta.matrix.map((row) => {
    const last = row.at(-1);
    return last ? last.gridColumn + 1 + (last.positionNode.tableRow!.styles.getTableRowStyle("gridAfter") ?? 0) : 0;
  });
  // A table without rows, or with an empty first row, counts as faulty. Without a grid, the first
  // row sets the expected width, so widths of 4 and 3 fail either way.
  return !widths[0] || widths.some((width) => width !== (grid?.length ?? widths[0]));
}

/** Returns descriptions of everything that is invalid in a document and its selection. */
export function findFaults(document: DocumentNode): string[] {
  // The story itself is added because the walk from head to tail covers only its content.
  const nodes = [document, ...document.traversableRoots].flatMap((story) => [
    story,
    ...nodesBetween(story.head!, story.tail!),
  ]);
  const found = Object.entries(faults).flatMap(([words, test]) =>
    nodes.filter(test).map((node) => `${node._typeName} ${node._id} ${words}`),
  );
  // Destroyed nodes are no longer part of the walk above, so a selection left in one has to be
  // looked for separately.
  const isLost = editorSelection.ranges.some(({ from, to }) => from.node.destroyed || to.node.destroyed);
  return isLost ? [...found, "The selection stands in a node that is gone"] : found;
}
