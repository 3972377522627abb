import type { OOJSON } from "@zorvy/ooxml-transformer";
import { toHexColor, unitRatios, webColorHex } from "@zorvy/utils";
import { readNumber } from "./attributeValues.ts";
import type { ShapeGeometry, ShapePathStep } from "./geometries.ts";

type Attribute = OOJSON[string];

/** The declarations in the `style` attribute of an element, in lowercase. */
export type VmlStyle = ReadonlyMap<string, string>;

export function readVmlStyle(element: OOJSON | undefined): VmlStyle {
  const rules = String(element?.style ?? "").matchAll(/([\w-]+)\s*:([^;]*)/g);
  return new Map([...rules].map(([, name, value]) => [name!.toLowerCase(), value!.trim().toLowerCase()]));
}

const PIXELS_PER_UNIT = new Map([
  ["pt", unitRatios.pixelsPerPoint],
  ["pc", 16],
  ["in", 96],
  ["cm", unitRatios.pixelsPerCentimeter],
  ["mm", unitRatios.pixelsPerMillimeter],
  ["px", 1],
]);

/**
 * Returns a length in pixels. A number without a unit is multiplied by `unit`, because groups have their own
 * coordinates.
 */
export function readVmlLength(value: Attribute, fallback = 0, unit = 1): number {
  const parsed = readNumber(value);
  return parsed === undefined ? fallback : parsed * (PIXELS_PER_UNIT.get(String(value).trim().slice(-2)) ?? unit);
}

/** Returns a length in pixels. A number without a unit is in EMUs. */
export function readVmlLengthInEmus(value: Attribute, fallback: number): number {
  return readVmlLength(value, fallback, 1 / unitRatios.emusPerPixel);
}

/** Returns a list of lengths that are separated by commas. */
export function readVmlLengths(value: Attribute): number[] {
  return String(value ?? "")
    .split(",")
    .map((part) => readVmlLength(part));
}

/** Returns a fraction of 1, or an angle in degrees. Values that end with "f" or "fd" are in 65,536ths. */
export function readVmlFraction(value: Attribute): number | undefined {
  const parsed = readNumber(value);
  const text = String(value);
  return parsed && parsed / (/fd?$/.test(text) ? 65_536 : text.endsWith("%") ? 100 : 1);
}

/** Returns a colour as "#RRGGBB". Ignores the theme colour that can follow in brackets, because it is equivalent. */
export function readVmlColor(value: Attribute): string | undefined {
  const text = String(value).split(" ")[0]!;
  return webColorHex(text) ?? toHexColor(text, false);
}

/**
 * The commands of a path: the kind of step, the number of coordinates, and whether they are relative to the previous
 * point.
 */
const commands = new Map<string, [ShapePathStep[0], count: number, isRelative: boolean]>([
  ["m", ["move", 2, false]],
  ["t", ["move", 2, true]],
  ["l", ["line", 2, false]],
  ["r", ["line", 2, true]],
  ["c", ["curve", 6, false]],
  ["v", ["curve", 6, true]],
]);

/** Reads the outline that a shape defines itself. Returns `undefined` if it has arcs, or points defined by formulas. */
export function readVmlPath({ path, coordorigin, coordsize }: OOJSON): ShapeGeometry | undefined {
  if (typeof path !== "string" || path.includes("@")) return undefined;
  const origin = readVmlLengths(coordorigin);
  const size = readVmlLengths(coordsize ?? "1000,1000");
  const steps: ShapePathStep[] = [];
  let last = [0, 0];
  for (const [, name, list] of path.matchAll(/(n[fs]|[a-z])([^a-z]*)/g)) {
    if (name === "x") steps.push(["close"]);
    if (/^[xen]/.test(name!)) continue;
    const command = commands.get(name!);
    if (!command) return undefined;
    const [kind, count, isRelative] = command;
    const numbers = list!.trim().split(/\s*,\s*|\s+/);
    for (let from = 0; from < numbers.length; from += count) {
      const points = Array.from(
        { length: count },
        (_, at) => (readNumber(numbers[from + at]) ?? 0) + (isRelative ? last[at % 2]! : 0),
      );
      last = points.slice(-2);
      const shares = points.map((value, at) => (value - (origin[at % 2] ?? 0)) / (size[at % 2] || 1));
      steps.push([kind, ...shares] as unknown as ShapePathStep);
    }
  }
  return { path: steps };
}
