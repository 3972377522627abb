import type { BreakNode } from "@zorvy/zizove";
import { breakLine } from "../paragraph/breakLine.ts";
import type { Line } from "../paragraph/Line.ts";
import { measureTextHeights } from "../paragraph/measureTextHeights.ts";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";
import type { Obstacles } from "./Obstacles.ts";

/** Creates a line next to floats, and moves it down to where there is enough space. */
export function breakLineAroundFloats(
  paragraph: ParagraphText,
  from: number,
  y: number,
  width: number,
  obstacles: Obstacles,
): Line {
  let height = measureTextHeights(paragraph.markFormatting).height;
  for (let top = obstacles.bottomOf(sideWithoutFloats(paragraph, from), y, width / 2); ; ) {
    const line = breakLine(paragraph, from, width, (left, right) => obstacles.freeSpans(top, height, left, right));
    if (line && line.height - line.leading > height + 0.5) {
      // The line is higher than assumed, so it may overlap another float further down.
      height = line.height - line.leading;
      continue;
    }
    const next = line ? undefined : obstacles.findNextPosition(top, height);
    if (next !== undefined) {
      top = next;
      continue;
    }
    const placed = line ?? breakLine(paragraph, from, width)!;
    // An empty paragraph with only an anchor adds no line below its picture.
    const isHolder = top > y && !paragraph.text && !paragraph.label && paragraph.anchors.length > 0;
    return moveLineDown(isHolder ? { ...placed, height: 0, leading: 0 } : placed, top - y);
  }
}

/** Returns the side on which the line after a break must avoid floats. */
function sideWithoutFloats({ inlines }: ParagraphText, from: number): string {
  const before = inlines.find(({ kind, to }) => kind === "break" && to === from);
  return (before?.node as BreakNode | undefined)?.clear ?? "none";
}

function moveLineDown(line: Line, distance: number): Line {
  if (!distance) return line;
  return { ...line, height: line.height + distance, baseline: line.baseline + distance, step: undefined };
}
