/*
 * Turns the colour node of a drawing into a hex string in two stages: the base colour comes from
 * whichever colour form the node holds, then its transforms are applied to it one after another.
 * Opacity is computed apart from the base and appended last. A theme colour runs through the same
 * two stages before the transforms of the node that refers to it.
 */
import {
  changeLightness,
  clamp,
  hexToRgb,
  hslToRgb,
  presetColor,
  type Rgb,
  rgbToHex,
  rgbToHsl,
  unitRatios,
} from "@zorvy/utils";
import type { PartNode, ThemeNode } from "@zorvy/workbook";

type ColorNode = PartNode<"a:CT_Color">;
type Transform = { readonly t_: string; readonly val?: number };

/**
 * Names without an entry are looked up in the theme unchanged.
 */
const SCHEME_ENTRIES: Readonly<Record<string, string>> = { tx1: "dk1", tx2: "dk2", bg1: "lt1", bg2: "lt2" };

/**
 * Converts a colour of a drawing to "#RRGGBB" or "#RRGGBBAA". Returns `undefined` for a colour that isn't in the theme.
 */
export function resolveDrawingColor(color: ColorNode | undefined, theme: ThemeNode): string | undefined {
  const { srgbClr, scrgbClr, sysClr, prstClr, schemeClr, hslClr } = color ?? {};
  const choice = srgbClr ?? scrgbClr ?? sysClr ?? prstClr ?? schemeClr ?? hslClr;
  const base = color && baseColorOf(color, theme);
  // `baseColorOf` ends in black for a node without any colour form, so `choice` must be checked
  // too.
  if (!choice || !base) return undefined;
  const transforms = choice.colorTransforms as readonly Transform[];
  // Order matters: from 1, a factor of 0.5 and then an offset of 0.1 give 0.6, but the reverse
  // gives 0.55. `withAlpha` clamps only the final share.
  const alpha = transforms.reduce(
    (share, { t_, val = 1 }) => (t_ === "a_alphaMod" ? share * val : t_ === "a_alphaOff" ? share + val : share),
    choice.alpha?.val ?? 1,
  );
  return withAlpha(transforms.reduce(transformColor, base), alpha);
}

/** Returns a colour with another opacity, from 0 to 1. */
export function withAlpha(color: string, alpha: number): string {
  // 0.02 becomes 5, which needs the leading zero: "05".
  const digits = Math.round(clamp(alpha, 0, 1) * 255).toString(16);
  // Cuts off any opacity the colour already has, so the new one replaces it.
  return color.slice(0, 7) + (alpha < 1 ? digits.padStart(2, "0") : "");
}

function baseColorOf({ srgbClr, scrgbClr, sysClr, prstClr, schemeClr, hslClr }: ColorNode, theme: ThemeNode) {
  if (srgbClr) return `#${srgbClr.val ?? "000000"}`;
  if (scrgbClr) {
    // `scrgbClr` has linear values, which are converted to the gamma of a screen.
    const level = (share = 0) => Math.round(255 * share ** (1 / 2.2));
    return `#${rgbToHex(level(scrgbClr.r), level(scrgbClr.g), level(scrgbClr.b))}`;
  }
  if (sysClr) return `#${sysClr.lastClr ?? (sysClr.val === "window" ? "FFFFFF" : "000000")}`;
  if (prstClr) return presetColor(prstClr.val ?? "");
  // The theme colour's own transforms count, but not its opacity.
  if (schemeClr) {
    const scheme = theme.themeElements?.clrScheme as Readonly<Record<string, ColorNode | undefined>> | undefined;
    const themed = scheme?.[SCHEME_ENTRIES[schemeClr.val ?? ""] ?? schemeClr.val ?? ""];
    // Prevents endless recursion in a theme colour that refers to the theme.
    return themed?.schemeClr ? undefined : resolveDrawingColor(themed, theme)?.slice(0, 7);
  }
  const { hue, sat, lum, hueElement, satElement, lumElement } = hslClr ?? {};
  const degrees = (hue ?? hueElement?.val ?? 0) / unitRatios.angleUnitsPerDegree;
  return `#${rgbToHex(...hslToRgb(degrees, 100 * (sat ?? satElement?.val ?? 0), 100 * (lum ?? lumElement?.val ?? 0)))}`;
}

function transformColor(color: string, { t_, val = 1 }: Transform): string {
  const name = t_.slice("a_".length);
  switch (name) {
    case "lumMod":
    case "lumOff":
    case "tint":
    case "shade":
      return `#${changeLightness(color, { [name]: val })}`;
    case "satMod":
    case "satOff": {
      const [hue, saturation, lightness] = rgbToHsl(...hexToRgb(color), true);
      // Saturation is a percentage: from 40, `satMod` 1.5 gives 60 and `satOff` 0.1 gives 50.
      const changed = name === "satMod" ? saturation * val : saturation + 100 * val;
      return `#${rgbToHex(...hslToRgb(hue, Math.max(changed, 0), lightness))}`;
    }
    case "gray": {
      const [red, green, blue] = hexToRgb(color);
      // The weights add up to 1, so greys keep their level.
      const level = Math.round(red * 0.3 + green * 0.59 + blue * 0.11);
      return `#${rgbToHex(level, level, level)}`;
    }
    case "inv":
      return `#${rgbToHex(...(hexToRgb(color).map((level) => 255 - level) as Rgb))}`;
    // Opacity transforms also end here, as `resolveDrawingColor` handles them separately.
    default:
      return color;
  }
}
