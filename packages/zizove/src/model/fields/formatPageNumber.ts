import { formatNumber } from "../numbering/formatNumber.ts";
import type { PageNumberStyle, ReferencedPage } from "./FieldContext.ts";

const CHAPTER_SEPARATORS = new Map([
  ["colon", ":"],
  ["emDash", "—"],
  ["enDash", "–"],
  ["period", "."],
]);

/**
 * Formats a page number, as in footers, cross-references and tables of contents. A string is a number that is already
 * formatted, and only gets the number of the chapter.
 */
export function formatPageNumber(number: number | string, { fmt, chapSep }: PageNumberStyle, chapter = ""): string {
  const page = typeof number === "number" ? formatNumber(number, fmt) : number;
  return chapter ? chapter + (CHAPTER_SEPARATORS.get(chapSep ?? "") ?? "-") + page : page;
}

export function formatReferencedPage({ pageNumber, pageNumberStyle: style, chapterNumber }: ReferencedPage): string {
  if (!style) return String(pageNumber);
  return formatPageNumber(pageNumber, style, style.chapStyle === undefined ? "" : chapterNumber);
}
