import { VError } from "@zorvy/utils";
import { toCatalogueSpelling } from "../catalogue/fontCatalogue.ts";
import { defaultFontFamily, defaultFontSize, pixelsToPoints, pointsToPixels } from "./buildFontString.ts";

export interface FontDescription {
  name: string;
  /** In pixels or points, depending on `toPx`. */
  size: number;
  style: "normal" | "italic";
  weight: "normal" | "bold";
  variant: "normal" | "small-caps";
}

/**
 * Parses a font string, with its family in the spelling of the catalogue. Ignores fallback families and unknown words.
 */
export function parseFontString(text: string, toPx: boolean): FontDescription {
  const font: FontDescription = {
    name: defaultFontFamily,
    size: defaultFontSize,
    style: "normal",
    weight: "normal",
    variant: "normal",
  };
  const [, keywords = "", size, family] = /^(?:(.*?) )??(\S*p[tx])(?: +(.*))?$/.exec(text) ?? [text, text];
  for (const keyword of keywords.split(" ")) {
    if (keyword === "italic") font.style = keyword;
    else if (keyword === "bold") font.weight = keyword;
    else if (keyword === "small-caps") font.variant = keyword;
  }
  if (size) font.size = parseFontSizeString(size, toPx);
  if (family) font.name = toCatalogueSpelling(firstFamily(family)) || defaultFontFamily;
  return font;
}

/** Parses a size such as "12pt" in pixels or points. An empty string gives the default size, whatever the unit. */
export function parseFontSizeString(sizeString: string | undefined, toPx: boolean): number {
  if (!sizeString) return defaultFontSize;
  const [, number, unit] = /^(\d+(?:\.\d+)?|\.\d+)(pt|px)$/.exec(sizeString) ?? [];
  if (!number) throw new VError("Unsupported font size string: {sizeString}", { additional: { sizeString } });
  const size = Number(number);
  if ((unit === "px") === toPx) return size;
  return toPx ? pointsToPixels(size) : pixelsToPoints(size);
}

function firstFamily(families: string): string {
  const [, quoted] = /^"((?:[^"\\]|\\.)*)"/.exec(families) ?? [];
  return quoted === undefined ? families.split(",")[0]! : quoted.replace(/\\(.)/g, "$1");
}
