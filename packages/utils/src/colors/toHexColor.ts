import { colord, extend } from "colord";
import names from "colord/plugins/names";
import { rgbToHex } from "./hexToRgb.ts";

extend([names]);

const TRANSPARENT = "#00000000";

/** The colours of named highlights in documents. Some differ from the CSS colours of the same name. */
export const presetColorHex: Readonly<Record<string, string>> = {
  black: "#000000FF",
  blue: "#0000FFFF",
  cyan: "#00FFFFFF",
  darkBlue: "#000080FF",
  darkCyan: "#008080FF",
  darkGray: "#808080FF",
  darkGreen: "#008000FF",
  darkMagenta: "#800080FF",
  darkRed: "#800000FF",
  darkYellow: "#808000FF",
  green: "#00FF00FF",
  lightGray: "#C0C0C0FF",
  magenta: "#FF00FFFF",
  red: "#FF0000FF",
  white: "#FFFFFFFF",
  yellow: "#FFFF00FF",
};

/** Whether a string has the form "#RRGGBB" or "#RRGGBBAA". Doesn't check the digits. */
export function isHex(text: string): boolean {
  return text.startsWith("#") && (text.length === 7 || text.length === 9);
}

export function isTransparent(text: string): boolean {
  return text === TRANSPARENT || /^rgba\((?:0,\s?){3}0\)/i.test(text);
}

/**
 * Converts a colour name, hex digits without "#" or any CSS colour to "#" and eight hex digits, or six without alpha.
 * Returns a string that has this form already unchanged, and `undefined` for an invalid colour.
 */
export function toHexColor(color: string, withAlpha?: boolean): string | undefined;
export function toHexColor(color: string | undefined, withAlpha?: boolean): string | undefined;
export function toHexColor(color: string | undefined, withAlpha = true): string | undefined {
  if (color === undefined || isHex(color)) return color;
  if (isTransparent(color)) return TRANSPARENT;
  const text = Object.hasOwn(presetColorHex, color) ? presetColorHex[color]! : color;
  const parsed = colord(/^[\da-f]{6}$/i.test(text) ? `#${text}` : text);
  if (!parsed.isValid()) return undefined;
  const { r, g, b, a } = parsed.toRgb();
  const alpha = withAlpha
    ? Math.round(a * 255)
        .toString(16)
        .padStart(2, "0")
    : "";
  return `#${rgbToHex(r, g, b)}${alpha}`;
}

/** Returns the colour of a CSS name as "#RRGGBB". */
export function webColorHex(name: string): string | undefined {
  const parsed = colord(name);
  return /^[a-z]+$/i.test(name) && parsed.isValid() && parsed.alpha() === 1 ? parsed.toHex().toUpperCase() : undefined;
}
