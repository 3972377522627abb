import type { PageNumbering } from "../sections/SectionNode.ts";

/**
 * Returns the number of a page, given that of the previous page. If a section starts on the page, `numbering` is that
 * of the section, which can set the first number.
 */
export function nextPageNumber(previous: number | undefined, numbering?: PageNumbering): number {
  return numbering?.start ?? (previous ?? 0) + 1;
}
