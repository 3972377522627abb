import type { Trendline } from "../reading/readTrendlines.ts";

type Point = readonly [x: number, y: number];

/** Number of segments of a curve. */
const STEPS = 100;

/** Returns the points of a trend line, or an empty array if the values don't allow this type of trend. */
export function fitTrendline(points: readonly Point[], trend: Trendline): Point[] {
  const { type, order, period, forward, backward } = trend;
  if (type === "movingAvg") {
    return points.slice(period - 1).map(([x], at) => {
      const own = points.slice(at, at + period);
      return [x, own.reduce((total, [, y]) => total + y, 0) / period];
    });
  }
  const [logX, logY] = [type === "log" || type === "power", type === "exp" || type === "power"];
  if (points.some(([x, y]) => (logX && x <= 0) || (logY && y <= 0))) return [];
  const curve = fitPolynomial(
    points.map(([x, y]) => [logX ? Math.log(x) : x, logY ? Math.log(y) : y]),
    type === "poly" ? order : 1,
  );
  if (!curve) return [];
  const places = points.map(([x]) => x);
  const [start, end] = [Math.min(...places) - backward, Math.max(...places) + forward];
  return Array.from({ length: STEPS + 1 }, (_, step): Point => {
    const x = start + ((end - start) * step) / STEPS;
    const y = curve(logX ? Math.log(x) : x);
    return [x, logY ? Math.exp(y) : y];
  }).filter(([, y]) => Number.isFinite(y));
}

/** Fits a polynomial by least squares. Returns `undefined` if there are too few points for its order. */
function fitPolynomial(points: readonly Point[], order: number): ((x: number) => number) | undefined {
  const middle = points.reduce((total, [x]) => total + x, 0) / points.length;
  const reach = Math.max(...points.map(([x]) => Math.abs(x - middle)));
  if (new Set(points.map(([x]) => x)).size <= order) return undefined;
  // Scales x to the range from -1 to 1, because high powers of large numbers such as dates would lose precision.
  const scaled = points.map(([x, y]): Point => [(x - middle) / reach, y]);
  const size = order + 1;
  const rows = Array.from({ length: size }, (_, row) => [
    ...Array.from({ length: size }, (_, col) => scaled.reduce((total, [x]) => total + x ** (row + col), 0)),
    scaled.reduce((total, [x, y]) => total + y * x ** row, 0),
  ]);
  for (let at = 0; at < size; at++) {
    const pivot = rows[at]![at]!;
    rows[at] = rows[at]!.map((value) => value / pivot);
    for (let row = 0; row < size; row++) {
      const factor = rows[row]![at]!;
      if (row !== at) rows[row] = rows[row]!.map((value, col) => value - factor * rows[at]![col]!);
    }
  }
  return (x) => rows.reduce((total, row, power) => total + row[size]! * ((x - middle) / reach) ** power, 0);
}
