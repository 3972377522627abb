import { textMeasurer } from "@zorvy/graphics";
import { wrapTextByWords } from "../../text/breakLines.ts";

/** Breaks a text into lines of some width, between words. A longer word has a line of its own. */
export function wrapChartText(text: string, font: string, maxWidth: number): string[] {
  return text.split("\n").flatMap((paragraph) => {
    const cut = (start: number, end: number) => paragraph.slice(start, end);
    const widthOf = (start: number, end: number) => textMeasurer.widthInFont(cut(start, end), font);
    const lines = wrapTextByWords(paragraph, maxWidth, widthOf);
    return lines.length ? lines.map(({ startIndex, endIndex }) => cut(startIndex, endIndex)) : [""];
  });
}

/** As much of a text as fits, with "…" for the rest. */
export function trimText(text: string, font: string, maxWidth: number): string {
  if (textMeasurer.widthInFont(text, font) <= maxWidth) return text;
  let length = text.length;
  while (length > 1 && textMeasurer.widthInFont(`${text.slice(0, length)}…`, font) > maxWidth) length--;
  return `${text.slice(0, length).trimEnd()}…`;
}
