/*
 * Keeps pages up to the right and bottom limits that pages with content set.
 */
import type { SheetPage } from "./PrintPage.ts";

/** Leaves out the empty pages behind and below all others. */
export function trimTrailingPages(pages: readonly SheetPage[], hasContent: (page: SheetPage) => boolean): SheetPage[] {
  const last = pages.findLastIndex(hasContent);
  if (last < 0) return [];
  const { x: right } = pages[last]!.box;
  let { y: bottom } = pages[last]!.box;
  const kept = pages.slice(0, last + 1);
  // Content at y 500 keeps that row of pages, even if the last page with content is at 0.
  for (const page of kept.toReversed()) if (page.box.y > bottom && hasContent(page)) bottom = page.box.y;
  return kept.filter(({ box }) => box.x <= right && box.y <= bottom);
}
