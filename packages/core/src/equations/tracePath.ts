import type { DrawingContext } from "@zorvy/graphics";

/** The number of arguments that each command of an SVG path takes. */
const counts: Record<string, number | undefined> = { M: 2, l: 2, H: 1, h: 1, v: 1, c: 6, s: 4 };

/** Makes an SVG path the current path. The context of a PDF can't parse such paths itself. */
export function tracePath(context: DrawingContext, path: string): void {
  let [x, y] = [0, 0];
  // The vector from the last control point to the end of the last curve. A smooth curve starts in the same direction.
  let heading = [0, 0];
  context.beginPath();
  for (const [, command, rest] of path.matchAll(/([a-z])([^a-z]*)/gi)) {
    const numbers = rest!.match(/-?(?:\d*\.\d+|\d+)/g)?.map(Number) ?? [];
    if (command === "z") context.closePath();
    while (numbers.length) {
      const step = numbers.splice(0, counts[command!] ?? Infinity);
      const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = command === "s" ? [...heading, ...step] : step;
      const isCurve = command === "c" || command === "s";
      heading = isCurve ? [e - c, f - d] : [0, 0];
      if (isCurve) context.bezierCurveTo(x + a, y + b, x + c, y + d, (x += e), (y += f));
      else if (command === "M") context.moveTo((x = a), (y = b));
      else if (command === "H") context.lineTo((x = a), y);
      else if (command === "v") context.lineTo(x, (y += a));
      else context.lineTo((x += a), (y += b));
    }
  }
}
