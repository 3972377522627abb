import { type Box, parseFontString, textMeasurer } from "@zorvy/graphics";
import {
  CursorDirection,
  type CursorLike,
  type FontString,
  forwardWalker,
  type ModelTreeNode,
  ParagraphIdentity,
  TableCellIdentity,
} from "@zorvy/zizove";
import type { LinePiece, PageLayout } from "../layout/PageLayout.ts";
import { flowBoxToPage } from "./boxes.ts";
import { findCharacter, isTextOfNode } from "./characters.ts";
import { type ElementSurroundings, findPagePositions, getOrAddList, type PlacedLine } from "./findPagePositions.ts";

/** The position of a cursor on its page. */
export interface ProjectedCursor extends ElementSurroundings {
  /** The box of the character, with the height of the line's text; or that of the cell. */
  readonly view: Box;
  /** The edge of `view` that the cursor is at, according to its direction. */
  readonly x: number;
  /** `undefined` for a cell. */
  readonly line: PlacedLine | undefined;
  readonly piece: LinePiece | undefined;
}

/**
 * Returns the position of a cursor on these pages. A node that takes up no space, such as a bookmark or hidden text,
 * has the position of the next displayed node. For a header, pass only the page in question, because it is displayed on
 * several pages. The search starts at the page with the index `near`.
 */
export function projectCursor(pages: readonly PageLayout[], cursor: CursorLike, near = 0): ProjectedCursor | undefined {
  const { node, direction } = cursor;
  if (TableCellIdentity.is(node)) return projectCell(pages, node, near)[0];
  const paragraph = node.effectiveParent;
  if (!ParagraphIdentity.is(paragraph)) {
    // A paragraph or table, or a bookmark between them, has the position of the next text.
    const next = forwardWalker(node, ({ effectiveParent }) => ParagraphIdentity.is(effectiveParent));
    return next && projectCursor(pages, { node: next, index: 0 }, near);
  }
  const lines = findPartsNear(pages, near, (page) => findPagePositions(page).lines.get(paragraph));

  const pieces = new Map<ModelTreeNode | undefined, { piece: LinePiece; line: PlacedLine }[]>();
  for (const line of lines) {
    for (const piece of line.line.pieces) {
      getOrAddList(pieces, piece.node).push({ piece, line });
    }
  }
  let displayed: ModelTreeNode | undefined = node;
  while (displayed && !pieces.has(displayed)) displayed = displayed.effectiveNextSibling;
  if (!displayed) return undefined;
  const index = displayed === node ? cursor.index : 0;
  const isBehind = displayed === node && (direction === CursorDirection.RIGHT || index >= Math.max(1, node.length));

  const all = pieces.get(displayed)!;
  const texts = all.filter(({ piece }) => isTextOfNode(piece));
  const holding = texts.find(({ piece }) => isTextOfNode(piece) && index < piece.start + piece.text.length);
  const { piece, line } = holding ?? texts.at(-1) ?? all.at(isBehind ? -1 : 0)!;
  const { left, right } = findCharacter(piece, index);
  const { baseline, ascent, descent } = line.line;
  const above = piece.kind === "picture" ? piece.height : ascent;
  const view = { x: line.x + left, y: line.y + baseline - above, width: right - left, height: above + descent };
  const { page, column, container } = line;
  return { page, column, container, line, piece, view, x: line.x + (isBehind ? right : left) };
}

/** Returns the parts of a cell, from the first to the last page that displays it. */
export function projectCell(pages: readonly PageLayout[], cell: ModelTreeNode, near = 0): ProjectedCursor[] {
  return findPartsNear(pages, near, (page) => findPagePositions(page).cells.get(cell)).map(
    ({ page, column, container, x, y, width, height }) => {
      return { page, column, container, view: { x, y, width, height }, x, line: undefined, piece: undefined };
    },
  );
}

/**
 * Returns the parts of an element on consecutive pages. Searches from `near` in both directions, until it finds one.
 */
export function findPartsNear<Part>(
  pages: readonly PageLayout[],
  near: number,
  partsOn: (page: PageLayout) => readonly Part[] | undefined,
): Part[] {
  const has = (index: number) => pages[index] !== undefined && partsOn(pages[index]) !== undefined;
  const start = Math.min(near, pages.length - 1);
  for (let distance = 0; distance < pages.length; distance++) {
    let first = [start - distance, start + distance].find(has);
    if (first === undefined) continue;
    let last = first;
    while (has(first - 1)) first--;
    while (has(last + 1)) last++;
    return pages.slice(first, last + 1).flatMap((page) => partsOn(page)!);
  }
  return [];
}

/**
 * Returns the box of the caret. Its width is 0, and its height is that of the adjacent text, with the same vertical
 * position.
 */
export function caretBoxOf({ page, line, piece, view, x }: ProjectedCursor): Box {
  if (!line || !piece) return { ...view, width: 0 };
  const { cell, rotatedCell: turned } = line.flow;
  // Trailing spaces can extend beyond the edge of the column without limit.
  const edge = turned ? Infinity : cell ? cell.x + cell.width : page.width;
  const box = { ...view, x: Math.min(x, edge - 1), width: 0 };
  if (piece.kind === "picture" || piece.kind === "equation") return flowBoxToPage(line.flow, box);
  // Text typed before a paragraph mark has the formatting of the text before it, and not that of the mark.
  const before = piece.kind === "mark" ? line.line.pieces[line.line.pieces.indexOf(piece) - 1] : undefined;
  const adjacent = before && isTextOfNode(before) ? before : piece;
  const { height, anchorBaselineY } = textMeasurer.measure("", adjacent.formatting);
  const share = adjacent.formatting.vertAlign.endsWith("script") ? scriptShare(adjacent.formatting) : 1;
  const baseline = line.y + line.line.baseline - (adjacent.kind === "text" ? adjacent.rise : 0);
  return flowBoxToPage(line.flow, { ...box, y: baseline - anchorBaselineY * share, height: height * share });
}

function scriptShare({ fontString, fontStringWithoutVertAlign }: FontString): number {
  return parseFontString(fontString, true).size / parseFontString(fontStringWithoutVertAlign, true).size;
}
