/**
 * Leads from each flag of a sorted list to the one that it is a part of, as from "ABC-1.drafts_shared" to
 * "ABC-1.drafts".
 */
export function dependencyMap(flagList: readonly string[]): ReadonlyMap<string, string> {
  const roots = new Map<string, string>();
  let root: string | undefined;
  for (const flag of flagList) {
    if (root !== undefined && flag.startsWith(root)) roots.set(flag, root);
    else root = flag;
  }
  return roots;
}
