import { clamp, mixColors } from "@zorvy/utils";

/** A point of a colour scale. Colours are written "#rrggbb". */
export interface Breakpoint {
  /** As in files, for example "percentile". */
  readonly type: string;
  readonly value: number;
  readonly color?: string | undefined;
}

/** The range between two breakpoints. */
interface Segment {
  readonly start: number;
  readonly end: number;
  readonly startColor: string;
  readonly endColor: string;
}

/** Returns the number at which a breakpoint is. `numbers` are sorted. For a formula, `value` is its result. */
export function breakpointValue(type: string | undefined, value: number, numbers: ArrayLike<number>): number {
  if (type === "num" || type === "formula") return value;
  const [lowest, highest] = [numbers[0] ?? 0, numbers[numbers.length - 1] ?? 0];
  switch (type) {
    case "min":
      return lowest;
    case "max":
      return highest;
    // Data bars begin at zero unless there are negative values.
    case "autoMin":
      return Math.min(lowest, 0);
    case "autoMax":
      return Math.max(highest, 0);
    case "percent":
      return lowest + ((highest - lowest) * clamp(value, 0, 100)) / 100;
    case "percentile": {
      const place = ((numbers.length - 1) * clamp(value, 0, 100)) / 100;
      const below = numbers[Math.floor(place)] ?? 0;
      return below + ((numbers[Math.ceil(place)] ?? 0) - below) * (place % 1);
    }
    default:
      return 0;
  }
}

/** Returns the ranges between the breakpoints. A breakpoint in the middle without a colour is left out. */
export function colorScaleSegments(breakpoints: readonly Breakpoint[], numbers: ArrayLike<number>): Segment[] {
  const isInMiddle = (at: number) => at > 0 && at < breakpoints.length - 1;
  const places = breakpoints
    .filter(({ type, color }, at) => type !== "none" && (color || !isInMiddle(at)))
    .map(({ type, value, color = "#000000" }) => ({ at: breakpointValue(type, value, numbers), color }))
    .sort((a, b) => a.at - b.at);
  return places.slice(1).map(({ at, color }, index) => {
    const before = places[index]!;
    return { start: before.at, end: at, startColor: before.color, endColor: color };
  });
}

/** Returns the colour of a number. A number outside all breakpoints has the colour of the nearest one. */
export function colorOfScale(segments: readonly Segment[], value: number): string {
  const segment = segments.find(({ end }) => value <= end) ?? segments.at(-1)!;
  const { start, end, startColor, endColor } = segment;
  const share = clamp((value - start) / (end - start || 1), 0, 1);
  return mixColors(startColor, endColor, share).toUpperCase();
}
