import type { PlatformPath } from "node:path";
import type { QuickFolderRole, RecentLocation } from "@zorvy/desktop-ipc";

/** Returns the location of a file relative to the first of `roots` that contains it. */
export function recentLocation(
  path: string,
  roots: readonly (readonly [QuickFolderRole, string])[],
  { dirname, sep }: Pick<PlatformPath, "dirname" | "sep">,
  caseInsensitive: boolean,
): RecentLocation {
  const folder = dirname(path);
  const compared = (text: string) => (caseInsensitive ? text.toLowerCase() : text) + sep;
  const found = roots.find(([, root]) => compared(folder).startsWith(compared(root)));
  return found ? { root: found[0], trail: folder.slice(found[1].length) } : { root: null, trail: folder };
}
