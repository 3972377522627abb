import type { Box, Point, Size } from "@zorvy/graphics";
import { MAX_COLUMNS, MAX_ROWS, type Range, type Span } from "@zorvy/ranges";
import type { LineOffsets } from "./LineOffsets.ts";
import type { SheetGeometry } from "./SheetGeometry.ts";

/** The names of the panes in files. */
export type PaneKey = "topLeft" | "topRight" | "bottomLeft" | "bottomRight";

/**
 * A part of the window that scrolls separately. Its box is relative to the grid's element, in whole pixels of the
 * screen.
 */
export interface Pane extends Box {
  readonly key: PaneKey;
  /** The point of the sheet at the top left corner. */
  readonly origin: Point;
  /** The cells that are at least partly visible. */
  readonly range: Range;
  readonly scrollsX: boolean;
  readonly scrollsY: boolean;
}

/** The settings that determine the panes of a window. */
export interface PaneSettings {
  readonly geometry: SheetGeometry;
  /** An end before the start means that no rows or columns are frozen. */
  readonly frozenRows: Span;
  readonly frozenColumns: Span;
  /** The scroll position, in pixels at zoom 1. */
  readonly scroll: Point;
  /** The size of the whole window on the screen, including headers. */
  readonly size: Size;
  readonly zoom: number;
  readonly pixelRatio: number;
}

/** One dimension of a pane: its position on the screen, and the part of the sheet in it. */
interface Band {
  readonly at: number;
  readonly length: number;
  readonly origin: number;
  readonly first: number;
  readonly last: number;
}

/** Returns one pane, two with frozen rows or columns, or four with both. The last one scrolls in both directions. */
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
  /** Aligns panes and their contents to pixels of the screen, so that all lines are sharp. */
  const toScreen = (length: number) => Math.round(length * scale) / pixelRatio;
  const bandOf = (at: number, length: number, place: number): Band => {
    const origin = Math.round(place * scale) / scale;
    const first = Math.max(offsets.indexAt(origin), 0);
    // Includes a row or column of which only part of a pixel is visible.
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
