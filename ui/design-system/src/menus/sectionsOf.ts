import type { MenuEntries, MenuGroup, MenuItem } from "./MenuItem.ts";

/** A group with its separator. */
export interface Section extends MenuGroup {
  hasLineAbove: boolean;
}

/** Groups single rows, removes empty groups, and decides which groups have a line above. */
export function sectionsOf(entries: MenuEntries): Section[] {
  const groups: MenuGroup[] = [];
  let loose: MenuItem[] | undefined;
  for (const entry of entries) {
    if (!("items" in entry)) {
      if (!loose) groups.push({ itemKey: `rows-${groups.length}`, items: (loose = []), showDivider: false });
      loose.push(entry);
    } else if (entry.items.length) {
      groups.push(entry);
      loose = undefined;
    }
  }
  return groups.map((group, index) => ({
    ...group,
    hasLineAbove: index > 0 && (group.showDivider !== false || groups[index - 1]!.showDivider !== false),
  }));
}

/** Returns all rows in their order, without groups. */
export function rowsOf(entries: MenuEntries): MenuItem[] {
  return entries.flatMap((entry) => ("items" in entry ? entry.items : entry));
}
