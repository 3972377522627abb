import { hexToRgb } from "./hexToRgb.ts";

/** Returns black or white, whichever has more contrast to a background colour. */
export function readableTextColor(color: string): "#000000" | "#ffffff" {
  const [red, green, blue] = hexToRgb(color);
  // The eye perceives green as light and blue as dark.
  return 0.299 * red + 0.587 * green + 0.114 * blue < 128 ? "#ffffff" : "#000000";
}
