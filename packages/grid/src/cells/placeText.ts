import type { Box } from "@zorvy/graphics";
import { type CellText, fitNumberLine, wrapCellText } from "../formats/CellText.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { breakCellTextIntoLines, type TextLine, type TextPiece } from "../text/breakCellTextIntoLines.ts";
import { widthInCellFont } from "../text/CellFont.ts";

export interface PlacedLine {
  readonly line: TextLine;
  readonly x: number;
  readonly baseline: number;
}

/** The text of a cell with its position and the parts around it. */
export interface PlacedText {
  readonly lines: readonly PlacedLine[];
  /** The visible part, if the text extends beyond it. */
  clip: Box | undefined;
  /** If set, `lines` are relative to this point, rotated counterclockwise and scaled. */
  readonly turn: Turn | undefined;
  /** Pixels by which the text extends beyond its cell, if it may cover the next cells. */
  readonly overflow: readonly [left: number, right: number] | undefined;
  /** The rounded background of a value from a drop-down list. */
  readonly chip?: Box & { readonly color: string };
  /** The button that opens the drop-down list. */
  readonly listButton?: Box;
}

interface Turn {
  readonly x: number;
  readonly y: number;
  readonly degrees: number;
  readonly scale: number;
}

/** Distance between text and the edges of its cell. */
export const TEXT_PADDING = 2;
/** Share of the free height that is above the text, by its vertical alignment. */
export const VERTICAL_SHARES = { top: 0, justify: 0, center: 0.5, distributed: 0.5, bottom: 1 } as const;
/**
 * Pixels by which a line may be too high without being clipped, because characters rarely fill the height of their
 * font.
 */
const SLACK = 2;
const MAX_REPEATS = 1000;

/** Distance between a chip and the edges of its cell, and between a chip and its text. */
export const [CHIP_GAP, CHIP_PADDING] = [2, 5];
/** Width that a chip takes from its cell. */
export const CHIP_MARGINS = 2 * (CHIP_GAP + CHIP_PADDING);

/**
 * Lays out the text of a cell on a chip, which is as wide as the cell and as high as the text. `roomBehind` pixels
 * after the text stay free.
 */
export function placeChipText(
  format: ResolvedCellFormat,
  text: CellText,
  box: Box,
  color: string,
  roomBehind = 0,
): PlacedText {
  const [x, width] = [box.x + CHIP_GAP, Math.max(box.width - 1 - 2 * CHIP_GAP, 0)];
  const placed = placeText(format, text, {
    ...box,
    x: x + CHIP_PADDING,
    width: width + 1 - 2 * CHIP_PADDING - roomBehind,
  });
  const [first, last] = [placed.lines[0]!, placed.lines.at(-1)!];
  const isTurned = placed.turn !== undefined;
  const top = Math.max(box.y + 1, isTurned ? 0 : first.baseline + first.line.descent - first.line.height);
  const bottom = Math.min(box.y + box.height - 2, isTurned ? Infinity : last.baseline + last.line.descent);
  const chip = { x, y: top, width, height: bottom - top, color };
  return { ...placed, overflow: undefined, clip: placed.overflow ? chip : placed.clip, chip };
}

/**
 * Lays out the text of a cell in its box, whose last pixels on the right and at the bottom belong to the grid lines.
 */
export function placeText(format: ResolvedCellFormat, text: CellText, box: Box): PlacedText {
  const inner = { x: box.x, y: box.y, width: box.width - 1, height: box.height - 1 };
  if (format.rotation || format.isStacked) return placeRotated(format, text, inner);
  const side = format.horizontal ?? text.side;
  const indented = side === "center" || side === "fill" || side === "centerContinuous" ? 0 : format.indent;
  const space = Math.max(inner.width - 2 * TEXT_PADDING - indented, 1);
  const left = inner.x + TEXT_PADDING + (side === "right" ? 0 : indented);
  if (text.number && !format.shrinks) return placeNumber(fitNumberLine(text, space), format, side, left, space, inner);
  if (!format.wraps || text.number) {
    const line = side === "fill" ? repeatText(text, space) : text.line;
    return placeLine(line, text.staysInside ? { ...format, clips: true } : format, side, left, space, inner);
  }
  const lines = wrapCellText(text, space);
  const isCut = heightOf(lines) > inner.height + SLACK || lines.some(({ width }) => width > space);
  const placed = stackLines(lines, format, inner);
  for (const entry of placed) {
    entry.line = justifyLine(entry.line, side, space);
    entry.x = left + spaceShareBefore(side) * (space - entry.line.width);
  }
  return { lines: placed, clip: isCut ? inner : undefined, turn: undefined, overflow: undefined };
}

function placeLine(
  line: TextLine,
  format: ResolvedCellFormat,
  side: string,
  left: number,
  space: number,
  inner: Box,
): PlacedText {
  const lines = stackLines([line], format, inner);
  const over = line.width - space;
  if (over > 0 && format.shrinks) return shrinkLine(line, left, lines[0]!.baseline, space);
  const x = left + spaceShareBefore(side) * -over;
  lines[0]!.x = x;
  const staysInside = over <= 0 || side === "fill" || format.clips;
  const isCut = line.height > inner.height + SLACK || (over > 0 && staysInside);
  return {
    lines,
    clip: isCut ? inner : undefined,
    turn: undefined,
    overflow: staysInside ? undefined : [inner.x - x, x + line.width - inner.x - inner.width],
  };
}

/**
 * A number that is slightly too wide covers the padding, because its digits can be wider than column widths assume.
 * Beyond that it is scaled down.
 */
function placeNumber(
  line: TextLine,
  format: ResolvedCellFormat,
  side: string,
  left: number,
  space: number,
  inner: Box,
): PlacedText {
  const lines = stackLines([line], format, inner);
  const over = line.width - space;
  if (over > 2 * TEXT_PADDING) {
    return shrinkLine(line, left - TEXT_PADDING, lines[0]!.baseline, space + 2 * TEXT_PADDING);
  }
  lines[0]!.x = left + (over > 0 ? 0.5 : spaceShareBefore(side)) * -over;
  const isCut = line.height > inner.height + SLACK;
  return { lines, clip: isCut ? inner : undefined, turn: undefined, overflow: undefined };
}

function shrinkLine(line: TextLine, x: number, y: number, space: number): PlacedText {
  const turn = { x, y, degrees: 0, scale: space / line.width };
  return { lines: [{ line, x: 0, baseline: 0 }], clip: undefined, turn, overflow: undefined };
}

/** Share of the free width that is before a line. */
function spaceShareBefore(side: string): number {
  return side === "right" ? 1 : side === "center" || side === "centerContinuous" ? 0.5 : 0;
}

function heightOf(lines: readonly TextLine[]): number {
  let height = 0;
  for (const line of lines) height += line.height;
  return height;
}

/**
 * Stacks lines by the vertical alignment. If they don't fit, they begin at the top, so that the start of the text is
 * visible.
 */
function stackLines(lines: readonly TextLine[], { vertical }: ResolvedCellFormat, { y, height }: Box) {
  const free = height - heightOf(lines);
  const isSpread = (vertical === "justify" || vertical === "distributed") && lines.length > 1 && free > 0;
  const gap = isSpread ? free / (lines.length - 1) : 0;
  const before = vertical === "bottom" ? free : vertical === "center" || vertical === "distributed" ? free / 2 : 0;
  let top = y + (isSpread || (lines.length > 1 && free < 0) ? 0 : before);
  const placed: { line: TextLine; x: number; baseline: number }[] = [];
  for (const line of lines) {
    placed.push({ line, x: 0, baseline: top + line.height - line.descent });
    top += line.height + gap;
  }
  return placed;
}

/** Distributes the words of a line over the width if the alignment requires it. */
function justifyLine(line: TextLine, side: string, space: number): TextLine {
  if (side !== "distributed" && (side !== "justify" || line.endsParagraph)) return line;
  const words = line.pieces.flatMap(({ text, font, x }): TextPiece[] =>
    Array.from(text.matchAll(/\S+/g), ({ 0: word, index }) => ({
      text: word,
      font,
      x: x + widthInCellFont(text.slice(0, index), font),
      width: widthInCellFont(word, font),
    })),
  );
  const free = space - line.width;
  if (words.length < 2 || free <= 0) return line;
  const gap = free / (words.length - 1);
  return { ...line, width: space, pieces: words.map((word, index) => ({ ...word, x: word.x + index * gap })) };
}

function repeatText({ line, runs }: CellText, space: number): TextLine {
  const count = Math.min(Math.floor(space / (line.width || space)), MAX_REPEATS);
  return count < 2 ? line : breakCellTextIntoLines(Array.from({ length: count }, () => runs).flat())[0]!;
}

/** Lays out rotated or stacked text horizontally, and aligns its rotated bounding box in the cell. */
function placeRotated(format: ResolvedCellFormat, text: CellText, inner: Box): PlacedText {
  const { rotation, isStacked, wraps } = format;
  const angle = (rotation * Math.PI) / 180;
  const [cosine, sine] = [Math.cos(angle), Math.abs(Math.sin(angle))];
  const isUpright = Math.abs(rotation) === 90;
  const length = isUpright ? inner.height - 2 * TEXT_PADDING : Number.POSITIVE_INFINITY;
  const lines = isStacked
    ? text.runs.flatMap(({ text, font }) =>
        [...text].map((letter) => breakCellTextIntoLines([{ text: letter, font }])[0]!),
      )
    : wraps && isUpright
      ? breakCellTextIntoLines(text.runs, length)
      : [text.line];
  const width = Math.max(...lines.map((line) => line.width), 0);
  const height = heightOf(lines);
  const [boxWidth, boxHeight] = [width * cosine + height * sine, width * sine + height * cosine];
  // Vertical text is aligned so that its baseline is next to the edge of the cell.
  const natural = isStacked ? "center" : isUpright ? (rotation > 0 ? "right" : "left") : text.side;
  const side = format.horizontal ?? natural;
  const free = inner.width - 2 * TEXT_PADDING - boxWidth;
  const x =
    inner.x + TEXT_PADDING + spaceShareBefore(side) * free + (side === "left" ? format.indent : 0) + boxWidth / 2;
  const above = VERTICAL_SHARES[format.vertical];
  const y = inner.y + above * (inner.height - boxHeight) + boxHeight / 2;
  let top = -height / 2;
  const placed = lines.map((line): PlacedLine => {
    top += line.height;
    return { line, x: isStacked ? -line.width / 2 : -width / 2, baseline: top - line.descent };
  });
  const isInside = boxWidth <= inner.width + SLACK && boxHeight <= inner.height + SLACK;
  // Slanted text may cover the neighbouring columns, but no other rows.
  const aside = isUpright || isStacked ? 0 : boxWidth;
  const clip = { ...inner, x: inner.x - aside, width: inner.width + 2 * aside };
  const turn = { x, y, degrees: rotation, scale: 1 };
  return { lines: placed, clip: isInside ? undefined : clip, turn, overflow: undefined };
}
