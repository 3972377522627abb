import { compareStructural } from "@zorvy/signals";
import { type ModelTreeNode, TableCellIdentity, type Wrapper } from "@zorvy/zizove";

/** The start and end node of an inline content control, or of another element around runs. */
export type ControlEdges = readonly [opens: ModelTreeNode, closes: ModelTreeNode];

/** Returns the content controls around a child of a paragraph, the innermost first. */
export function controlsAround(child: ModelTreeNode): ControlEdges[] {
  const open: ModelTreeNode[] = [];
  for (let node = child.parent!.head!.nextSibling!; node !== child; node = node.nextSibling!) {
    if (node.unsupported.__opens) open.push(node);
    else if (node.unsupported.__closes) open.pop();
  }
  return open.toReversed().flatMap((opens): ControlEdges[] => {
    const closes = otherControlEdgeOf(opens);
    return closes ? [[opens, closes]] : [];
  });
}

/** Returns the node at the other end of a content control. */
export function otherControlEdgeOf(edge: ModelTreeNode): ModelTreeNode | undefined {
  const side = edge.unsupported.__opens ? "nextSibling" : "prevSibling";
  let depth = 0;
  for (let node: ModelTreeNode | undefined = edge; node; node = node[side]) {
    if (node.unsupported.__opens) depth++;
    else if (node.unsupported.__closes) depth--;
    if (depth === 0) return node;
  }
  return undefined;
}

/** A content control around runs or blocks, with the first and the last node of it. */
export interface ControlContent {
  readonly control: Wrapper;
  readonly from: ModelTreeNode;
  readonly to: ModelTreeNode;
}

/** Returns the content controls around a child of a paragraph, up to its cell, the innermost first. */
export function controlContentsAround(child: ModelTreeNode): ControlContent[] {
  const found = controlsAround(child).map(([from, to]) => ({ control: from.unsupported.__opens as Wrapper, from, to }));
  for (let holder = child.parent; holder; holder = holder.parent) {
    found.push(...controlsAroundBlock(holder));
    if (TableCellIdentity.is(holder)) break;
  }
  return found;
}

/** Returns the content controls around a block, cell or row for which `isWanted` is true, the innermost first. */
export function controlsAroundBlock(
  block: ModelTreeNode,
  isWanted: (control: Wrapper) => boolean = () => true,
): ControlContent[] {
  const tags: readonly Wrapper[] = block.unsupported.__tags ?? [];
  return tags
    .filter(isWanted)
    .toReversed()
    .map((control) => {
      const [first, last] = [edgeOf(block, control, "prevSibling"), edgeOf(block, control, "nextSibling")];
      return { control, from: first.head!, to: last.tail! };
    });
}

/** Returns the last sibling on one side that is in the same content control. */
function edgeOf(block: ModelTreeNode, tag: Wrapper, side: "prevSibling" | "nextSibling"): ModelTreeNode {
  const isInTag = (node: ModelTreeNode) =>
    (node.unsupported.__tags as readonly Wrapper[] | undefined)?.some((other) => compareStructural(tag, other));
  let edge = block;
  for (let next = block[side]; next && isInTag(next); next = next[side]) edge = next;
  return edge;
}
