import { buildLine, type PlacedLabel } from "./buildLine.ts";
import { type FittedText, type FreeSpan, fitLine } from "./fitLine.ts";
import type { Line } from "./Line.ts";
import type { ParagraphText } from "./ParagraphText.ts";
import { findTabTarget } from "./tabStops.ts";

/** Returns the free parts of a line between two positions. Empty if there can't be a line. */
export type FindFreeSpans = (left: number, right: number) => readonly FreeSpan[];

/** Creates the line that starts at a position in the paragraph. If it has several free parts, fills all of them. */
export function breakLine(
  paragraph: ParagraphText,
  from: number,
  width: number,
  findSpans?: FindFreeSpans,
): Line | undefined {
  const { format, text } = paragraph;
  const isFirst = from === 0;
  const left = format.start + (isFirst ? format.firstLine : 0);
  const right = width - format.end;
  const label = isFirst ? placeLabel(paragraph, left, width) : undefined;
  const spans = findSpans?.(left, right) ?? [{ x: left, width: right - left }];

  const parts: FittedText[] = [];
  let at = from;
  for (const span of spans) {
    const isNarrowed = findSpans !== undefined && span.width < right - left;
    const region = label && !parts.length ? positionAfterLabel(span, label.taken) : span;
    const part = fitLine(paragraph, at, region, width, isNarrowed);
    if (part.to === at && at < text.length) continue;
    parts.push(part);
    at = part.to;
    if (at === text.length || part.endedBy) break;
  }
  if (!parts.length) return undefined;
  return buildLine(paragraph, parts, label);
}

function positionAfterLabel({ x, width }: FreeSpan, taken: number): FreeSpan {
  return { x: x + taken, width: width - taken };
}

/** Returns the label, and the width that it takes up in the line. */
function placeLabel(
  { label, format }: ParagraphText,
  left: number,
  columnWidth: number,
): (PlacedLabel & { taken: number }) | undefined {
  if (!label) return undefined;
  const { width, suffix, alignment, spaceWidth } = label;
  const x = left - (alignment === "right" || alignment === "end" ? width : alignment === "center" ? width / 2 : 0);
  const end = x + width;
  const endsAtTab = suffix === "tab" && (label.text || format.firstLine < 0);
  const textX = endsAtTab
    ? findTabTarget(format, end, columnWidth).position
    : end + (suffix === "space" ? spaceWidth : 0);
  return { label, distance: textX - x, taken: textX - left };
}
