/** Maps each flag of a sorted list to the flag that is its prefix, such as "ABC-1.drafts_shared" to "ABC-1.drafts". */
export function mapFlagsToPrefixes(flagList: readonly string[]): ReadonlyMap<string, string> {
  const roots = new Map<string, string>();
  let root: string | undefined;
  for (const flag of flagList) {
    if (root !== undefined && flag.startsWith(root)) roots.set(flag, root);
    else root = flag;
  }
  return roots;
}
