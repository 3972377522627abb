/*
 * Paints cell backgrounds in two passes: first the cells outside merged ranges, row by row, then
 * each merged range with the fill of its first cell. Boxes begin on the grid line before a cell
 * and end on its own last line, so they hide the grid lines that `paintCells` has painted earlier.
 * For each box, `paintFill` lays down a solid colour and then adds a hatch or gradient, clipped to
 * that box.
 */
import { type Box, type DrawingContext, snapToPixel, withClip } from "@zorvy/graphics";
import { mixColors } from "@zorvy/utils";
import type { CellFill, Gradient, Hatch } from "../formats/CellFill.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { VisibleCells } from "./VisibleCells.ts";

/**
 * Distance between hatch lines, measured along an axis of the view even for diagonal lines.
 */
const HATCH_STEP = 4;
const GRADIENT_STEPS = 64;

/** Paints the backgrounds of cells, which also cover the grid lines around them. */
export function paintFills(context: DrawingContext, cells: VisibleCells, pixelSize: number): void {
  const { rows, columns, merges, view } = cells;
  // Position of the grid line before an edge. With a pixel size of 1, a cell from 64 to 128 gets a
  // box from 63 with a width of 127 - 63 + 1 = 65.
  const place = (edge: number) => snapToPixel(edge, pixelSize) - pixelSize;
  for (let row = 0; row < rows.indexes.length; row++) {
    const y = place(rows.edges[row]!);
    const height = place(rows.edges[row + 1]!) - y + pixelSize;
    for (let column = 0; column < columns.indexes.length; ) {
      const start = column;
      // `column` moves on here, before the `continue` below, because the loop header doesn't
      // advance it.
      const { fill } = cells.formatAt(row, column++);
      if (!fill || cells.isMerged(row, start)) continue;
      // Neighbours with the same fill are painted at once.
      const isPlain = !fill.gradient;
      // Fills are compared by identity, so equal fills in separate objects are painted one by one.
      // Gradients are never joined, as each has to span its own cell.
      while (
        isPlain &&
        column < columns.indexes.length &&
        cells.formatAt(row, column).fill === fill &&
        !cells.isMerged(row, column)
      )
        column++;
      const x = place(columns.edges[start]!);
      paintFill(context, fill, { x, y, width: place(columns.edges[column]!) - x + pixelSize, height });
    }
  }
  const limit = { x: columns.edges[0]!, y: rows.edges[0]!, right: columns.edges.at(-1)!, bottom: rows.edges.at(-1)! };
  for (const { range } of merges) {
    const { fill } = cells.formatOfCell(range[0], range[1]);
    if (!fill) continue;
    const rect = getRangeRect(range, view.geometry);
    // From sheet coordinates to those of the view, which `limit` uses too.
    const [left, top] = [rect.x - view.origin.x, rect.y - view.origin.y];
    // A merged range can have whole columns, which are larger than a canvas can paint.
    const [x, y] = [place(Math.max(left, limit.x)), place(Math.max(top, limit.y))];
    const [right, bottom] = [Math.min(left + rect.width, limit.right), Math.min(top + rect.height, limit.bottom)];
    paintFill(context, fill, { x, y, width: place(right) + pixelSize - x, height: place(bottom) + pixelSize - y });
  }
}

function paintFill(context: DrawingContext, { color, hatch, gradient }: CellFill, box: Box): void {
  context.fillStyle = color;
  context.fillRect(box.x, box.y, box.width, box.height);
  if (hatch) withClip(context, box, () => paintHatch(context, hatch, box));
  if (gradient) withClip(context, box, () => paintGradient(context, gradient, box));
}

/** The lines are aligned to the corner of the view, so that they continue in the next cell. */
function paintHatch(context: DrawingContext, { color, width, angles }: Hatch, box: Box): void {
  const { x, y, height } = box;
  const [right, bottom] = [x + box.width, y + height];
  context.strokeStyle = color;
  context.lineWidth = width;
  context.beginPath();
  // Rounds down to a multiple of the step, also below zero: 19 becomes 16 and -3 becomes -4.
  // Starting a little outside the box is fine because of the clip.
  const first = (at: number) => Math.floor(at / HATCH_STEP) * HATCH_STEP;
  for (const angle of angles) {
    if (angle === 0) for (let at = first(y); at < bottom; at += HATCH_STEP) line(context, x, at, right, at);
    else if (angle === 90) for (let at = first(x); at < right; at += HATCH_STEP) line(context, at, y, at, bottom);
    else if (angle > 0) {
      // On these lines x - y is constant and equal to `at`. A box from (63, 19) to (128, 40) needs
      // 23 to 109, so `at` runs from 20 to 108.
      for (let at = first(x - bottom); at < right - y; at += HATCH_STEP) line(context, at + y, y, at + bottom, bottom);
    } else
      for (let at = first(x + y); at < right + bottom; at += HATCH_STEP) line(context, at - y, y, at - bottom, bottom);
  }
  context.stroke();
}

function line(context: DrawingContext, x1: number, y1: number, x2: number, y2: number): void {
  context.moveTo(x1, y1);
  context.lineTo(x2, y2);
}

/** Paints stripes or nested rectangles of solid colours. */
function paintGradient(context: DrawingContext, { angle, inner, stops }: Gradient, { x, y, width, height }: Box): void {
  if (angle === undefined) {
    // Goes from the outside inwards, each rectangle covering the middle of the one before it. The
    // outermost has the colour of the last stop.
    for (let step = 0; step < GRADIENT_STEPS; step++) {
      const share = step / GRADIENT_STEPS;
      context.fillStyle = colorAt(stops, 1 - share);
      const [left, top] = [inner.left * share * width, inner.top * share * height];
      const [right, bottom] = [inner.right * share * width, inner.bottom * share * height];
      context.fillRect(x + left, y + top, width - left - right, height - top - bottom);
    }
    return;
  }
  const turn = (angle * Math.PI) / 180;
  const [cosine, sine] = [Math.abs(Math.cos(turn)), Math.abs(Math.sin(turn))];
  // Size of the box along and across the direction of the gradient. At 90 degrees, a box of 100 ×
  // 20 has a length of 20 and a breadth of 100.
  const [length, breadth] = [width * cosine + height * sine, width * sine + height * cosine];
  context.save();
  context.translate(x + width / 2, y + height / 2);
  context.rotate(turn);
  for (let step = 0; step < GRADIENT_STEPS; step++) {
    const share = step / GRADIENT_STEPS;
    // The colour is taken at the middle of the stripe.
    context.fillStyle = colorAt(stops, share + 0.5 / GRADIENT_STEPS);
    // Each stripe extends to the end, so that no seams are visible.
    context.fillRect((share - 0.5) * length, -breadth / 2, (1 - share) * length, breadth);
  }
  context.restore();
}

function colorAt(stops: Gradient["stops"], position: number): string {
  // Relies on stops in ascending order. Before the first stop `next` is 0, and after the last it
  // is -1, for which `at` returns the last stop.
  const next = stops.findIndex((stop) => stop.position >= position);
  if (next <= 0) return stops.at(next)!.color;
  const [before, after] = [stops[next - 1]!, stops[next]!];
  // Halfway between stops at 0.2 and 0.6, position 0.4 gives a share of 0.5.
  const share = (position - before.position) / (after.position - before.position || 1);
  return mixColors(before.color, after.color, share);
}
