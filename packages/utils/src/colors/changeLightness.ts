import { hexToRgb, rgbToHex } from "./hexToRgb.ts";
import { hslToRgb, rgbToHsl } from "./hsl.ts";

/**
 * Changes of lightness by which files derive a colour from another, such as a theme colour. All values are fractions of
 * 1.
 */
export interface LightnessChange {
  /** The lightness is multiplied by `lumMod`, then `lumOff` is added. */
  readonly lumMod?: number;
  readonly lumOff?: number;
  /** The fraction of the lightness that remains when white (`tint`) or black (`shade`) is mixed in. */
  readonly tint?: number;
  readonly shade?: number;
}

/** Makes a colour of six hex digits lighter or darker. Returns six lowercase hex digits without "#". */
export function changeLightness(
  color: string,
  { lumMod = 1, lumOff = 0, tint = 1, shade = 1 }: LightnessChange,
): string {
  const [hue, saturation, lightness] = rgbToHsl(...hexToRgb(color), true);
  const changed = lightness * lumMod * shade * tint + (lumOff + 1 - tint) * 100;
  return rgbToHex(...hslToRgb(hue, saturation, changed));
}
