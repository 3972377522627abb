import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";

/** The space between a paragraph and the one before it: the larger of what the two ask for, or in some files both. */
export function spaceBetween(above: ParagraphFormat, below: ParagraphFormat): number {
  const isSameStyle = above.styleId === below.styleId;
  const isSameList = above.listId !== undefined && above.listId === below.listId;
  const after = (isSameStyle && above.contextualSpacing) || (isSameList && above.isAfterAutomatic) ? 0 : above.after;
  // A heading keeps its automatic space from the numbered clause above it, an item from its like doesn't.
  const isAmongLikes = isSameList && below.isBeforeAutomatic && above.isBeforeAutomatic;
  const before = (isSameStyle && below.contextualSpacing) || isAmongLikes ? 0 : below.before;
  return below.compatibility.addsSpaces ? after + before : Math.max(after, before);
}
