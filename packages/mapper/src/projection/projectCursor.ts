import {
  CursorDirection,
  type CursorLike,
  forwardWalker,
  type ModelTreeNode,
  ParagraphIdentity,
  TableCellIdentity,
} from "@zorvy/zizove";
import type { Box, LinePiece, PageLayout } from "../layout/PageLayout.ts";
import { charactersOf, isOwnText } from "./characters.ts";
import { listOf, type PlacedLine, placesOn, type Surrounded } from "./placesOn.ts";

/** Where a cursor stands on its page. */
export interface Projection extends Surrounded {
  /** The character, as high as a caret is there; or the cell. */
  readonly view: Box;
  /** The side of `view` that the cursor leans to. */
  readonly x: number;
  /** Nothing for a cell. */
  readonly line: PlacedLine | undefined;
}

/**
 * Finds a cursor on some pages: its page, and with that the number for a reference to it. What takes no room, such as a
 * bookmark or hidden text, stands where the next visible thing begins. A header stands on many pages: ask for one of them.
 */
export function projectCursor(pages: readonly PageLayout[], cursor: CursorLike): Projection | undefined {
  const { node, direction } = cursor;
  if (TableCellIdentity.is(node)) return projectCell(pages, node)[0];
  const paragraph = node.effectiveParent;
  if (!ParagraphIdentity.is(paragraph)) {
    // A paragraph or table, and a bookmark between them, stands where the next text begins.
    const next = forwardWalker(node, ({ effectiveParent }) => ParagraphIdentity.is(effectiveParent));
    return next && projectCursor(pages, { node: next, index: 0 });
  }
  const lines = pages.flatMap((page) => placesOn(page).lines.get(paragraph) ?? []);

  const pieces = new Map<ModelTreeNode | undefined, { piece: LinePiece; line: PlacedLine }[]>();
  for (const line of lines) {
    for (const piece of line.line.pieces) {
      listOf(pieces, piece.node).push({ piece, line });
    }
  }
  let shown: ModelTreeNode | undefined = node;
  while (shown && !pieces.has(shown)) shown = shown.effectiveNextSibling;
  if (!shown) return undefined;
  const index = shown === node ? cursor.index : 0;
  const isBehind = shown === node && (direction === CursorDirection.RIGHT || index >= Math.max(1, node.length));

  const all = pieces.get(shown)!;
  const texts = all.filter(({ piece }) => isOwnText(piece));
  const holding = texts.find(({ piece }) => isOwnText(piece) && index < piece.start + piece.text.length);
  const { piece, line } = holding ?? texts.at(-1) ?? all.at(isBehind ? -1 : 0)!;
  const characters = [...charactersOf(piece)];
  const { left, right } = characters.find(({ to }) => index < to) ?? characters.at(-1)!;
  const { baseline, ascent, descent } = line.line;
  const above = piece.kind === "picture" ? piece.height : ascent;
  const view = { x: line.x + left, y: line.y + baseline - above, width: right - left, height: above + descent };
  const { page, column, container } = line;
  return { page, column, container, line, view, x: line.x + (isBehind ? right : left) };
}

/** The parts of a cell, from the page where it begins to that where it ends. */
export function projectCell(pages: readonly PageLayout[], cell: ModelTreeNode): Projection[] {
  return pages
    .flatMap((page) => placesOn(page).cells.get(cell) ?? [])
    .map(({ page, column, container, ...view }) => ({ page, column, container, view, x: view.x, line: undefined }));
}
