type Owner = Record<string, unknown>;

/**
 * Calls the visitor for all primitive values of an element and its descendants: level by level, the element's own
 * values before those of its children.
 */
export function visitAttributes(element: object, visitor: (key: string, owner: Owner) => void): void {
  // Extended during the loop.
  const found = [element as Owner];
  for (const owner of found) {
    for (const key in owner) {
      if (key === "children") continue;
      const value = owner[key];
      if (typeof value === "object" && value !== null) found.push(value as Owner);
      else visitor(key, owner);
    }
    for (const child of (owner.children as Owner[] | undefined) ?? []) found.push(child);
  }
}
