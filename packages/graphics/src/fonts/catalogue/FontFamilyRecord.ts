/** The vertical metrics of a font face, in font units. */
export interface FontMetrics {
  ascent: number;
  /** Negative, because it is below the baseline. */
  descent: number;
  lineGap: number;
  unitsPerEm: number;
}

/** Commercial families are never shipped with the program. "owned" families belong to the maker of the program. */
export type FontLicense = "commercial" | "free" | "owned" | "unknown";

/** A known font family. */
export interface FontFamilyRecord {
  name: string;
  /** The generic CSS families that pages use as a last resort. */
  fallback: string;
  license: FontLicense;
  metrics?: FontMetrics;
  /** The family that replaces this one in PDF files, and on computers where it isn't installed. */
  embedFallback?: string;
  /**
   * A family with the same widths but without Cyrillic. It is used for Latin text, so that line breaks stay the same;
   * `embedFallback` is used for the rest.
   */
  latinTwin?: string;
  /** Horizontal scale of text in `embedFallback`, to match the widths of this family. */
  stretch?: number;
  /** Whether the family is missing in lists of fonts. */
  isHidden?: boolean;
  isUnknown?: boolean;
}
