/** The namespaces of our own attributes. Older programs refuse the file unless these are listed as ignorable. */
const ownPrefixes = ["qix", "w14"];

/** Returns the value of `mc:Ignorable` for the root of a part. `listed` is the value that was read from the file. */
export function listIgnorablePrefixes(listed: unknown): string {
  const prefixes = typeof listed === "string" ? listed.split(" ") : [];
  return [...new Set([...prefixes, ...ownPrefixes])].join(" ");
}
