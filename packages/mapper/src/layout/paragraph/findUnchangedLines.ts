import { compareStructural } from "@zorvy/signals";
import type { FontString } from "@zorvy/zizove";
import type { Inline } from "./Inline.ts";
import type { Line } from "./Line.ts";
import type { ParagraphText } from "./ParagraphText.ts";

/** Lines by the width of their column, and by the start of the line in the text. */
export type CachedLines = Map<number, Map<number, Line>>;

/**
 * Returns the lines of a changed paragraph that are still valid. An edit near the end of a long paragraph then only
 * lays out the following lines again.
 */
export function findUnchangedLines(before: ParagraphText, now: ParagraphText, kept: CachedLines): CachedLines {
  const same = findSameLength(before, now);
  const holding: CachedLines = new Map();
  for (const [width, lines] of same ? kept : []) {
    // The end of a line also depends on the first word of the next line.
    const holds = ({ to }: Line) => (lines.get(to)?.to ?? same) + 1 < same;
    holding.set(width, new Map([...lines].filter(([, line]) => holds(line))));
  }
  return holding;
}

/** Returns the number of unchanged characters from the start of the paragraph. */
function findSameLength(before: ParagraphText, now: ParagraphText): number {
  // Borders don't affect the lines.
  const surroundings = ({ format, label, markFormatting }: ParagraphText) => [
    { ...format, borders: 0 },
    label,
    markFormatting,
  ];
  if (!compareStructural(surroundings(before), surroundings(now))) return 0;
  // After each change, the model creates new objects for resolved formatting. Each is shared by many inlines, so
  // comparisons are cached.
  const sameLooks = new Map<FontString, FontString>();
  for (const [index, old] of before.inlines.entries()) {
    const inline = now.inlines[index];
    if (!inline || !isSameKind(old, inline)) return old.from;
    if (sameLooks.get(old.formatting) !== inline.formatting && !compareStructural(old.formatting, inline.formatting))
      return old.from;
    sameLooks.set(old.formatting, inline.formatting);
    if (before.text.slice(old.from, old.to) === now.text.slice(inline.from, inline.to)) continue;
    let at = old.from;
    while (at < old.to && at < inline.to && before.text.charCodeAt(at) === now.text.charCodeAt(at)) at++;
    return at;
  }
  return before.text.length;
}

function isSameKind(a: Inline, b: Inline): boolean {
  for (const key in a)
    if (key !== "to" && key !== "formatting" && a[key as keyof Inline] !== b[key as keyof Inline]) return false;
  return true;
}
