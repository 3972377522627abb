import type { MenuEntries, MenuGroup, MenuItem } from "./MenuItem.ts";

/** A group as it is shown. */
export interface Section extends MenuGroup {
  hasLineAbove: boolean;
}

/** Gathers rows that stand in no group, drops empty groups, and puts one line between neighbours that want any. */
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

/** All rows in their order, whatever group they stand in. */
export function rowsOf(entries: MenuEntries): MenuItem[] {
  return entries.flatMap((entry) => ("items" in entry ? entry.items : entry));
}
