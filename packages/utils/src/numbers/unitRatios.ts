const TWIPS_PER_INCH = 1440;
const CENTIMETERS_PER_INCH = 2.54;
const TWIPS_PER_PIXEL = TWIPS_PER_INCH / 96;
const TWIPS_PER_CENTIMETER = TWIPS_PER_INCH / CENTIMETERS_PER_INCH;
const PIXELS_PER_CENTIMETER = TWIPS_PER_CENTIMETER / TWIPS_PER_PIXEL;
const POINTS_PER_CENTIMETER = 72 / CENTIMETERS_PER_INCH;

/**
 * Conversion ratios between the units of documents and of the interface. The model measures lengths in pixels of 1/96
 * inch.
 */
export const unitRatios = {
  pixelsPerPoint: 4 / 3,
  emusPerPixel: 9525,
  angleUnitsPerDegree: 60_000,
  twipsPerInch: TWIPS_PER_INCH,
  twipsPerPixel: TWIPS_PER_PIXEL,
  twipsPerCentimeter: TWIPS_PER_CENTIMETER,
  centimetersPerInch: CENTIMETERS_PER_INCH,
  pointsPerCentimeter: POINTS_PER_CENTIMETER,
  pointsPerMillimeter: POINTS_PER_CENTIMETER / 10,
  pixelsPerCentimeter: PIXELS_PER_CENTIMETER,
  pixelsPerMillimeter: PIXELS_PER_CENTIMETER / 10,
  /** Percentages are stored in thousandths of a percent. */
  percentageUnitsPerWhole: 100_000,
} as const;
