import { logger } from "@zorvy/signals";
import { formatHexColor } from "@zorvy/utils";

/** A colour as files store it: explicit, as a theme colour, or both. */
export interface ColorValues {
  /** Six hexadecimal digits, or "auto" for an automatic colour. */
  color?: string;
  /** The name of a theme colour, or "none". */
  themeColor?: string;
  /** The proportion of the theme colour when it is mixed with white, as two hexadecimal digits. */
  themeTint?: string;
  /** The proportion of the theme colour when it is mixed with black, as two hexadecimal digits. */
  themeShade?: string;
}

/** The colours of a theme. */
export interface ThemeColors {
  getColor(name: string, tint?: number, shade?: number): string | undefined;
}

/** The names of theme colours in text formatting, with their names in the colour scheme. */
const SCHEME_ENTRIES = new Map([
  ["dark1", "dk1"],
  ["dark2", "dk2"],
  ["light1", "lt1"],
  ["light2", "lt2"],
  ["text1", "dk1"],
  ["text2", "dk2"],
  ["background1", "lt1"],
  ["background2", "lt2"],
  ["accent1", "accent1"],
  ["accent2", "accent2"],
  ["accent3", "accent3"],
  ["accent4", "accent4"],
  ["accent5", "accent5"],
  ["accent6", "accent6"],
  ["hyperlink", "hlink"],
  ["followedHyperlink", "folHlink"],
]);

/**
 * Returns the displayed colour as "#RRGGBB", or `undefined` if there is none. The theme colour takes precedence over
 * the explicit one. `theme` is `null` if the colour isn't part of a document.
 */
export function resolveColor(values: ColorValues, theme: ThemeColors | null | undefined): string | undefined {
  const { color, themeColor, themeTint, themeShade } = values;
  if (themeColor === "none") return undefined;
  if (themeColor) {
    if (theme === null) logger.warn("trying to access theme of Color object without a root", "model");
    const entry = SCHEME_ENTRIES.get(themeColor);
    const themed = entry && theme?.getColor(entry, fraction(themeTint), fraction(themeShade));
    if (themed) return themed;
  }
  return explicitColor(color);
}

/** Returns the explicit colour of a background fill. Theme fills are kept, but not resolved. */
export function resolveFill({ val, fill }: { val?: string; fill?: string }): string | undefined {
  return val === "nil" ? undefined : explicitColor(fill);
}

function explicitColor(color: string | undefined): string | undefined {
  return color && color !== "auto" ? formatHexColor(color) : undefined;
}

function fraction(digits: string | undefined): number | undefined {
  return digits ? Number.parseInt(digits, 16) / 255 : undefined;
}
