import { hexToRgb, rgbToHex } from "./hexToRgb.ts";
import { hslToRgb, rgbToHsl } from "./hsl.ts";

/** How files derive a colour from another, such as one of the theme's. All are shares of 1. */
export interface LightnessChange {
  /** The lightness is multiplied by the first of these, then the second is added. */
  readonly lumMod?: number;
  readonly lumOff?: number;
  /** How much of the lightness stays when white is mixed in, or black. */
  readonly tint?: number;
  readonly shade?: number;
}

/** Makes a colour of six hex digits lighter or darker, and returns it as six lower-case ones without "#". */
export function changeLightness(
  color: string,
  { lumMod = 1, lumOff = 0, tint = 1, shade = 1 }: LightnessChange,
): string {
  const [hue, saturation, lightness] = rgbToHsl(...hexToRgb(color), true);
  const changed = lightness * lumMod * shade * tint + (lumOff + 1 - tint) * 100;
  return rgbToHex(...hslToRgb(hue, saturation, changed));
}
