import type { DrawingContext } from "@zorvy/graphics";
import type { CellIcon } from "@zorvy/sheet-operations";
import { TEXT_PADDING, VERTICAL_SHARES } from "./placeText.ts";
import type { VisibleCells } from "./VisibleCells.ts";

const MAX_SIZE = 14;
const [RED, YELLOW, GREEN] = ["#D94F3D", "#F0B429", "#3F9E4D"];
const [BLACK, GRAY, PALE, PINK, WHITE] = ["#33373D", "#7A828E", "#D5D9E0", "#EFA39A", "#FFFFFF"];
/** Colours of the icon sets that don't go from red to green, beginning with the lowest values. */
const OWN_COLORS: Readonly<Record<string, readonly string[]>> = {
  "4TrafficLights": [BLACK, RED, YELLOW, GREEN],
  "4RedToBlack": [BLACK, GRAY, PINK, RED],
};

/** Coordinates are multiples of the radius. */
const ARROW = [-1, -0.3, 0.1, -0.3, 0.1, -0.9, 1, 0, 0.1, 0.9, 0.1, 0.3, -1, 0.3];
const TRIANGLE = [-1, 0.7, 0, -0.7, 1, 0.7];
const WARNING = [-1, 0.9, 0, -0.9, 1, 0.9];
const DIAMOND = [-1, 0, 0, -1, 1, 0, 0, 1];
const FLAG = [-0.6, -1, 0.9, -0.4, -0.4, 0.2, -0.4, 1, -0.6, 1];
const TICK = [-0.9, 0.1, -0.6, -0.2, -0.25, 0.15, 0.6, -0.7, 0.9, -0.4, -0.25, 0.75];
const CROSS = [-0.8, -0.5, -0.5, -0.8, 0, -0.3, 0.5, -0.8, 0.8, -0.5, 0.3, 0, 0.8, 0.5, 0.5, 0.8].concat([
  0, 0.3, -0.5, 0.8, -0.8, 0.5, -0.3, 0,
]);
/** Runs counterclockwise from the top, so that the first half of the points is the left half of the star. */
const STAR = Array.from({ length: 10 }, (_, at) => [(-Math.PI * at) / 5, at % 2 ? 0.42 : 1] as const).flatMap(
  ([angle, length]) => [Math.sin(angle) * length, -Math.cos(angle) * length],
);

/** Paints the icons of conditional formats at the left edge of their cells. */
export function paintCellIcons(context: DrawingContext, cells: VisibleCells): void {
  cells.forEachBox((row, col, { x, y, height }) => {
    const icon = cells.view.conditionAt?.(row, col)?.icon;
    if (!icon) return;
    const size = Math.min(MAX_SIZE, height - 3);
    const above = VERTICAL_SHARES[cells.formatOfCell(row, col).vertical];
    context.save();
    context.translate(x + TEXT_PADDING + size / 2, y + 1 + above * (height - 3 - size) + size / 2);
    paintIcon(context, icon, size / 2);
    context.restore();
  });
}

/**
 * Paints an icon around the origin. Icons for low values are red and point down, those for high values are green and
 * point up.
 */
function paintIcon(context: DrawingContext, { iconSet, iconId }: CellIcon, radius: number): void {
  const count = Number(iconSet[0]);
  const share = iconId / (count - 1 || 1);
  const isGray = /Gray|Rating|Quarters|Boxes/.test(iconSet);
  const color = isGray ? GRAY : (OWN_COLORS[iconSet]?.[iconId] ?? [RED, YELLOW, GREEN][Math.round(share * 2)]!);
  context.fillStyle = color;
  if (/Arrows/.test(iconSet)) {
    context.rotate((0.5 - share) * Math.PI);
    fillPolygon(context, radius, ARROW);
  } else if (/Triangles/.test(iconSet)) {
    if (share === 0.5) context.fillRect(-radius, -radius / 4, 2 * radius, radius / 2);
    else fillPolygon(context, share ? radius : -radius, TRIANGLE);
  } else if (/Flags/.test(iconSet)) fillPolygon(context, radius, FLAG);
  else if (/Signs/.test(iconSet) && share < 1) fillPolygon(context, radius, share ? WARNING : DIAMOND);
  else if (/Stars/.test(iconSet)) {
    context.fillStyle = PALE;
    fillPolygon(context, radius, STAR);
    context.fillStyle = YELLOW;
    if (share) fillPolygon(context, radius, STAR.slice(0, share * STAR.length + (share % 1 && 2)));
  } else if (/Symbols2/.test(iconSet)) fillSymbol(context, radius, share);
  else if (/Rating/.test(iconSet)) {
    const width = (2 * radius) / count;
    for (let bar = 0; bar < count; bar++) {
      context.fillStyle = bar <= iconId ? color : PALE;
      const height = (2 * radius * (bar + 1)) / count;
      context.fillRect(-radius + bar * width, radius - height, width * 0.75, height);
    }
  } else if (/Boxes/.test(iconSet)) {
    for (let box = 0; box < 4; box++) {
      context.fillStyle = box < iconId ? color : PALE;
      context.fillRect(
        (box % 2 ? 0.05 : -0.95) * radius,
        (box < 2 ? 0.05 : -0.95) * radius,
        radius * 0.9,
        radius * 0.9,
      );
    }
  } else if (/Quarters/.test(iconSet)) {
    fillCircle(context, radius, PALE, 1);
    fillCircle(context, radius, color, share);
  } else {
    if (iconSet === "3TrafficLights2") {
      context.fillStyle = BLACK;
      context.fillRect(-radius, -radius, 2 * radius, 2 * radius);
    }
    fillCircle(context, iconSet === "3TrafficLights2" ? radius * 0.75 : radius, color, 1);
    if (iconSet === "3Symbols") {
      context.fillStyle = WHITE;
      fillSymbol(context, radius * 0.65, share);
    }
  }
}

/** Paints a cross, an exclamation mark or a tick. */
function fillSymbol(context: DrawingContext, radius: number, share: number): void {
  if (share !== 0.5) {
    fillPolygon(context, radius, share ? TICK : CROSS);
    return;
  }
  context.fillRect(-radius / 5, -radius, radius * 0.4, radius * 1.3);
  context.fillRect(-radius / 5, radius * 0.6, radius * 0.4, radius * 0.4);
}

/** `points` are multiples of the radius. */
function fillPolygon(context: DrawingContext, radius: number, points: readonly number[]): void {
  context.beginPath();
  context.moveTo(points[0]! * radius, points[1]! * radius);
  for (let at = 2; at < points.length; at += 2) context.lineTo(points[at]! * radius, points[at + 1]! * radius);
  context.closePath();
  context.fill();
}

/** Fills a sector of a circle, clockwise from the top. `share` is between 0 and 1. */
function fillCircle(context: DrawingContext, radius: number, color: string, share: number): void {
  context.fillStyle = color;
  context.beginPath();
  context.moveTo(0, 0);
  context.arc(0, 0, radius, -Math.PI / 2, (2 * share - 0.5) * Math.PI);
  context.closePath();
  if (share) context.fill();
}
