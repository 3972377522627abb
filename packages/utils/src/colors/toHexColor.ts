import { colord, extend } from "colord";
import names from "colord/plugins/names";
import { rgbToHex } from "./hexToRgb.ts";

extend([names]);

const TRANSPARENT = "#00000000";

/** The colours by which documents name a highlight. Some differ from the web colours of the same name. */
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

/** Whether a text has the outer form "#RRGGBB" or "#RRGGBBAA". */
export function isHex(text: string): boolean {
  return text.startsWith("#") && (text.length === 7 || text.length === 9);
}

export function isTransparent(text: string): boolean {
  return text === TRANSPARENT || /^rgba\((?:0,\s?){3}0\)/i.test(text);
}

/**
 * Turns a colour name, bare hex digits or any colour of a style sheet into "#" and eight hex digits, or six without
 * alpha. A text that is "#" and hex digits already stays as it is; one that is no colour gives none.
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

/** The colour that a style sheet means by a name, as "#RRGGBB". */
export function webColorHex(name: string): string | undefined {
  const parsed = colord(name);
  return /^[a-z]+$/i.test(name) && parsed.isValid() && parsed.alpha() === 1 ? parsed.toHex().toUpperCase() : undefined;
}
