import { CursorDirection, MapperCursor } from "@zorvy/zizove";
import type { LineLayout, LinePiece, TextPiece } from "../layout/PageLayout.ts";
import { graphemes } from "../text/graphemes.ts";
import { textMeasurer } from "../text/LayoutTextMeasurer.ts";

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

export function* charactersOf(piece: LinePiece): Generator<Character> {
  if (!isOwnText(piece)) {
    yield { from: 0, to: 1, left: piece.x, right: piece.x + piece.width };
    return;
  }
  const { text, start, look, wordSpacing } = piece;
  let left = piece.x;
  let added = 0;
  for (const { index, segment } of graphemes.segment(text)) {
    const end = index + segment.length;
    if (segment.startsWith(" ")) added += wordSpacing;
    const right = piece.x + textMeasurer.widthOf(text.slice(0, end), look) + added;
    yield { from: start + index, to: start + end, left, right };
    left = right;
  }
}

/** The cursor at the character under a place in a line, or the nearest one. `x` counts from the line's `x`. */
export function getCursorByOffset({ pieces }: LineLayout, x: number): MapperCursor | undefined {
  const own = pieces.filter(({ node }) => node);
  const piece = own.find((piece) => x < piece.x + piece.width) ?? own.at(-1);
  if (!piece) return undefined;
  const characters = [...charactersOf(piece)];
  const { from, to, left, right } = characters.find(({ right }) => x < right) ?? characters.at(-1)!;
  // Behind a break or the paragraph's mark is another line.
  return x > (left + right) / 2 && piece.kind !== "mark"
    ? new MapperCursor(piece.node!, to - 1, CursorDirection.RIGHT)
    : new MapperCursor(piece.node!, from, CursorDirection.LEFT);
}
