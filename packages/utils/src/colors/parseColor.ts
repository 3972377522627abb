import { hexToRgb, type Rgb } from "./hexToRgb.ts";

export type Rgba = [...Rgb, alpha: number];

/**
 * Returns the channels and the alpha (0 to 1) of a colour written as "#..." or "rgb(...)", or black for any other
 * string.
 */
export function parseColor(text: string, defaultAlpha = 1): Rgba {
  if (text.startsWith("#")) {
    const digits = text.length === 9 ? 2 : text.length === 5 ? 1 : 0;
    if (digits === 0) return [...hexToRgb(text), defaultAlpha];
    const alpha = text.slice(-digits).repeat(3 - digits);
    return [...hexToRgb(text.slice(0, -digits)), Number.parseInt(alpha, 16) / 255];
  }
  const numbers = /^rgb/i.test(text) ? text.match(/[\d.]+/g)?.map(Number) : undefined;
  if (numbers && numbers.length >= 3) {
    const [red, green, blue, alpha = defaultAlpha] = numbers as Rgba;
    return [red, green, blue, alpha];
  }
  console.error(`Color string "${text}" is not recognized`);
  return [0, 0, 0, defaultAlpha];
}
