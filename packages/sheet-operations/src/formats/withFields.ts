/** A node with other values in some fields. Those that are given as false or 0 go, unless they are that already. */
export function withFields<Node extends object>(node: Node, fields: object): Node {
  const next = { ...node } as Record<string, unknown>;
  for (const [name, value] of Object.entries(fields)) {
    if (value) next[name] = value;
    else if (value !== undefined && next[name]) delete next[name];
  }
  return next as Node;
}
