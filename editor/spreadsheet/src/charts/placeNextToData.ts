import { sidebarStore } from "@zorvy/editor-shared";
import type { Box, Point, Size } from "@zorvy/graphics";
import { boundingBoxOf, boxesOverlap, getRangeRect, moveToSinglePage } from "@zorvy/grid";
import { intersectRanges, type Range } from "@zorvy/ranges";
import { type DrawingRect, growToData } from "@zorvy/sheet-operations";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { drawingRectOf } from "../drawings/placeInVisibleArea.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { printParametersOf, toPageSetup } from "../printing/printParameters.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

const GAP = 16;
/** In pixels: the width that the settings of a new chart take from the grid. */
const SIDEBAR_WIDTH = 320;

/**
 * Returns a position near `data` where a drawing covers no cells with values and no other drawing, and isn't split by a
 * page break. It may be partly scrolled away. Returns `undefined` if there is no free space nearby.
 */
export function placeNextToData(size: Size, data: Range): DrawingRect | undefined {
  const { worksheet } = sheetsStore;
  const { geometry } = gridDataStore;
  const used = worksheet?.sheetData.usedArea;
  const filled = used && intersectRanges(data, used);
  if (!filled) return undefined;
  const seen = seenBesideSettings();
  // If the space next to the data is occupied, there may be free space next to the object that occupies it.
  const boxes = [
    ...[filled, growToData(worksheet, filled), used].map((range) => getRangeRect(range, geometry)),
    ...drawingsStore.drawings.map(({ position }) => boundingBoxOf(position)),
  ];
  const corners = boxes.flatMap(({ x, y, width, height }): Point[] => [
    { x: x + width + GAP, y: Math.max(y, seen.y) },
    { x: Math.max(x, seen.x), y: y + height + GAP },
  ]);
  const setup = toPageSetup(printParametersOf(worksheet), worksheet);
  const places = corners
    .map((corner) => {
      const next = moveToSinglePage({ ...size, ...corner }, setup, geometry);
      const [x, width] = placeBefore(next.x, corner.x, size.width);
      const [y, height] = placeBefore(next.y, corner.y, size.height);
      const isBeside = x === corner.x && y === corner.y;
      return { x, y, width, height, isBeside, isWhole: isBeside && width === size.width && height === size.height };
    })
    .filter((box) => boxesOverlap({ ...box, width: 1, height: 1 }, seen) && isFree(box));
  const place = places.find(({ isWhole }) => isWhole) ?? places.find(({ isBeside }) => isBeside) ?? places[0];
  return place && drawingRectOf(place);
}

/** A drawing that would cross a page break is made smaller, or starts on the next page if less than half of it fits. */
function placeBefore(nextPage: number, start: number, length: number): [start: number, length: number] {
  if (nextPage === start) return [start, length];
  return nextPage - start < length / 2 ? [nextPage, length] : [start, nextPage - start];
}

/** Scrolls as little as needed to make the end of a new drawing visible. */
export function scrollToEndOf({ x, y, width, height }: Box): void {
  const [seen, { zoom }] = [seenBesideSettings(), scrollStore];
  const behind = (start: number, length: number, seenStart: number, seenLength: number) =>
    Math.max(Math.min(start + length + GAP - seenStart - seenLength, start - seenStart), 0) * zoom;
  scrollStore.scrollBy({ x: behind(x, width, seen.x, seen.width), y: behind(y, height, seen.y, seen.height) });
}

/** The part of the sheet that is visible when the settings are open. */
function seenBesideSettings(): Box {
  const { origin, width, height } = panesStore.panes.at(-1)!;
  const { zoom } = scrollStore;
  return { ...origin, width: (width - (sidebarStore.sidebarData ? 0 : SIDEBAR_WIDTH)) / zoom, height: height / zoom };
}

function isFree(box: Box): boolean {
  const { cs, rs } = gridDataStore;
  const { x, y, width, height } = box;
  const covered: Range = [rs.indexAt(y), cs.indexAt(x), rs.indexAt(y + height), cs.indexAt(x + width)];
  const cells = sheetsStore.worksheet!.sheetData;
  let isFree = drawingsStore.drawings.every(({ position }) => !boxesOverlap(boundingBoxOf(position), box));
  cells.walk(covered, (row, column) => {
    isFree &&= cells.isFormatOnlyAt(row, column);
    // Returning true ends the walk.
    return !isFree;
  });
  return isFree;
}
