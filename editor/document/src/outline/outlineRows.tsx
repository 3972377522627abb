import type { MenuItem } from "@zorvy/design-system";
import type { OutlineItem } from "./OutlineItem.ts";

/** Indent of each level relative to the previous one, in pixels. */
const INDENT = 12;

/** Returns headings as rows of a list. Levels without headings don't add an indent. */
export function outlineRows(items: readonly Pick<OutlineItem, "id" | "lvl" | "mark" | "text">[]): MenuItem[] {
  const levels = [...new Set(items.map(({ lvl }) => lvl))].sort((a, b) => a - b);
  return items.map(({ id, lvl, mark, text }) => {
    const paddingLeft = levels.indexOf(lvl) * INDENT;
    return { itemKey: id, label: <span style={{ paddingLeft }}>{mark ? `${mark} ${text}` : text}</span> };
  });
}
