import { graphemeAt, graphemesOf, textMeasurer } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { CursorDirection, MapperCursor } from "@zorvy/zizove";
import type { LineLayout, LinePiece, TextPiece } from "../layout/PageLayout.ts";

/** Tolerance for rounding errors, in pixels. */
const TOLERANCE = 0.01;

/** The unit that the caret moves by: a character with its accents, or a whole piece that isn't the text of a node. */
export interface Character {
  /** The range in the node. */
  readonly from: number;
  readonly to: number;
  /** Relative to the `x` of the line. */
  readonly left: number;
  readonly right: number;
}

export function isTextOfNode(piece: LinePiece): piece is TextPiece & { readonly start: number } {
  return piece.kind === "text" && piece.start !== undefined;
}

/** Returns the position after a number of characters of a piece, relative to the `x` of the line. */
function edgeOf({ x, text, formatting, wordSpacing }: TextPiece, length: number): number {
  const passed = text.slice(0, length);
  return x + textMeasurer.widthOf(passed, formatting) + (wordSpacing && wordSpacing * (passed.split(" ").length - 1));
}

/** Returns the character of a piece at an index in its node, or the nearest one. */
export function findCharacter(piece: LinePiece, index: number): Character {
  if (!isTextOfNode(piece)) return { from: 0, to: 1, left: piece.x, right: piece.x + piece.width };
  const { text, start } = piece;
  const [from, to] = graphemeAt(text, clamp(index - start, 0, text.length - 1));
  return { from: start + from, to: start + to, left: edgeOf(piece, from), right: edgeOf(piece, to) };
}

export function* charactersOf(piece: LinePiece): Generator<Character> {
  if (!isTextOfNode(piece)) {
    yield findCharacter(piece, 0);
    return;
  }
  let left = piece.x;
  for (const { index, segment } of graphemesOf(piece.text)) {
    const end = index + segment.length;
    const right = edgeOf(piece, end);
    yield { from: piece.start + index, to: piece.start + end, left, right };
    left = right;
  }
}

/** Returns the piece at a position in a line, or the nearest one. `x` is relative to the `x` of the line. */
export function findPiece({ pieces }: LineLayout, x: number): LinePiece | undefined {
  const own = pieces.filter(({ node }) => node);
  const index = own.findIndex((piece) => x < piece.x + piece.width);
  if (index < 0) {
    // The paragraph mark follows the page break in its line, but clicks there are meant for the break.
    return own.find(({ kind }) => kind === "mark") ?? own.at(-1);
  }
  // The space next to a picture belongs to the nearer text.
  const [before, piece] = [own[index - 1], own[index]!];
  return before && x - (before.x + before.width) < piece.x - x ? before : piece;
}

/** Returns the cursor at a position in a line, or the nearest one. `x` is relative to the `x` of the line. */
export function getCursorByOffset(line: LineLayout, x: number): MapperCursor | undefined {
  const piece = findPiece(line, x);
  if (!piece) return undefined;
  const { from, to, left, right } = findCharacter(piece, isTextOfNode(piece) ? piece.start + unitsBefore(piece, x) : 0);
  // After a break or paragraph mark, the cursor would be in the next line. The same applies to text typed after the
  // space at the end of a line.
  return x > (left + right) / 2 && piece.kind !== "mark" && !isSpaceAtBreak(line, piece, to)
    ? new MapperCursor(piece.node!, to - 1, CursorDirection.RIGHT)
    : new MapperCursor(piece.node!, from, CursorDirection.LEFT);
}

/**
 * Whether a character is the space where the line breaks, or where the text continues on the other side of a picture.
 */
function isSpaceAtBreak({ pieces }: LineLayout, piece: LinePiece, to: number): boolean {
  if (!isTextOfNode(piece) || to < piece.start + piece.text.length || !piece.text.endsWith(" ")) return false;
  const next = pieces[pieces.indexOf(piece) + 1];
  return !next || next.x - piece.x - piece.width > TOLERANCE;
}

function unitsBefore(piece: TextPiece, x: number): number {
  let low = 0;
  for (let high = piece.text.length; low < high; ) {
    const middle = (low + high + 1) >> 1;
    if (edgeOf(piece, middle) <= x) low = middle;
    else high = middle - 1;
  }
  return low;
}
