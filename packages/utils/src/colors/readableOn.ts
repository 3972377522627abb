import { hexToRgb } from "./hexToRgb.ts";

/** Black or white, whichever can be read on a colour. */
export function readableOn(color: string): "#000000" | "#ffffff" {
  const [red, green, blue] = hexToRgb(color);
  // The eye takes green for light and blue for dark.
  return 0.299 * red + 0.587 * green + 0.114 * blue < 128 ? "#ffffff" : "#000000";
}
