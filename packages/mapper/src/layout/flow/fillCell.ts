import { ParagraphIdentity, TableIdentity } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { moveFloatsDown, type PageSurroundings, type PlacedFloat } from "../floats/Float.ts";
import type { BlockLayout, CellLayout } from "../PageLayout.ts";
import type { CellFrame } from "../table/cellFrame.ts";
import { findCellWidthRange } from "../table/findCellWidthRange.ts";
import { type FlowPosition, startOfBlock } from "./FlowPosition.ts";
import type { FlowTools } from "./FlowTools.ts";

/** The position of a cell's text, relative to the top of the flow with the table. */
export interface CellRegion {
  /** The number of nested cells around the text. */
  readonly depth: number;
  readonly mustBegin: boolean;
  /** The top of the cell, the top of its text, and the distance between the text and the bottom of the cell. */
  readonly top: number;
  readonly textTop: number;
  readonly below: number;
  /** The bottom of the region. */
  readonly limit: number;
  /** The surroundings relative to the left edge of the table and the top of the flow. */
  readonly surroundings: PageSurroundings;
}

/** A cell with its text, before its height is known. */
export interface FilledCell {
  readonly frame: CellFrame;
  readonly region: CellRegion;
  readonly from: FlowPosition | undefined;
  readonly blocks: readonly BlockLayout[];
  readonly floats: readonly PlacedFloat[];
  /** The minimum bottom of the cell. It is below the region if not even the first line fits. */
  readonly bottom: number;
  readonly rest: FlowPosition | undefined;
}

export function startOfCell({ node }: CellFrame): FlowPosition | undefined {
  const first = firstBlock(node);
  return first && startOfBlock(first);
}

/** Fills a cell with the text from a position on, as far as it fits. */
export function fillCell(
  tools: FlowTools,
  frame: CellFrame,
  from: FlowPosition | undefined,
  position: CellRegion,
): FilledCell {
  const { textTop, below, limit, surroundings, depth, mustBegin } = position;
  const { node, x, width, margins, direction } = frame;
  if (!from || direction) {
    // The length of rotated lines is the height of the cell, which must at least fit the longest word.
    const height = from && !node.tableRow?.height ? findCellWidthRange(node, tools.paragraphs).min : 0;
    const bottom = Math.min(textTop + height + below, Math.max(limit, textTop));
    return { frame, region: position, from, blocks: [], floats: [], bottom, rest: undefined };
  }
  const top = surroundings.y + textTop;
  const { blocks, floats, rest, ...text } = tools.fill(from, {
    width: Math.max(1, width - margins.start - margins.end),
    height: limit - textTop - below,
    cellDepth: depth,
    mayStayEmpty: !mustBegin,
    surroundings: { ...surroundings, x: surroundings.x + x + margins.start, y: top },
  });
  if (rest && !blocks.length) return { frame, region: position, from, blocks, floats, bottom: limit + 1, rest };
  let height = (rest ? undefined : heightWithoutMark(tools, frame, blocks)) ?? text.height;
  // Space after the last paragraph must not move a cell with several lines to the next page.
  if (!rest && (mustBegin || hasSeveralLines(blocks))) {
    const last = blocks.at(-1);
    height = Math.min(height, Math.max(limit - textTop - below, last ? last.y + last.height : 0));
  }
  for (const { obstacle, followsText } of floats) {
    if (obstacle && followsText) height = Math.max(height, obstacle.bottom - top);
  }
  return { frame, region: position, from, blocks, floats, bottom: textTop + height + below, rest };
}

function hasSeveralLines([first, second]: readonly BlockLayout[]): boolean {
  return second !== undefined || (first?.kind === "paragraph" && first.lines.length > 1);
}

/**
 * Returns the height of the text without the last paragraph, which every cell must have. If it is empty, it takes up no
 * space after a table, or if the cell hides its paragraph mark. Returns `undefined` in all other cases.
 */
function heightWithoutMark(tools: FlowTools, { node }: CellFrame, blocks: readonly BlockLayout[]): number | undefined {
  const last = blocks.at(-1);
  if (!last || !ParagraphIdentity.is(last.node) || tools.paragraphs.read(last.node).text) return undefined;
  const before = blocks.at(-2);
  if (before ? !TableIdentity.is(before.node) : !node.styles.getTableCellStyle("hideMark")) return undefined;
  return before ? before.y + before.height : 0;
}

/**
 * Sets the height of a cell, and aligns its text vertically. `rowTop` and `bottom` are relative to the same origin as
 * the position of the cell.
 */
export function finishCell(
  tools: FlowTools,
  cell: FilledCell,
  rowTop: number,
  bottom: number,
): { layout: CellLayout; floats: readonly PlacedFloat[] } {
  const { node, x, width, borders, margins, direction, fill, shareAbove } = cell.frame;
  const { top, textTop, below, depth } = cell.region;
  const height = bottom - top;
  const box = { node, x, y: top - rowTop, width, height, fill, borders, direction };
  const across = width - margins.start - margins.end;
  if (direction) {
    const length = Math.max(1, bottom - below - textTop);
    const region = { width: length, height: Number.POSITIVE_INFINITY, cellDepth: depth };
    const text = tools.fill(cell.from, region);
    const isUp = direction === "up";
    const y = (isUp ? margins.start : margins.end) + Math.max(0, across - text.height) * shareAbove;
    const content = { x: isUp ? below : textTop - top, y, width: length, height: text.height, blocks: text.blocks };
    return { layout: { ...box, content }, floats: [] };
  }
  const shift = cell.rest ? 0 : Math.max(0, bottom - cell.bottom) * shareAbove;
  const content = {
    x: margins.start,
    y: textTop - top + shift,
    width: across,
    height: cell.bottom - below - textTop,
    blocks: cell.blocks,
  };
  return { layout: { ...box, content }, floats: moveFloatsDown(cell.floats, shift) };
}
