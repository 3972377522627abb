import { textMeasurer } from "@zorvy/graphics";
import { wrapTextByWords } from "../../text/breakLines.ts";

/** Wraps text between words. A word that is too long has its own line. */
export function wrapChartText(text: string, font: string, maxWidth: number): string[] {
  return text.split("\n").flatMap((paragraph) => {
    const cut = (start: number, end: number) => paragraph.slice(start, end);
    const widthOf = (start: number, end: number) => textMeasurer.widthInFont(cut(start, end), font);
    const lines = wrapTextByWords(paragraph, maxWidth, widthOf);
    return lines.length ? lines.map(({ startIndex, endIndex }) => cut(startIndex, endIndex)) : [""];
  });
}

/** Truncates text to a width, with "…" at its end. */
export function trimText(text: string, font: string, maxWidth: number): string {
  if (textMeasurer.widthInFont(text, font) <= maxWidth) return text;
  let length = text.length;
  while (length > 1 && textMeasurer.widthInFont(`${text.slice(0, length)}…`, font) > maxWidth) length--;
  return `${text.slice(0, length).trimEnd()}…`;
}
