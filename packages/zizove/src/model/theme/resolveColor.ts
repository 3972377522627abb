import { logger } from "@zorvy/signals";
import { formatHexColor } from "@zorvy/utils";

/** A colour as files give it: outright, by the theme, or both. */
export interface ColorValues {
  /** Six hexadecimal digits, or "auto" for whatever suits the place. */
  color?: string;
  /** A theme colour, or "none". */
  themeColor?: string;
  /** Two hexadecimal digits: how much of the theme colour stays when white is mixed in. */
  themeTint?: string;
  /** Two hexadecimal digits: how much of the theme colour stays when black is mixed in. */
  themeShade?: string;
}

/** The colours of a theme. */
export interface ThemeColors {
  getColor(name: string, tint?: number, shade?: number): string | undefined;
}

/** Names of theme colours in text and the entry of the theme's colour scheme that each stands for. */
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
 * The colour that shows, as "#RRGGBB", or nothing where there is none of its own. The theme's colour comes first; where
 * the theme has none, the colour given outright. `theme` is null where no document is at hand to ask.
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

/** The colour of a background's fill. Theme fills are kept with the document, but not looked up. */
export function resolveFill({ val, fill }: { val?: string; fill?: string }): string | undefined {
  return val === "nil" ? undefined : explicitColor(fill);
}

function explicitColor(color: string | undefined): string | undefined {
  return color && color !== "auto" ? formatHexColor(color) : undefined;
}

function fraction(digits: string | undefined): number | undefined {
  return digits ? Number.parseInt(digits, 16) / 255 : undefined;
}
