import type { MenuItem } from "@zorvy/design-system";
import type { OutlineItem } from "./OutlineItem.ts";

/** So far each level stands to the right of the one above it, in pixels. */
const INDENT = 12;

/** Headings as the rows of a list. Levels that no heading has take no room. */
export function outlineRows(items: readonly Pick<OutlineItem, "id" | "lvl" | "mark" | "text">[]): MenuItem[] {
  const levels = [...new Set(items.map(({ lvl }) => lvl))].sort((a, b) => a - b);
  return items.map(({ id, lvl, mark, text }) => {
    const paddingLeft = levels.indexOf(lvl) * INDENT;
    return { itemKey: id, label: <span style={{ paddingLeft }}>{mark ? `${mark} ${text}` : text}</span> };
  });
}
