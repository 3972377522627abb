import { breakLine } from "../paragraph/breakLine.ts";
import type { Line } from "../paragraph/Line.ts";
import { lookHeights } from "../paragraph/lookHeights.ts";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";
import type { Obstacles } from "./Obstacles.ts";

/** Makes the lines of a paragraph, from a place in its text on, that stand beside and below floating pictures. */
export function breakAround(
  paragraph: ParagraphText,
  from: number,
  y: number,
  width: number,
  tabDistance: number,
  obstacles: Obstacles,
): Line[] {
  const lines: Line[] = [];
  let line: Line;
  do {
    line = placeLine(paragraph, from, y, width, tabDistance, obstacles);
    lines.push(line);
    from = line.to;
    y += line.height;
  } while (from < paragraph.text.length || line.endedBy === "textWrapping");
  return lines;
}

/** The line, lowered to where there is room for it. */
function placeLine(
  paragraph: ParagraphText,
  from: number,
  y: number,
  width: number,
  tabDistance: number,
  obstacles: Obstacles,
): Line {
  let height = lookHeights(paragraph.markLook).height;
  for (let top = y; ; ) {
    const line = breakLine(paragraph, from, width, tabDistance, (left, right) =>
      obstacles.freeSpans(top, height, left, right),
    );
    if (line && line.height - line.leading > height + 0.5) {
      // The line is higher than was thought, and may reach down to another picture.
      height = line.height - line.leading;
      continue;
    }
    const next = line ? undefined : obstacles.nextBottom(top, height);
    if (next !== undefined) {
      top = next;
      continue;
    }
    return lower(line ?? breakLine(paragraph, from, width, tabDistance)!, top - y);
  }
}

function lower(line: Line, distance: number): Line {
  return distance ? { ...line, height: line.height + distance, baseline: line.baseline + distance } : line;
}
