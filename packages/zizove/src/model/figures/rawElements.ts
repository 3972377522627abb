import type { OOJSON } from "@zorvy/ooxml-transformer";
import { unitRatios } from "@zorvy/utils";

type Attribute = OOJSON[string];

/** The element that a row of names leads to, each the first child of that name. */
export function child(element: OOJSON | undefined, ...names: string[]): OOJSON | undefined {
  for (const name of names) element = element?.c_?.find(({ t_ }) => t_ === name);
  return element;
}

/** The number that a value begins with. */
export function number(value: Attribute): number | undefined {
  const parsed = Number.parseFloat(String(value));
  return Number.isFinite(parsed) ? parsed : undefined;
}

/** The pixels of a length that is given in the unit of drawings. */
export function pixels(value: Attribute, fallback = 0): number {
  const emus = number(value);
  return emus === undefined ? fallback : emus / unitRatios.emusPerPixel;
}

/** A percentage as a share of 1. */
export function share(value: Attribute): number | undefined {
  const parsed = number(value);
  return parsed && parsed / (String(value).endsWith("%") ? 100 : unitRatios.percentageUnitsPerWhole);
}

export function isOn(value: Attribute): boolean {
  return /^(1|t|true|on)$/i.test(String(value));
}
