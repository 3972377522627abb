/** Returns a node with changed fields. Fields with `false` or 0 are removed, unless they have this value already. */
export function copyWithFields<Node extends object>(node: Node, fields: object): Node {
  const next = { ...node } as Record<string, unknown>;
  for (const [name, value] of Object.entries(fields)) {
    if (value) next[name] = value;
    else if (value !== undefined && next[name]) delete next[name];
  }
  return next as Node;
}
