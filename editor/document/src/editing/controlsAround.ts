import type { ModelTreeNode } from "@zorvy/zizove";

/** The two edges of a content control, or of another element around runs. */
export type ControlEdges = readonly [opens: ModelTreeNode, closes: ModelTreeNode];

/** The controls that begin before a child of a paragraph and don't end before it, the innermost first. */
export function controlsAround(child: ModelTreeNode): ControlEdges[] {
  const open: ModelTreeNode[] = [];
  for (let node = child.parent!.head!.nextSibling!; node !== child; node = node.nextSibling!) {
    if (node.unsupported.__opens) open.push(node);
    else if (node.unsupported.__closes) open.pop();
  }
  return open.toReversed().flatMap((opens): ControlEdges[] => {
    const closes = otherEdgeOf(opens);
    return closes ? [[opens, closes]] : [];
  });
}

/** The other edge of a control. */
export function otherEdgeOf(edge: ModelTreeNode): ModelTreeNode | undefined {
  const side = edge.unsupported.__opens ? "nextSibling" : "prevSibling";
  let depth = 0;
  for (let node: ModelTreeNode | undefined = edge; node; node = node[side]) {
    if (node.unsupported.__opens) depth++;
    else if (node.unsupported.__closes) depth--;
    if (depth === 0) return node;
  }
  return undefined;
}
