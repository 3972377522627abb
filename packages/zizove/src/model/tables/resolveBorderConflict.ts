import type { BorderStyle } from "../properties/BorderStyle.ts";

/** The number of lines for each kind of border. Later kinds in this list take precedence over earlier ones. */
const lineCounts: Readonly<Record<string, number>> = {
  single: 1,
  thick: 1,
  double: 2,
  dotted: 1,
  dashed: 1,
  dotDash: 1,
  dotDotDash: 1,
  triple: 3,
  thinThickSmallGap: 2,
  thickThinSmallGap: 2,
  thinThickThinSmallGap: 3,
  thinThickMediumGap: 2,
  thickThinMediumGap: 2,
  thinThickThinMediumGap: 3,
  thinThickLargeGap: 2,
  thickThinLargeGap: 2,
  thinThickThinLargeGap: 3,
  wave: 1,
  doubleWave: 2,
  dashSmallGap: 1,
  dashDotStroked: 1,
  threeDEmboss: 2,
  threeDEngrave: 2,
  outset: 1,
  inset: 1,
};
const kinds = Object.keys(lineCounts);

/**
 * Returns the border that is displayed between two cells: that of the cell itself, unless the border of the adjacent
 * cell takes precedence.
 */
export function resolveBorderConflict(own: BorderStyle, neighbour: BorderStyle): BorderStyle {
  // The most frequent case: adjacent cells inherit the same border from the table style.
  if (own === neighbour || neighbour.isEmpty) return own;
  if (own.isEmpty) return neighbour;
  const difference =
    weightOf(neighbour) - weightOf(own) ||
    kinds.indexOf(neighbour.val) - kinds.indexOf(own.val) ||
    compareBrightness(own, neighbour) ||
    neighbour.sz - own.sz;
  return difference > 0 ? neighbour : own;
}

function weightOf({ val }: BorderStyle): number {
  return (lineCounts[val] ?? 1) * (kinds.indexOf(val) + 1 || 1);
}

/** Returns a positive number if the first colour is brighter. */
function compareBrightness(a: BorderStyle, b: BorderStyle): number {
  const first = channelsOf(a);
  const second = channelsOf(b);
  const red = first.red - second.red;
  const green = first.green - second.green;
  const blue = first.blue - second.blue;
  return red + blue + 2 * green || blue + 2 * green || green;
}

/** Borders without a colour are black. */
function channelsOf({ value = "" }: BorderStyle): { red: number; green: number; blue: number } {
  const rgb = Number.parseInt(value.replace("#", ""), 16) || 0;
  return { red: rgb >> 16, green: (rgb >> 8) & 0xff, blue: rgb & 0xff };
}
