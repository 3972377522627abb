import type { PageNumbering } from "../sections/SectionNode.ts";

/**
 * The number of a page, given that of the page before it. Where a section begins on the page, `numbering` is that
 * section's: it can say a number to begin with. All others go on counting.
 */
export function nextPageNumber(previous: number | undefined, numbering?: PageNumbering): number {
  return numbering?.start ?? (previous ?? 0) + 1;
}
