import type { OOJSON } from "@zorvy/ooxml-transformer";
import { unitRatios } from "@zorvy/utils";

type Attribute = OOJSON[string];

/**
 * Returns the descendant at the end of a path of element names, using the first child with each name, or `undefined`.
 */
export function findChildElement(element: OOJSON | undefined, ...names: string[]): OOJSON | undefined {
  for (const name of names) element = element?.c_?.find(({ t_ }) => t_ === name);
  return element;
}

/** Returns the number at the start of a value, or `undefined`. */
export function readNumber(value: Attribute): number | undefined {
  const parsed = Number.parseFloat(String(value));
  return Number.isFinite(parsed) ? parsed : undefined;
}

/** Converts a length in EMUs to pixels. */
export function emusToPixels(value: Attribute, fallback = 0): number {
  const emus = readNumber(value);
  return emus === undefined ? fallback : emus / unitRatios.emusPerPixel;
}

/** Converts a percentage to a fraction of 1. */
export function percentageToFraction(value: Attribute): number | undefined {
  const parsed = readNumber(value);
  return parsed && parsed / (String(value).endsWith("%") ? 100 : unitRatios.percentageUnitsPerWhole);
}

export function isAttributeOn(value: Attribute): boolean {
  return /^(1|t|true|on)$/i.test(String(value));
}
