import { toastStore } from "@zorvy/design-system/core";
import type { Point, Size } from "@zorvy/graphics";
import type { LineOffsets } from "@zorvy/grid";
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { AtomMap, action, computed, Initable, observable, service } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { frozenPanesStore } from "./FrozenPanesStore.ts";
import { savedTopLeftCell, savedViewOf } from "./fileView.ts";
import { gridDataStore } from "./GridDataStore.ts";

export const ALL_ROWS: Span = [0, MAX_ROWS - 1];
/** In screen pixels: the minimum size of the scrolling pane next to frozen rows or columns. */
const MIN_SCROLLING_SIZE = 80;

/** The first visible row or column of the scrolling pane, and how much of it is scrolled away. */
interface Anchor {
  readonly line: number;
  readonly rest: number;
}

interface SheetPlace {
  readonly zoom: number;
  readonly row: Anchor;
  readonly column: Anchor;
}

/** The scroll position in one direction, in pixels at zoom 1. */
export interface ScrollRange {
  readonly position: number;
  /** The length of the visible part. */
  readonly seen: number;
  /** The length that the scroll bar covers. */
  readonly extent: number;
}

/**
 * The scroll position and zoom of each sheet. Positions are relative to a row or column, so the visible cells stay in
 * place when the rows above change their heights. There is no scrolling element, because browsers don't support one
 * with the size of a sheet.
 */
export class ScrollStore extends Initable {
  readonly zoomMin = 0.25;
  readonly zoomMax = 4;
  /** The size of the grid on the screen, including the headers. */
  @observable.ref accessor size: Size = { width: 0, height: 0 };
  /** The rows that can be scrolled to. While a workbook is still loading, these are only its first rows. */
  scrollableRows: Span = ALL_ROWS;
  /** By the ids of the sheets. */
  protected readonly places = new AtomMap<number, SheetPlace>();
  /** The cell that `updateScroll` was last called for, unless the user has scrolled since. */
  #revealed: { readonly sheetId: number; readonly cell: readonly [row: number, column: number] } | undefined;

  get zoom(): number {
    return this.#place.zoom;
  }

  /** The scroll position of the active sheet, in pixels at zoom 1. */
  get currentScroll(): Point {
    return { x: this.columns.position, y: this.rows.position };
  }

  /**
   * The frozen rows that are shown. If a file freezes so many that no space would be left for scrolling, the last ones
   * scroll as well.
   */
  @computed.struct get frozenRows(): Span {
    return this.#limitFrozen(gridDataStore.rs, frozenPanesStore.rows, this.size.height);
  }
  @computed.struct get frozenColumns(): Span {
    return this.#limitFrozen(gridDataStore.cs, frozenPanesStore.columns, this.size.width);
  }

  /** Whether enough space for scrolling remains if this many rows and columns are frozen. */
  canFreeze(rows: number, columns: number): boolean {
    const { rs, cs } = gridDataStore;
    return (
      this.#limitFrozen(rs, [0, rows - 1], this.size.height)[1] === rows - 1 &&
      this.#limitFrozen(cs, [0, columns - 1], this.size.width)[1] === columns - 1
    );
  }

  @computed.struct get columns(): ScrollRange {
    const { cs, maxColumns } = gridDataStore;
    return this.#rangeOf(cs, maxColumns, this.frozenColumns, this.#place.column, this.size.width);
  }

  @computed.struct get rows(): ScrollRange {
    const { rs, maxRows } = gridDataStore;
    return this.#rangeOf(rs, maxRows, this.frozenRows, this.#place.row, this.size.height - toastStore.height);
  }

  /** Called when a bar or panel changes the size of the grid. Keeps the cell visible that was last scrolled to. */
  @action resize(size: Size): void {
    this.size = size;
    if (this.#revealed?.sheetId === sheetsStore.activeSheetId) this.updateScroll(this.#revealed.cell);
  }

  /** Scrolls to a position within the sheet. Omitted coordinates stay unchanged. */
  @action scrollTo({ x = this.columns.position, y = this.rows.position }: Partial<Point>): void {
    this.#revealed = undefined;
    const { rs, cs } = gridDataStore;
    const [lastRow, lastColumn] = [this.frozenRows[1], this.frozenColumns[1]];
    const [first, end] = this.scrollableRows.map((row, side) => rs.at(row + side) - rs.at(lastRow + 1));
    this.#setPlace({
      row: anchorAt(rs, lastRow + 1, Math.max(Math.min(y, end! - this.rows.seen), first!)),
      column: anchorAt(cs, lastColumn + 1, Math.min(x, cs.at(MAX_COLUMNS) - cs.at(lastColumn + 1) - this.columns.seen)),
    });
    this.#growLimits();
  }

  /** In screen pixels. */
  scrollBy({ x, y }: Point): void {
    const { currentScroll, zoom } = this;
    this.scrollTo({ x: currentScroll.x + x / zoom, y: currentScroll.y + y / zoom });
  }

  /** Scrolls as little as needed to make a cell visible. */
  updateScroll(cell: readonly [row: number, column: number]): void {
    const [row, column] = cell;
    const { rs, cs } = gridDataStore;
    const reveal = ({ position, seen }: ScrollRange, offsets: LineOffsets, line: number, lastFrozen: number) => {
      if (line <= lastFrozen) return position;
      const start = offsets.at(line) - offsets.at(lastFrozen + 1);
      return Math.min(Math.max(position, start + offsets.sizeOf(line) - seen), start);
    };
    this.scrollTo({
      x: reveal(this.columns, cs, column, this.frozenColumns[1]),
      y: reveal(this.rows, rs, row, this.frozenRows[1]),
    });
    this.#revealed = { sheetId: sheetsStore.activeSheetId, cell };
  }

  /** Scrolls back to a cell after `updateScroll` has shown another one, unless the user has scrolled since. */
  scrollBackTo(cell: readonly [row: number, column: number]): void {
    if (this.#revealed?.sheetId === sheetsStore.activeSheetId) this.updateScroll(cell);
  }

  /** Changes the zoom. The given point of the grid stays in place; by default that is the first visible cell. */
  @action setZoom(zoom: number, { x, y }: Point = { x: 0, y: 0 }): void {
    const { currentScroll, zoom: before } = this;
    const after = clamp(Math.round(zoom * 100) / 100, this.zoomMin, this.zoomMax);
    if (after === before) return;
    this.#setPlace({ zoom: after });
    const moved = 1 / before - 1 / after;
    this.scrollTo({ x: currentScroll.x + x * moved, y: currentScroll.y + y * moved });
  }

  @computed get #place(): SheetPlace {
    return this.places.get(sheetsStore.activeSheetId) ?? this.#placeOfFile;
  }

  get #placeOfFile(): SheetPlace {
    const { worksheet } = sheetsStore;
    const [row, column] = savedTopLeftCell(worksheet);
    const zoom = clamp((savedViewOf(worksheet).zoomScale ?? 100) / 100, this.zoomMin, this.zoomMax);
    return { zoom, row: { line: row, rest: 0 }, column: { line: column, rest: 0 } };
  }

  #setPlace(changes: Partial<SheetPlace>): void {
    this.places.set(sheetsStore.activeSheetId, { ...this.#place, ...changes });
  }

  #limitFrozen(offsets: LineOffsets, [first, last]: Span, size: number): Span {
    const end = offsets.at(first) + (size - MIN_SCROLLING_SIZE) / this.zoom - offsets.at(0);
    // The size is 0 until the window is laid out.
    if (!size || last < first || offsets.at(last + 1) <= end) return [first, last];
    return [first, Math.max(offsets.indexAt(end), first) - 1];
  }

  #rangeOf(
    offsets: LineOffsets,
    count: number,
    [firstFrozen, lastFrozen]: readonly [number, number],
    { line, rest }: Anchor,
    size: number,
  ): ScrollRange {
    const start = offsets.at(lastFrozen + 1);
    const frozen = start - offsets.at(Math.min(firstFrozen, lastFrozen + 1));
    return {
      position: Math.max(offsets.at(line) + rest - start, 0),
      seen: Math.max(size / this.zoom - offsets.at(0) - frozen, 0),
      extent: offsets.at(count) - start,
    };
  }

  /** Keeps one more screen within the range of the scroll bars, up to the end of the sheet. */
  #growLimits(): void {
    const { rs, cs } = gridDataStore;
    const reach = ({ position, seen }: ScrollRange, offsets: LineOffsets, lastFrozen: number) =>
      offsets.indexAt(offsets.at(lastFrozen + 1) + position + 2 * seen) + 1;
    gridDataStore.growGridLimits(
      reach(this.rows, rs, this.frozenRows[1]),
      reach(this.columns, cs, this.frozenColumns[1]),
    );
  }
}

export const scrollStore = service(ScrollStore);

/**
 * Converts a scroll position to an anchor. At the start it is row or column 0, so that the sheet stays at its start
 * when earlier ones are shown or unfrozen.
 */
function anchorAt(offsets: LineOffsets, first: number, position: number): Anchor {
  if (position <= 0) return { line: 0, rest: 0 };
  const place = offsets.at(first) + position;
  const line = Math.max(offsets.indexAt(place), first);
  return { line, rest: Math.max(place - offsets.at(line), 0) };
}
