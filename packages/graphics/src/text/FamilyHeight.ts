import type { FontMetrics } from "../fonts/catalogue/FontFamilyRecord.ts";
import { fontCatalogue } from "../fonts/catalogue/fontCatalogue.ts";

/** The vertical metrics of a line of text, in ems. */
export interface FamilyHeight {
  ascent: number;
  descent: number;
  /** Distance between baselines. Larger than `ascent` plus `descent` if the family has a line gap. */
  lineSpacing: number;
}

/**
 * Returns the line height of a family in the author's program, even if a substitute draws the text. `undefined` if the
 * catalogue has no metrics for it.
 */
export function catalogueHeight(family: string): FamilyHeight | undefined {
  const record = fontCatalogue.get(family);
  const metrics = record?.metrics ?? fontCatalogue.get(record?.embedFallback ?? "")?.metrics;
  return metrics && toFamilyHeight(metrics);
}

export function toFamilyHeight({ ascent, descent, lineGap, unitsPerEm }: FontMetrics): FamilyHeight {
  return {
    ascent: ascent / unitsPerEm,
    descent: -descent / unitsPerEm,
    lineSpacing: (ascent - descent + lineGap) / unitsPerEm,
  };
}
