const profiles: Record<string, (width: number) => number[]> = {
  double: (w) => [w, w, w],
  triple: (w) => [w, w, w, w, w],
  thinThickSmallGap: (w) => [w, 1, 1],
  thickThinSmallGap: (w) => [1, 1, w],
  thinThickThinSmallGap: (w) => [1, 1, w, 1, 1],
  thinThickMediumGap: (w) => [w, w / 2, w / 2],
  thickThinMediumGap: (w) => [w / 2, w / 2, w],
  thinThickThinMediumGap: (w) => [w / 2, w / 2, w, w / 2, w / 2],
  thinThickLargeGap: (w) => [2, w, 1],
  thickThinLargeGap: (w) => [1, w, 2],
  thinThickThinLargeGap: (w) => [1, w, 2, w, 1],
  threeDEmboss: (w) => [w / 4, w / 2, w / 4],
  threeDEngrave: (w) => [w / 4, w / 2, w / 4],
  doubleWave: (w) => [w, 2 * w, w],
};

/**
 * Returns the alternating widths of the lines and gaps of a border style, from the top or left. `width` is that of its
 * main line, as stored in files.
 */
export function borderLineWidths(kind: string, width: number): number[] {
  return profiles[kind]?.(width) ?? [width];
}
