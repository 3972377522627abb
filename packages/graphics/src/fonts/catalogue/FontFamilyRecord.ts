/** How far a face reaches above and below the baseline, in its own units. */
export interface FontMetrics {
  ascent: number;
  /** Negative: it lies below the baseline. */
  descent: number;
  lineGap: number;
  unitsPerEm: number;
}

/** Commercial families never ship with the pages; owned ones belong to the maker of the program. */
export type FontLicense = "commercial" | "free" | "owned" | "unknown";

/** What the program knows of a font family. */
export interface FontFamilyRecord {
  name: string;
  /** What pages draw with when nothing better is there, as a list for style sheets. */
  fallback: string;
  license: FontLicense;
  metrics?: FontMetrics;
  /** The family that draws the text where this one can't: on machines that lack it, and in PDF files. */
  embedFallback?: string;
  /**
   * A family with the same widths, but without Cyrillic letters. It draws the Latin ones, so that lines break where
   * they broke, and `embedFallback` draws the rest.
   */
  latinTwin?: string;
  /** How many times wider than its own letters `embedFallback` draws those of this family. */
  stretch?: number;
  /** Known, but not offered in lists of fonts. */
  isHidden?: boolean;
  isUnknown?: boolean;
}
