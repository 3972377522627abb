const localName = /^[\p{L}_][\p{L}\p{N}\p{M}_.\u00b7-]*$/u;

/** Whether a string is a valid name of an element or attribute, without a prefix. */
export function isLocalName(text: string): boolean {
  return localName.test(text);
}

/**
 * Adds a leading colon, as an empty prefix, to names without a namespace that are also keys of the tree, or the names
 * of stubs in a package snapshot. Names in a file can't begin with a colon.
 */
export function guardAttributeName(name: string): string {
  return name === "t_" || name === "v_" || name === "c_" || name.startsWith("__") ? `:${name}` : name;
}

export function guardElementName(name: string): string {
  return name === "asset" || name === "embedded" || name === "external" ? `:${name}` : name;
}
