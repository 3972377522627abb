import {
  type Direction,
  type DrawingContext,
  paintStripe,
  snapToPixel,
  stripesOf,
  totalWidthOf,
} from "@zorvy/graphics";
import type { ResolvedBorderLine } from "../formats/ResolvedBorderLine.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { VisibleCells } from "./VisibleCells.ts";

/** Paints the borders of cells. A border between two cells is painted over the grid line. */
export function paintBorders(context: DrawingContext, cells: VisibleCells, pixelSize: number): void {
  const [rows, columns] = [cells.rows.indexes.length, cells.columns.indexes.length];
  const [xs, ys] = [cells.columns.edges, cells.rows.edges];
  const { isPaper, geometry, origin } = cells.view;
  const borderAt = (row: number, column: number) =>
    row >= 0 && column >= 0 && row < rows && column < columns ? cells.formatAt(row, column).border : undefined;
  for (let row = 0; row <= rows; row++) {
    const lineAt = (column: number) =>
      row > 0 && row < rows && cells.isJoinedTop(row, column)
        ? undefined
        : borderBetween(borderAt(row - 1, column), borderAt(row, column), "bottom", "top", "innerHorizontal");
    // On the screen, the headers would cover a border above the first row or before the first column.
    const isInside = !isPaper && ys[row]! + origin.y === 0;
    paintEdge(context, columns, lineAt, "horizontal", { at: ys[row]!, isInside }, xs, pixelSize);
  }
  // Text that overflows into the next cells interrupts the borders of whole columns, but not those of single cells.
  const ownBorderAt = (row: number, column: number) =>
    cells.hasOwnFormat(row, column) ? borderAt(row, column) : undefined;
  for (let column = 0; column <= columns; column++) {
    const isBetween = column > 0 && column < columns;
    const lineAt = (row: number) => {
      if (isBetween && cells.isJoinedLeft(row, column)) return undefined;
      const find = isBetween && cells.hasOverflowAtLeft(row, column) ? ownBorderAt : borderAt;
      return borderBetween(find(row, column - 1), find(row, column), "right", "left", "innerVertical");
    };
    const isInside = !isPaper && xs[column]! + origin.x === 0;
    paintEdge(context, rows, lineAt, "vertical", { at: xs[column]!, isInside }, ys, pixelSize);
  }
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const { diagonalDown, diagonalUp } = borderAt(row, column) ?? {};
      if ((!diagonalDown && !diagonalUp) || cells.isMerged(row, column)) continue;
      paintDiagonals(context, diagonalDown, diagonalUp, xs[column]!, ys[row]!, xs[column + 1]!, ys[row + 1]!);
    }
  }
  for (const { range } of cells.merges) {
    const { diagonalDown, diagonalUp } = cells.formatOfCell(range[0], range[1]).border ?? {};
    if (!diagonalDown && !diagonalUp) continue;
    const { x, y, width, height } = getRangeRect(range, geometry);
    const [left, top] = [x - origin.x, y - origin.y];
    paintDiagonals(context, diagonalDown, diagonalUp, left, top, left + width, top + height);
  }
}

type Border = ResolvedCellFormat["border"];
type Side = keyof NonNullable<Border>;

/** Returns the border between two neighbours. An inner border is only painted if both have it. */
function borderBetween(
  first: Border,
  second: Border,
  end: Side,
  start: Side,
  inner: Side,
): ResolvedBorderLine | undefined {
  return strongerBorder(first?.[end], second?.[start]) ?? (first?.[inner] && second?.[inner]);
}

function strongerBorder(
  one: ResolvedBorderLine | undefined,
  other: ResolvedBorderLine | undefined,
): ResolvedBorderLine | undefined {
  if (!one || !other) return one ?? other;
  return one.rank > other.rank ? one : other;
}

/** An edge between two cells. A border at the edge of the sheet is painted inside its cells. */
interface Edge {
  readonly at: number;
  readonly isInside: boolean;
}

/** Paints consecutive equal borders in one stroke, so that their dashes continue. */
function paintEdge(
  context: DrawingContext,
  count: number,
  lineAt: (at: number) => ResolvedBorderLine | undefined,
  direction: Direction,
  edge: Edge,
  places: readonly number[],
  pixelSize: number,
): void {
  let first = 0;
  let run = count ? lineAt(0) : undefined;
  for (let at = 1; at <= count; at++) {
    const line = at < count ? lineAt(at) : undefined;
    if (line === run && at < count) continue;
    if (run) paintLine(context, run, direction, edge, places[first]!, places[at]!, pixelSize);
    [first, run] = [at, line];
  }
}

/** Borders on paper are placed as on a screen, with pixels of this size. */
const PAPER_PIXEL = 1;

function paintLine(
  context: DrawingContext,
  line: ResolvedBorderLine,
  direction: Direction,
  edge: Edge,
  from: number,
  to: number,
  pixelSize: number,
): void {
  const unit = pixelSize || PAPER_PIXEL;
  const stripes = stripesOf(line, pixelSize);
  const breadth = Math.round(totalWidthOf(stripes) / unit);
  // The last pixel before the edge belongs to the grid line. Thicker borders are centred on it.
  const before = (Math.floor(breadth / 2) + 1) * unit;
  const after = breadth * unit - before;
  // Borders that meet fill the corner between them.
  const [start, end] = [snapToPixel(from, pixelSize) - before, snapToPixel(to, pixelSize) + after];
  const first = snapToPixel(edge.at, pixelSize) - (edge.isInside ? 0 : before);
  for (const { offset, width } of stripes) {
    paintStripe(context, line, direction, first + offset, width, start, end);
  }
}

function paintDiagonals(
  context: DrawingContext,
  down: ResolvedBorderLine | undefined,
  up: ResolvedBorderLine | undefined,
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const stroke = ({ color, width }: ResolvedBorderLine, from: number, to: number) => {
    context.strokeStyle = color;
    context.lineWidth = width;
    context.beginPath();
    context.moveTo(left, from);
    context.lineTo(right, to);
    context.stroke();
  };
  if (down) stroke(down, top, bottom);
  if (up) stroke(up, bottom, top);
}
