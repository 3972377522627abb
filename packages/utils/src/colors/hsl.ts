import { clamp } from "../numbers/clamp.ts";
import type { Rgb } from "./hexToRgb.ts";

/** Hue in degrees, saturation and lightness in percent. */
export type Hsl = [hue: number, saturation: number, lightness: number];

/** Converts hue (any number of degrees), saturation and lightness (percent) to whole channels of 0 to 255. */
export function hslToRgb(hue: number, saturation: number, lightness: number): Rgb {
  const sector = (((hue % 360) + 360) % 360) / 60;
  const s = Math.min(saturation, 100) / 100;
  const l = Math.min(lightness, 100) / 100;
  const chroma = (1 - Math.abs(2 * l - 1)) * s;
  const second = chroma * (1 - Math.abs((sector % 2) - 1));
  const base = l - chroma / 2;
  const channels: Rgb = [
    [chroma, second, 0],
    [second, chroma, 0],
    [0, chroma, second],
    [0, second, chroma],
    [second, 0, chroma],
    [chroma, 0, second],
  ][Math.floor(sector)] as Rgb;
  return channels.map((channel) => clamp(Math.round((channel + base) * 255), 0, 255)) as Rgb;
}

/** Returns the hue, saturation and lightness of channels of 0 to 255, rounded unless `precise` is set. */
export function rgbToHsl(red: number, green: number, blue: number, precise = false): Hsl {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const range = max - min;
  const l = (max + min) / 2;
  let hue = 0;
  let s = 0;
  if (range > 0) {
    s = range / (l > 0.5 ? 2 - max - min : max + min);
    if (max === r) hue = ((g - b) / range) % 6;
    else if (max === g) hue = (b - r) / range + 2;
    else hue = (r - g) / range + 4;
    hue *= 60;
    if (hue < 0) hue += 360;
  }
  const hsl: Hsl = [hue, s * 100, l * 100];
  return precise ? hsl : (hsl.map(Math.round) as Hsl);
}
