import type { FontMetrics } from "../fonts/catalogue/FontFamilyRecord.ts";
import { fontCatalogue } from "../fonts/catalogue/fontCatalogue.ts";

/** What a line of text takes up, in ems. */
export interface FamilyHeight {
  ascent: number;
  descent: number;
  /** From one baseline to the next: more than the other two together where the family asks for a gap between lines. */
  lineSpacing: number;
}

/**
 * The height that the author's program gave to lines in a family, whatever draws them here. Nothing for families that
 * the catalogue has no metrics of.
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
