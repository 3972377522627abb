import { hexToRgb, rgbToHex } from "./hexToRgb.ts";

/** Mixes two colours of hex digits. `share` is the fraction of `over`, from 0 to 1. The result begins with "#". */
export function mixColors(under: string, over: string, share: number): string {
  const [from, to] = [hexToRgb(under), hexToRgb(over)];
  const [red, green, blue] = from.map((channel, at) =>
    Math.round(channel + (to[at]! - channel) * share),
  ) as typeof from;
  return `#${rgbToHex(red, green, blue)}`;
}
