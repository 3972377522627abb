/**
 * Sorts nodes topologically: each comes after all nodes from which it can be reached. `compare` decides the order of
 * siblings. Each is directly followed by the nodes that are only reachable through it.
 */
export function sortTopologically<Node>(
  starts: Iterable<Node>,
  childrenOf: (node: Node) => Iterable<Node>,
  compare: (first: Node, second: Node) => number,
): Node[] {
  const visited = new Set<Node>();
  const order: Node[] = [];
  const stack = [...starts].sort(compare).map((node) => ({ node, isExpanded: false }));
  for (let top = stack.at(-1); top; top = stack.at(-1)) {
    const { node } = top;
    if (top.isExpanded || visited.has(node)) {
      stack.pop();
      if (top.isExpanded) order.push(node);
      continue;
    }
    visited.add(node);
    top.isExpanded = true;
    const children = [...childrenOf(node)].filter((child) => !visited.has(child)).sort(compare);
    for (const child of children) stack.push({ node: child, isExpanded: false });
  }
  return order.reverse();
}
