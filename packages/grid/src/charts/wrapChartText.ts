import { textMeasurer } from "@zorvy/graphics";

/** Breaks a text into lines of some width, between words. A longer word has a line of its own. */
export function wrapChartText(text: string, font: string, maxWidth: number): string[] {
  const widthOf = (line: string) => textMeasurer.widthInFont(line, font);
  return text.split("\n").flatMap((paragraph) => {
    const lines: string[] = [];
    for (const word of paragraph.trim().split(/\s+/)) {
      const longer = `${lines.at(-1)} ${word}`;
      if (lines.length && widthOf(longer) <= maxWidth) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    return lines;
  });
}

/** As much of a text as fits, with "…" for the rest. */
export function trimText(text: string, font: string, maxWidth: number): string {
  if (textMeasurer.widthInFont(text, font) <= maxWidth) return text;
  let length = text.length;
  while (length > 1 && textMeasurer.widthInFont(`${text.slice(0, length)}…`, font) > maxWidth) length--;
  return `${text.slice(0, length).trimEnd()}…`;
}
