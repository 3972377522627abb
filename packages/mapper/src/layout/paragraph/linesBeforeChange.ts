import { compareStructural } from "@zorvy/signals";
import type { FontString } from "@zorvy/zizove";
import type { Inline } from "./Inline.ts";
import type { Line } from "./Line.ts";
import type { ParagraphText } from "./ParagraphText.ts";

/** Lines by the width of their column and the place in the text where they begin. */
export type KeptLines = Map<number, Map<number, Line>>;

/**
 * Of the lines of a paragraph that has changed, those that still hold: a keystroke far down in a paragraph of many
 * pages makes none of the lines above it anew.
 */
export function linesBeforeChange(before: ParagraphText, now: ParagraphText, kept: KeptLines): KeptLines {
  const same = findSameLength(before, now);
  const holding: KeptLines = new Map();
  for (const [width, lines] of same ? kept : []) {
    // A line has looked at the word that didn't fit, which stands in the next one.
    const holds = ({ to }: Line) => (lines.get(to)?.to ?? same) + 1 < same;
    holding.set(width, new Map([...lines].filter(([, line]) => holds(line))));
  }
  return holding;
}

/** How far from its beginning the paragraph is as it was. */
function findSameLength(before: ParagraphText, now: ParagraphText): number {
  // Borders stand around the lines, not in them.
  const surroundings = ({ format, label, markLook }: ParagraphText) => [{ ...format, borders: 0 }, label, markLook];
  if (!compareStructural(surroundings(before), surroundings(now))) return 0;
  // The model makes its looks anew after every change. Many inlines share each of them.
  const sameLooks = new Map<FontString, FontString>();
  for (const [index, old] of before.inlines.entries()) {
    const inline = now.inlines[index];
    if (!inline || !isSameKind(old, inline)) return old.from;
    if (sameLooks.get(old.look) !== inline.look && !compareStructural(old.look, inline.look)) return old.from;
    sameLooks.set(old.look, inline.look);
    if (before.text.slice(old.from, old.to) === now.text.slice(inline.from, inline.to)) continue;
    let at = old.from;
    while (at < old.to && at < inline.to && before.text.charCodeAt(at) === now.text.charCodeAt(at)) at++;
    return at;
  }
  return before.text.length;
}

function isSameKind(a: Inline, b: Inline): boolean {
  for (const key in a)
    if (key !== "to" && key !== "look" && a[key as keyof Inline] !== b[key as keyof Inline]) return false;
  return true;
}
