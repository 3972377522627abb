import { graphemeAt, graphemesOf, textMeasurer } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { CursorDirection, MapperCursor } from "@zorvy/zizove";
import type { LineLayout, LinePiece, TextPiece } from "../layout/PageLayout.ts";

/** Less than this is a matter of rounding, in pixels. */
const TOLERANCE = 0.01;

/** What the caret goes over in one step: a character with its accents, or all of a piece that is no text of a node. */
export interface Character {
  /** Its place in the node. */
  readonly from: number;
  readonly to: number;
  /** From the line's `x`. */
  readonly left: number;
  readonly right: number;
}

export function isOwnText(piece: LinePiece): piece is TextPiece & { readonly start: number } {
  return piece.kind === "text" && piece.start !== undefined;
}

/** Where a text has come to behind so many of its code units, from the line's `x`. */
function edgeOf({ x, text, look, wordSpacing }: TextPiece, length: number): number {
  const passed = text.slice(0, length);
  return x + textMeasurer.widthOf(passed, look) + (wordSpacing && wordSpacing * (passed.split(" ").length - 1));
}

/** The character of a piece that has an index of its node, or else the nearest one. */
export function characterOf(piece: LinePiece, index: number): Character {
  if (!isOwnText(piece)) return { from: 0, to: 1, left: piece.x, right: piece.x + piece.width };
  const { text, start } = piece;
  const [from, to] = graphemeAt(text, clamp(index - start, 0, text.length - 1));
  return { from: start + from, to: start + to, left: edgeOf(piece, from), right: edgeOf(piece, to) };
}

export function* charactersOf(piece: LinePiece): Generator<Character> {
  if (!isOwnText(piece)) {
    yield characterOf(piece, 0);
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

/** The piece of a node under a place in a line, or the nearest one. `x` counts from the line's `x`. */
export function pieceAt({ pieces }: LineLayout, x: number): LinePiece | undefined {
  const own = pieces.filter(({ node }) => node);
  const index = own.findIndex((piece) => x < piece.x + piece.width);
  if (index < 0) {
    // The mark of a paragraph stays behind its page break, where nobody aims.
    return own.find(({ kind }) => kind === "mark") ?? own.at(-1);
  }
  // The gap beside a picture belongs to the nearer text.
  const [before, piece] = [own[index - 1], own[index]!];
  return before && x - (before.x + before.width) < piece.x - x ? before : piece;
}

/** The cursor at the character under a place in a line, or the nearest one. `x` counts from the line's `x`. */
export function getCursorByOffset(line: LineLayout, x: number): MapperCursor | undefined {
  const piece = pieceAt(line, x);
  if (!piece) return undefined;
  const { from, to, left, right } = characterOf(piece, isOwnText(piece) ? piece.start + unitsBefore(piece, x) : 0);
  // Behind a break or the paragraph's mark is another line, and what is typed behind a space that ends one would join
  // it.
  return x > (left + right) / 2 && piece.kind !== "mark" && !isSpaceAtBreak(line, piece, to)
    ? new MapperCursor(piece.node!, to - 1, CursorDirection.RIGHT)
    : new MapperCursor(piece.node!, from, CursorDirection.LEFT);
}

/** Whether a character is the space at which the text breaks, to go on in the next line or beyond a picture. */
function isSpaceAtBreak({ pieces }: LineLayout, piece: LinePiece, to: number): boolean {
  if (!isOwnText(piece) || to < piece.start + piece.text.length || !piece.text.endsWith(" ")) return false;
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
