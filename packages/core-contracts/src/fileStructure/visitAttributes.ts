type Owner = Record<string, unknown>;

/**
 * Tells the visitor every plain value that an element holds, or anything in it: the nearest first, and of one element
 * its own before those of its children.
 */
export function visitAttributes(element: object, visitor: (key: string, owner: Owner) => void): void {
  // The list grows while it is walked.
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
