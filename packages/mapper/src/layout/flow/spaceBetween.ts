import type { ParagraphFormat } from "../paragraph/ParagraphFormat.ts";

/** The space between a paragraph and the one before it: the larger of what the two ask for. */
export function spaceBetween(above: ParagraphFormat | undefined, below: ParagraphFormat): number {
  const isSameStyle = above?.styleId === below.styleId;
  const after = !above || (isSameStyle && above.contextualSpacing) ? 0 : above.after;
  const before = isSameStyle && below.contextualSpacing ? 0 : below.before;
  return Math.max(after, before);
}
