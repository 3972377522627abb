import type { DrawingContext } from "@zorvy/graphics";
import { type CellIcon, iconFinder } from "@zorvy/sheet-operations";
import { SHARES_ABOVE, TEXT_PADDING } from "./placeText.ts";
import type { SeenCells } from "./SeenCells.ts";

const LARGEST = 14;
const COLORS = ["#D94F3D", "#F0B429", "#3F9E4D"] as const;
const GRAY = "#7A828E";
const PALE = "#D5D9E0";

/** Paints the icons that conditional formats put beside numbers, in the left corner of their cells. */
export function paintCellIcons(context: DrawingContext, cells: SeenCells): void {
  const find = iconFinder(cells.worksheet);
  cells.eachBox((row, col, { x, y, height }) => {
    const icon = find(row, col);
    if (!icon) return;
    const size = Math.min(LARGEST, height - 3);
    const above = SHARES_ABOVE[cells.lookOf(row, col).vertical];
    context.save();
    context.translate(x + TEXT_PADDING + size / 2, y + 1 + above * (height - 3 - size) + size / 2);
    paintIcon(context, icon, size / 2);
    context.restore();
  });
}

/** Around the middle. What a set has for low values is red and points down, and what it has for high ones green and up. */
function paintIcon(context: DrawingContext, { iconSet, iconId }: CellIcon, radius: number): void {
  const share = iconId / (Number(iconSet[0]) - 1 || 1);
  const color = /Gray|Rating|Quarters|Boxes/.test(iconSet) ? GRAY : COLORS[Math.round(share * 2)]!;
  context.fillStyle = color;
  if (/Arrows/.test(iconSet)) {
    context.rotate((0.5 - share) * Math.PI);
    fillPolygon(context, radius, [-1, -0.3, 0.1, -0.3, 0.1, -0.9, 1, 0, 0.1, 0.9, 0.1, 0.3, -1, 0.3]);
  } else if (/Triangles/.test(iconSet)) {
    if (share === 0.5) context.fillRect(-radius, -radius / 4, 2 * radius, radius / 2);
    else fillPolygon(context, share ? radius : -radius, [-1, 0.7, 0, -0.7, 1, 0.7]);
  } else if (/Flags/.test(iconSet)) {
    fillPolygon(context, radius, [-0.6, -1, 0.9, -0.4, -0.4, 0.2, -0.4, 1, -0.6, 1]);
  } else if (/Rating|Boxes/.test(iconSet)) {
    const count = Number(iconSet[0]);
    const width = (2 * radius) / count;
    for (let bar = 0; bar < count; bar++) {
      context.fillStyle = bar <= iconId ? color : PALE;
      const height = (2 * radius * (bar + 1)) / count;
      context.fillRect(-radius + bar * width, radius - height, width * 0.75, height);
    }
  } else if (/Quarters/.test(iconSet)) {
    fillCircle(context, radius, PALE, 1);
    fillCircle(context, radius, color, share);
  } else fillCircle(context, radius, color, 1);
}

/** The points are shares of the radius. */
function fillPolygon(context: DrawingContext, radius: number, points: readonly number[]): void {
  context.beginPath();
  context.moveTo(points[0]! * radius, points[1]! * radius);
  for (let at = 2; at < points.length; at += 2) context.lineTo(points[at]! * radius, points[at + 1]! * radius);
  context.closePath();
  context.fill();
}

/** So much of a circle, with the clock from its top. */
function fillCircle(context: DrawingContext, radius: number, color: string, share: number): void {
  context.fillStyle = color;
  context.beginPath();
  context.moveTo(0, 0);
  context.arc(0, 0, radius, -Math.PI / 2, (2 * share - 0.5) * Math.PI);
  context.closePath();
  if (share) context.fill();
}
