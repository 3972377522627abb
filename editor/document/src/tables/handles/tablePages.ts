import { type Box, type Point, viewport } from "@zorvy/graphics";
import { type CellLayout, findPagePositions, type PageLayout, type PlacedTable, type RowLayout } from "@zorvy/mapper";
import { clamp } from "@zorvy/utils";
import { isInReadOnlyText, type TableNode } from "@zorvy/zizove";
import { activeStory, showsSelection } from "../../selection/activeStory.ts";
import { documentView } from "../../view/DocumentView.ts";

/** The part of a table on a page that is in sight. */
export interface TablePage extends PlacedTable {
  /** Where its corner is among the scrolling pages, in pixels of the screen. */
  readonly corner: Point;
}

/** Where in a table a point is, or is nearest to. */
export interface TableSpot {
  readonly tablePage: TablePage;
  /** From the table's corner, at zoom 1. It may lie outside. */
  readonly point: Point;
  readonly row: RowLayout;
  /** Of the grid. */
  readonly column: number;
  /** The cell that shows there, from the table's corner. Nothing where the row leaves the column empty. */
  readonly cellArea: CellLayout | undefined;
}

/**
 * The tables in sight that the user can work on: those of the text that is being edited. Each before those in its
 * cells.
 */
export function tablePagesInSight(): TablePage[] {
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

/** The pages may be behind the document, and tracked changes may hide columns that it has. */
export function editableTablesOn(page: PageLayout): PlacedTable[] {
  const story = activeStory();
  const isEditable = (table: TableNode) =>
    !table.destroyed &&
    table.closestRoot === story &&
    !isInReadOnlyText(table) &&
    table.effectiveColsCount === table.meta.colsCount;
  return findPagePositions(page).tables.filter(({ layout }) => isEditable(layout.node));
}

/** `point` is one among the scrolling pages. */
export function findSpot(tablePage: TablePage, { x, y }: Point): TableSpot {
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

/** How far a spot is outside its table, in pixels of the screen: to the left or above, and to the right or below. */
export function distanceOutside({
  point: { x, y },
  tablePage: { layout },
}: TableSpot): [before: number, behind: number] {
  const zoom = viewport.zoom.value;
  return [Math.max(0, -x, -y) * zoom, Math.max(0, x - layout.width, y - layout.height) * zoom];
}

/** Where some columns of the grid stand, from the left of their table. */
export function columnSpanGeometry(
  { layout: { edges } }: PlacedTable,
  from: number,
  to: number,
): { x: number; width: number } {
  const [x, end] = [edges[from] ?? edges.at(-1)!, edges[to + 1] ?? edges.at(-1)!];
  return { x, width: end - x };
}

/** The style of an element over the pages that covers a box of a table; without a size, the table's. */
export function styleOf({ corner, layout }: TablePage, box: Partial<Box> = {}) {
  const { x = 0, y = 0, width = layout.width, height = layout.height } = box;
  const zoom = viewport.zoom.value;
  return { left: corner.x + x * zoom, top: corner.y + y * zoom, width: width * zoom, height: height * zoom };
}
