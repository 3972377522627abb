import type { Box, Point, Size } from "@zorvy/graphics";
import { MAX_COLUMNS, MAX_ROWS, type Range, type Span } from "@zorvy/ranges";
import type { LineOffsets } from "./LineOffsets.ts";
import type { SheetGeometry } from "./SheetGeometry.ts";

/** As files name the parts of a window with frozen panes. */
export type PaneKey = "topLeft" | "topRight" | "bottomLeft" | "bottomRight";

/** A part of the window that scrolls by itself. Its box lies in the grid's element, on whole pixels of the screen. */
export interface Pane extends Box {
  readonly key: PaneKey;
  /** The point of the sheet in its top left corner. */
  readonly origin: Point;
  /** The cells that are seen, at least in part. */
  readonly range: Range;
  readonly scrollsX: boolean;
  readonly scrollsY: boolean;
}

/** What the panes of a window depend on. */
export interface PaneSettings {
  readonly geometry: SheetGeometry;
  /** The frozen rows and columns; an end before the start where there are none. */
  readonly frozenRows: Span;
  readonly frozenColumns: Span;
  /** How far the rest is scrolled, in pixels at zoom 1. */
  readonly scroll: Point;
  /** Of the whole window, headers included, on the screen. */
  readonly size: Size;
  readonly zoom: number;
  readonly pixelRatio: number;
}

/** A pane in one direction: where it lies on the screen, and what of the sheet is in it. */
interface Band {
  readonly at: number;
  readonly length: number;
  readonly origin: number;
  readonly first: number;
  readonly last: number;
}

/** One pane; two with frozen rows or columns, and four with both. The one that scrolls both ways comes last. */
export function layOutPanes(settings: PaneSettings): Pane[] {
  const { geometry, frozenRows, frozenColumns, scroll, size } = settings;
  const rows = layOutBands(settings, geometry.rs, MAX_ROWS, frozenRows, scroll.y, size.height);
  const columns = layOutBands(settings, geometry.cs, MAX_COLUMNS, frozenColumns, scroll.x, size.width);
  return rows.flatMap((row, rowIndex) =>
    columns.map((column, columnIndex): Pane => {
      const [scrollsX, scrollsY] = [columnIndex === columns.length - 1, rowIndex === rows.length - 1];
      return {
        key: `${rowIndex ? "bottom" : "top"}${columnIndex ? "Right" : "Left"}`,
        x: column.at,
        y: row.at,
        width: column.length,
        height: row.length,
        origin: { x: column.origin, y: row.origin },
        range: [row.first, column.first, row.last, column.last],
        scrollsX,
        scrollsY,
      };
    }),
  );
}

function layOutBands(
  { zoom, pixelRatio }: PaneSettings,
  offsets: LineOffsets,
  count: number,
  [firstFrozen, lastFrozen]: Span,
  scroll: number,
  size: number,
): Band[] {
  const scale = zoom * pixelRatio;
  /** Panes begin between two pixels of the screen, and so does what they show: then all lines in them are sharp. */
  const toScreen = (length: number) => Math.round(length * scale) / pixelRatio;
  const bandOf = (at: number, length: number, place: number): Band => {
    const origin = Math.round(place * scale) / scale;
    const first = Math.max(offsets.indexAt(origin), 0);
    // A pixel that is seen only in part shows its line too.
    const last = Math.min(offsets.indexAt(origin + Math.max(length, 0) / zoom), count - 1);
    return { at, length: Math.max(length, 0), origin, first, last: Math.max(first, last) };
  };
  const start = toScreen(offsets.at(0));
  if (lastFrozen < firstFrozen) return [bandOf(start, size - start, offsets.at(0) + scroll)];
  const frozen = toScreen(offsets.at(lastFrozen + 1)) - toScreen(offsets.at(firstFrozen));
  const band = bandOf(start, Math.min(frozen, size - start), offsets.at(firstFrozen));
  return [
    { ...band, last: Math.min(band.last, lastFrozen) },
    bandOf(start + frozen, size - start - frozen, offsets.at(lastFrozen + 1) + scroll),
  ];
}
