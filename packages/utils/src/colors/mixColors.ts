import { hexToRgb, rgbToHex } from "./hexToRgb.ts";

/** So much of the second colour over the first. Both are of hex digits, and the result has "#" before them. */
export function mixColors(under: string, over: string, share: number): string {
  const [from, to] = [hexToRgb(under), hexToRgb(over)];
  const [red, green, blue] = from.map((channel, at) =>
    Math.round(channel + (to[at]! - channel) * share),
  ) as typeof from;
  return `#${rgbToHex(red, green, blue)}`;
}
