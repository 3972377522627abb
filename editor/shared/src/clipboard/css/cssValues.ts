import { toHexColor, webColorHex } from "@zorvy/utils";

const pixelsPerUnit = { px: 1, pt: 96 / 72, pc: 16, in: 96, cm: 96 / 2.54, mm: 96 / 25.4, rem: 16 };

/** Splits a value into tokens. A function with its arguments is a single token. */
export function cssTokensOf(value = ""): string[] {
  return value.match(/[^\s()]+(\([^()]*\))?/g) ?? [];
}

/** Converts a length to pixels. Numbers without a unit are pixels. Relative units need `em`. */
export function cssLength(value: string | null | undefined, em?: number): number | undefined {
  const [, digits, unit = "px"] =
    /^([+-]?(?:\d{1,9}(?:\.\d*)?|\.\d+))([a-z]+|%)?$/.exec(value?.trim().toLowerCase() ?? "") ?? [];
  const factors = new Map(Object.entries({ ...pixelsPerUnit, em, "%": em && em / 100 }));
  const factor = factors.get(unit);
  return digits && factor ? Number(digits) * factor : undefined;
}

/** Returns six uppercase hexadecimal digits, or `undefined` for an invalid or transparent colour. */
export function cssColor(value: string | null | undefined): string | undefined {
  const text = value?.trim().toLowerCase().replace("windowtext", "black");
  const hex = text && (/^[a-z]+$/.test(text) ? webColorHex(text) : toHexColor(text));
  return hex && /^#[\da-f]{6}(?!00)/i.test(hex) ? hex.slice(1, 7).toUpperCase() : undefined;
}

/** Returns the text of a quoted string or an identifier. */
export function unquoteCss(value: string): string {
  return decodeCssEscapes(value.trim().replace(/^(["'])(.*)\1$/s, "$2"));
}

export function decodeCssEscapes(text: string): string {
  return text.replace(/\\(?:([\da-f]{1,6})[ \t\n]?|(.))/gis, (_, digits: string | undefined, character: string) => {
    const code = digits === undefined ? undefined : Number.parseInt(digits, 16);
    return code === undefined ? character : code <= 0x10ffff ? String.fromCodePoint(code) : "\ufffd";
  });
}
