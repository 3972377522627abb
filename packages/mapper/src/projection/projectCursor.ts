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
import { turnBox } from "./boxes.ts";
import { characterOf, isOwnText } from "./characters.ts";
import { listOf, type PlacedLine, placesOn, type Surrounded } from "./placesOn.ts";

/** Where a cursor stands on its page. */
export interface Projection extends Surrounded {
  /** The character, as high as a caret is there; or the cell. */
  readonly view: Box;
  /** The side of `view` that the cursor leans to. */
  readonly x: number;
  /** Nothing for a cell. */
  readonly line: PlacedLine | undefined;
  readonly piece: LinePiece | undefined;
}

/**
 * Finds a cursor on some pages: its page, and with that the number for a reference to it. What takes no room, such as a
 * bookmark or hidden text, stands where the next visible thing begins. A header stands on many pages: ask for one of
 * them. The search begins at the page with the index `near`.
 */
export function projectCursor(pages: readonly PageLayout[], cursor: CursorLike, near = 0): Projection | undefined {
  const { node, direction } = cursor;
  if (TableCellIdentity.is(node)) return projectCell(pages, node, near)[0];
  const paragraph = node.effectiveParent;
  if (!ParagraphIdentity.is(paragraph)) {
    // A paragraph or table, and a bookmark between them, stands where the next text begins.
    const next = forwardWalker(node, ({ effectiveParent }) => ParagraphIdentity.is(effectiveParent));
    return next && projectCursor(pages, { node: next, index: 0 }, near);
  }
  const lines = findParts(pages, near, (page) => placesOn(page).lines.get(paragraph));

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
  const { left, right } = characterOf(piece, index);
  const { baseline, ascent, descent } = line.line;
  const above = piece.kind === "picture" ? piece.height : ascent;
  const view = { x: line.x + left, y: line.y + baseline - above, width: right - left, height: above + descent };
  const { page, column, container } = line;
  return { page, column, container, line, piece, view, x: line.x + (isBehind ? right : left) };
}

/** The parts of a cell, from the page where it begins to that where it ends. */
export function projectCell(pages: readonly PageLayout[], cell: ModelTreeNode, near = 0): Projection[] {
  return findParts(pages, near, (page) => placesOn(page).cells.get(cell)).map(
    ({ page, column, container, x, y, width, height }) => {
      return { page, column, container, view: { x, y, width, height }, x, line: undefined, piece: undefined };
    },
  );
}

/** The parts of something that stands on pages which follow each other. No page further from `near` is looked at. */
export function findParts<Part>(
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
 * Where the caret stands on the page: no wider than a line, and as tall as the text beside it, raised or lowered with
 * it.
 */
export function caretBoxOf({ page, line, piece, view, x }: Projection): Box {
  if (!line || !piece) return { ...view, width: 0 };
  const { cell, turned } = line.flow;
  // Spaces at the end of a line hang over its edge, however many they are.
  const edge = turned ? Infinity : cell ? cell.x + cell.width : page.width;
  const box = { ...view, x: Math.min(x, edge - 1), width: 0 };
  if (piece.kind === "picture" || piece.kind === "equation") return turnBox(line.flow, box);
  // What is typed before a paragraph's mark goes on as the text before it, whatever the mark's own font.
  const before = piece.kind === "mark" ? line.line.pieces[line.line.pieces.indexOf(piece) - 1] : undefined;
  const beside = before && isOwnText(before) ? before : piece;
  const { height, anchorBaselineY } = textMeasurer.measure("", beside.look);
  const share = beside.look.vertAlign.endsWith("script") ? scriptShare(beside.look) : 1;
  const baseline = line.y + line.line.baseline - (beside.kind === "text" ? beside.rise : 0);
  return turnBox(line.flow, { ...box, y: baseline - anchorBaselineY * share, height: height * share });
}

function scriptShare({ fontString, fontStringWithoutVertAlign }: FontString): number {
  return parseFontString(fontString, true).size / parseFontString(fontStringWithoutVertAlign, true).size;
}
