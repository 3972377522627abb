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
    const closes = endOfControl(opens);
    return closes ? [[opens, closes]] : [];
  });
}

/** The edge that closes a control, given the one that opens it. */
export function endOfControl(opens: ModelTreeNode): ModelTreeNode | undefined {
  let depth = 0;
  for (let node: ModelTreeNode | undefined = opens; node; node = node.nextSibling) {
    if (node.unsupported.__opens) depth++;
    else if (node.unsupported.__closes && --depth === 0) return node;
  }
  return undefined;
}
