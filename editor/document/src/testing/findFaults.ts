import {
  AnchorEndNode,
  AnchorNode,
  compareNodes,
  type DocumentNode,
  type ModelTreeNode,
  nodesBetween,
  Ordering,
  ParagraphIdentity,
  SectionIdentity,
  TableCellIdentity,
} from "@zorvy/zizove";
import { partnerOf } from "../editing/pairs.ts";
import { editorSelection } from "../selection/EditorSelection.ts";

/** What no command may leave behind, by the words for it. */
const faults: Readonly<Record<string, (node: ModelTreeNode) => boolean>> = {
  "doesn't end with a paragraph": (node) =>
    (SectionIdentity.is(node) || TableCellIdentity.is(node) || (node.isLocalRoot && !node.isRoot)) &&
    !ParagraphIdentity.is(node.lastChild),
  "has lost its other end": (node) => (node instanceof AnchorNode || node instanceof AnchorEndNode) && !partnerOf(node),
  "ends before it begins": (node) =>
    node instanceof AnchorNode && node.isAlive && compareNodes(node, node.end) !== Ordering.LT,
};

/** Says what is wrong with a document and its selection. */
export function findFaults(document: DocumentNode): string[] {
  const nodes = [document, ...document.traversableRoots].flatMap((story) => [
    story,
    ...nodesBetween(story.head!, story.tail!),
  ]);
  const found = Object.entries(faults).flatMap(([words, test]) =>
    nodes.filter(test).map((node) => `${node._typeName} ${node._id} ${words}`),
  );
  const isLost = editorSelection.ranges.some(({ from, to }) => from.node.destroyed || to.node.destroyed);
  return isLost ? [...found, "The selection stands in a node that is gone"] : found;
}
