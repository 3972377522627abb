/**
 * The namespaces that the program's own notes in text are in. Older programs refuse them unless they may pass over
 * them.
 */
const ownPrefixes = ["qix", "w14"];

/** The value of `mc:Ignorable` on the root of a part that text is written into; `listed` is the one that was read. */
export function ignorablePrefixes(listed: unknown): string {
  const prefixes = typeof listed === "string" ? listed.split(" ") : [];
  return [...new Set([...prefixes, ...ownPrefixes])].join(" ");
}
