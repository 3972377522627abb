import type { PlacedTable, RowLayout } from "@zorvy/mapper";
import type { TableRowNode } from "@zorvy/zizove";
import { cellOf } from "../../positions/TableRect.ts";
import { MIN_COLUMN_WIDTH } from "../structure/grid.ts";
import { resizeColumns } from "../structure/resize.ts";

/** Minimum height of a row with an exact height, which cuts off its text. */
const MIN_ROW_HEIGHT = 4;

/** How far a border can be moved to the left or up, and to the right or down. */
export interface BorderLimits {
  readonly back: number;
  readonly forth: number;
}

/**
 * Returns the limits of the border before a column, or after the last one. Returns `undefined` if the border is fixed
 * because of the table's alignment, or because the table floats.
 */
export function columnBorderLimits(tablePage: PlacedTable, border: number): BorderLimits | undefined {
  const { layout, x, page, container } = tablePage;
  const widths = differencesOf(layout.edges);
  const roomIn = (column: number) => widths.at(column)! - MIN_COLUMN_WIDTH;
  const isNested = cellOf(layout.node) !== undefined;
  const left = isNested ? layout.x : x;
  const right = (isNested ? container.x + container.width : page.width) - x - layout.width;
  const limits = (back: number, forth: number) => ({ back: Math.max(0, back), forth: Math.max(0, forth) });
  if (border > 0 && border < widths.length) return limits(roomIn(border - 1), roomIn(border));
  const { alignment } = layout;
  if (alignment === "center") {
    const inwards = widths.length > 1 ? Math.min(roomIn(0), roomIn(-1)) : roomIn(0) / 2;
    return border ? limits(inwards, Math.min(left, right)) : limits(Math.min(left, right), inwards);
  }
  if (border) return alignment === "end" ? undefined : limits(roomIn(-1), right);
  return alignment === "start" && layout.node.position ? undefined : limits(left, roomIn(0));
}

/** Moves one border between columns. The others keep their position, but a centred table grows on both sides. */
export function moveColumnBorder({ layout }: PlacedTable, border: number, delta: number): void {
  const { node, alignment } = layout;
  const edges = [...layout.edges];
  const last = edges.length - 1;
  edges[border]! += delta;
  if (alignment === "center" && border % last === 0) edges[last - border]! -= delta;
  resizeColumns(node, differencesOf(edges), alignment === "start" ? edges[0] : 0);
}

function differencesOf(edges: readonly number[]): number[] {
  return edges.slice(1).map((edge, column) => edge - edges[column]!);
}

/**
 * Returns the limits of the border below a row, or `undefined` if the row continues on the next page or is repeated.
 */
export function rowBorderLimits({ y, page }: PlacedTable, row: RowLayout): BorderLimits | undefined {
  if (!row.isWhole || row.isRepeated) return undefined;
  const texts = row.cells.filter(({ node, direction }) => node.effectiveRowSpan === 1 && !direction);
  const heights = row.node.heightRule === "exact" ? [] : texts.map(({ content }) => content.height);
  const back = row.height - row.padding - Math.max(MIN_ROW_HEIGHT, ...heights);
  return { back: Math.max(0, back), forth: Math.max(0, page.height - y - row.y - row.height) };
}

/**
 * Returns the new row heights after the border below `row` was moved. If that row is selected, all selected rows get
 * its height.
 */
export function rowSizesAfterBorderDrag(
  row: RowLayout,
  delta: number,
  selectedRows: readonly TableRowNode[],
): [TableRowNode, number][] {
  const height = row.height - row.padding + delta;
  return (selectedRows.includes(row.node) ? selectedRows : [row.node]).map((node) => [node, height]);
}
