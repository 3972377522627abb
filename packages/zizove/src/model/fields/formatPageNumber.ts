import { formatNumber } from "../numbering/formatNumber.ts";
import type { PageNumberStyle, ReferencedPage } from "./FieldContext.ts";

const CHAPTER_SEPARATORS = new Map([
  ["colon", ":"],
  ["emDash", "—"],
  ["enDash", "–"],
  ["period", "."],
]);

/**
 * What a page's number looks like wherever it is shown, in a footer, in a reference or in a table of contents. A text
 * is a number that has been formatted already; then only the number of the chapter is missing.
 */
export function formatPageNumber(number: number | string, { fmt, chapSep }: PageNumberStyle, chapter = ""): string {
  const page = typeof number === "number" ? formatNumber(number, fmt) : number;
  return chapter ? chapter + (CHAPTER_SEPARATORS.get(chapSep ?? "") ?? "-") + page : page;
}

/** What the number of a page looks like that something leads to. */
export function formatReferencedPage({ pageNumber, pageNumberStyle: style, chapterNumber }: ReferencedPage): string {
  if (!style) return String(pageNumber);
  return formatPageNumber(pageNumber, style, style.chapStyle === undefined ? "" : chapterNumber);
}
