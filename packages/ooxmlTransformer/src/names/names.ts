const localName = /^[\p{L}_][\p{L}\p{N}\p{M}_.\u00b7-]*$/u;

/** Whether a text can name an element or attribute, its prefix left out. */
export function isLocalName(text: string): boolean {
  return localName.test(text);
}

/**
 * Names without a namespace that would be mistaken for the tree's own keys, or for the stubs that stand for other parts
 * in a package snapshot. They are kept with a leading colon, an empty prefix, which no name in a file can have.
 */
export function guardAttributeName(name: string): string {
  return name === "t_" || name === "v_" || name === "c_" || name.startsWith("__") ? `:${name}` : name;
}

export function guardElementName(name: string): string {
  return name === "asset" || name === "embedded" || name === "external" ? `:${name}` : name;
}
