import { type Box, type Point, viewport } from "@zorvy/graphics";
import { type CellLayout, findPagePositions, type PageLayout, type PlacedTable, type RowLayout } from "@zorvy/mapper";
import { clamp } from "@zorvy/utils";
import { isInReadOnlyText, type TableNode } from "@zorvy/zizove";
import { activeStory, showsSelection } from "../../selection/activeStory.ts";
import { documentView } from "../../view/DocumentView.ts";

/** The part of a table on a visible page. */
export interface TablePage extends PlacedTable {
  /** The top left corner relative to the scrolling content, in screen pixels. */
  readonly corner: Point;
}

/** The position of a point relative to a table. */
export interface TableHit {
  readonly tablePage: TablePage;
  /** Relative to the table's top left corner, at zoom 1. Can be outside the table. */
  readonly point: Point;
  readonly row: RowLayout;
  /** The nearest column of the grid. */
  readonly column: number;
  /**
   * The visible cell at `row` and `column`, relative to the table's top left corner. `undefined` if the row has no cell
   * in the column.
   */
  readonly cellArea: CellLayout | undefined;
}

/** Returns the visible tables in the story being edited, outer ones before nested ones. */
export function visibleTablePages(): TablePage[] {
  const view = documentView.pages!;
  const [first, last] = view.visiblePages;
  return view.column.pages.slice(first, last + 1).flatMap((page, offset) => {
    const tables = showsSelection(first + offset) ? editableTablesOn(page) : [];
    return tables.map((table) => ({
      ...table,
      corner: view.toScrollPane(first + offset, { ...table, width: 0, height: 0 }),
    }));
  });
}

/** Excludes tables whose layout is outdated, or of which revisions hide columns. */
export function editableTablesOn(page: PageLayout): PlacedTable[] {
  const story = activeStory();
  const isEditable = (table: TableNode) =>
    !table.destroyed &&
    table.closestRoot === story &&
    !isInReadOnlyText(table) &&
    table.effectiveColsCount === table.meta.colsCount;
  return findPagePositions(page).tables.filter(({ layout }) => isEditable(layout.node));
}

/** `point` is relative to the scrolling content. */
export function findTableHit(tablePage: TablePage, { x, y }: Point): TableHit {
  const { layout, corner } = tablePage;
  const zoom = viewport.zoom.value;
  const point = { x: (x - corner.x) / zoom, y: (y - corner.y) / zoom };
  const row = layout.rows.findLast((row) => row.y <= point.y) ?? layout.rows[0]!;
  const column = clamp(
    layout.edges.findLastIndex((edge) => edge <= point.x),
    0,
    layout.edges.length - 2,
  );
  const span = columnSpanGeometry(tablePage, column, column);
  const [across, down] = [span.x + span.width / 2, row.y + row.height / 2];
  const cellArea = layout.rows
    .flatMap(({ y, cells }) => cells.map((cell) => ({ ...cell, y: y + cell.y })))
    .find(({ x, y, width, height }) => x <= across && across <= x + width && y <= down && down <= y + height);
  return { tablePage, point, row, column, cellArea };
}

/** Returns the distance of a point from its table in screen pixels: to the left or top, and to the right or bottom. */
export function distanceOutside({ point: { x, y }, tablePage: { layout } }: TableHit): [before: number, after: number] {
  const zoom = viewport.zoom.value;
  return [Math.max(0, -x, -y) * zoom, Math.max(0, x - layout.width, y - layout.height) * zoom];
}

/** Returns the position of some columns, relative to the left of their table. */
export function columnSpanGeometry(
  { layout: { edges } }: PlacedTable,
  from: number,
  to: number,
): { x: number; width: number } {
  const [x, end] = [edges[from] ?? edges.at(-1)!, edges[to + 1] ?? edges.at(-1)!];
  return { x, width: end - x };
}

/** Returns the style of an element over the pages that covers a box of a table, by default the whole table. */
export function overlayStyleOf({ corner, layout }: TablePage, box: Partial<Box> = {}) {
  const { x = 0, y = 0, width = layout.width, height = layout.height } = box;
  const zoom = viewport.zoom.value;
  return { left: corner.x + x * zoom, top: corner.y + y * zoom, width: width * zoom, height: height * zoom };
}
