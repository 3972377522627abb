import { breadthOf, type Direction, type DrawingContext, paintStripe, snap, stripesOf } from "@zorvy/graphics";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { CellLook } from "../looks/CellLook.ts";
import type { LineLook } from "../looks/LineLook.ts";
import type { SeenCells } from "./SeenCells.ts";

/** Paints the borders of cells. A border between two cells is painted over the grid line. */
export function paintBorders(context: DrawingContext, cells: SeenCells, pixelSize: number): void {
  const [rows, columns] = [cells.rows.indexes.length, cells.columns.indexes.length];
  const [xs, ys] = [cells.columns.edges, cells.rows.edges];
  const { isPaper, geometry, origin } = cells.view;
  const lookAt = (row: number, column: number) =>
    row >= 0 && column >= 0 && row < rows && column < columns ? cells.lookAt(row, column).border : undefined;
  for (let row = 0; row <= rows; row++) {
    const lineAt = (column: number) =>
      row > 0 && row < rows && cells.isJoinedTop(row, column)
        ? undefined
        : between(lookAt(row - 1, column), lookAt(row, column), "bottom", "top", "innerHorizontal");
    // On the screen, the headers would cover a border above the first row or before the first column.
    const isInside = !isPaper && ys[row]! + origin.y === 0;
    paintRuns(context, columns, lineAt, "horizontal", { at: ys[row]!, isInside }, xs, pixelSize);
  }
  // Text that overflows into the next cells interrupts the borders of whole columns, but not those of single cells.
  const ownLookAt = (row: number, column: number) =>
    cells.hasOwnFormat(row, column) ? lookAt(row, column) : undefined;
  for (let column = 0; column <= columns; column++) {
    const isBetween = column > 0 && column < columns;
    const lineAt = (row: number) => {
      if (isBetween && cells.isJoinedLeft(row, column)) return undefined;
      const borderAt = isBetween && cells.isCrossedLeft(row, column) ? ownLookAt : lookAt;
      return between(borderAt(row, column - 1), borderAt(row, column), "right", "left", "innerVertical");
    };
    const isInside = !isPaper && xs[column]! + origin.x === 0;
    paintRuns(context, rows, lineAt, "vertical", { at: xs[column]!, isInside }, ys, pixelSize);
  }
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const { diagonalDown, diagonalUp } = lookAt(row, column) ?? {};
      if ((!diagonalDown && !diagonalUp) || cells.isMerged(row, column)) continue;
      paintDiagonals(context, diagonalDown, diagonalUp, xs[column]!, ys[row]!, xs[column + 1]!, ys[row + 1]!);
    }
  }
  for (const { range } of cells.merges) {
    const { diagonalDown, diagonalUp } = cells.lookOf(range[0], range[1]).border ?? {};
    if (!diagonalDown && !diagonalUp) continue;
    const { x, y, width, height } = getRangeRect(range, geometry);
    const [left, top] = [x - origin.x, y - origin.y];
    paintDiagonals(context, diagonalDown, diagonalUp, left, top, left + width, top + height);
  }
}

type Border = CellLook["border"];
type Side = keyof NonNullable<Border>;

/** Returns the border between two neighbours. An inner border is only painted if both have it. */
function between(first: Border, second: Border, end: Side, start: Side, inner: Side): LineLook | undefined {
  return stronger(first?.[end], second?.[start]) ?? (first?.[inner] && second?.[inner]);
}

function stronger(one: LineLook | undefined, other: LineLook | undefined): LineLook | undefined {
  if (!one || !other) return one ?? other;
  return one.rank > other.rank ? one : other;
}

/** An edge between two cells. A border at the edge of the sheet is painted inside its cells. */
interface Edge {
  readonly at: number;
  readonly isInside: boolean;
}

/** Paints consecutive equal borders in one stroke, so that their dashes continue. */
function paintRuns(
  context: DrawingContext,
  count: number,
  lineAt: (at: number) => LineLook | undefined,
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
  line: LineLook,
  direction: Direction,
  edge: Edge,
  from: number,
  to: number,
  pixelSize: number,
): void {
  const unit = pixelSize || PAPER_PIXEL;
  const stripes = stripesOf(line, pixelSize);
  const breadth = Math.round(breadthOf(stripes) / unit);
  // The last pixel before the edge belongs to the grid line. Thicker borders are centred on it.
  const before = (Math.floor(breadth / 2) + 1) * unit;
  const after = breadth * unit - before;
  // Borders that meet fill the corner between them.
  const [start, end] = [snap(from, pixelSize) - before, snap(to, pixelSize) + after];
  const first = snap(edge.at, pixelSize) - (edge.isInside ? 0 : before);
  for (const { offset, width } of stripes) {
    paintStripe(context, line, direction, first + offset, width, start, end);
  }
}

function paintDiagonals(
  context: DrawingContext,
  down: LineLook | undefined,
  up: LineLook | undefined,
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const stroke = ({ color, width }: LineLook, from: number, to: number) => {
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
