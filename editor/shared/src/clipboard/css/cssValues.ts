import { toHexColor, webColorHex } from "@zorvy/utils";

const pixelsPerUnit = { px: 1, pt: 96 / 72, pc: 16, in: 96, cm: 96 / 2.54, mm: 96 / 25.4, rem: 16 };

/** The words of a value. A function with its arguments is one. */
export function tokensOf(value = ""): string[] {
  return value.match(/[^\s()]+(\([^()]*\))?/g) ?? [];
}

/** Returns a length in pixels, which a bare number is too. Shares count only where `em` says of what. */
export function cssLength(value: string | null | undefined, em?: number): number | undefined {
  const [, digits, unit = "px"] =
    /^([+-]?(?:\d{1,9}(?:\.\d*)?|\.\d+))([a-z]+|%)?$/.exec(value?.trim().toLowerCase() ?? "") ?? [];
  const factors = new Map(Object.entries({ ...pixelsPerUnit, em, "%": em && em / 100 }));
  const factor = factors.get(unit);
  return digits && factor ? Number(digits) * factor : undefined;
}

/** Six hexadecimal digits in capitals. Nothing for what is no colour, or can't be seen. */
export function cssColor(value: string | null | undefined): string | undefined {
  const text = value?.trim().toLowerCase().replace("windowtext", "black");
  const hex = text && (/^[a-z]+$/.test(text) ? webColorHex(text) : toHexColor(text));
  return hex && /^#[\da-f]{6}(?!00)/i.test(hex) ? hex.slice(1, 7).toUpperCase() : undefined;
}

/** The text of a string or of a name. */
export function unquote(value: string): string {
  return decodeCssEscapes(value.trim().replace(/^(["'])(.*)\1$/s, "$2"));
}

export function decodeCssEscapes(text: string): string {
  return text.replace(/\\(?:([\da-f]{1,6})[ \t\n]?|(.))/gis, (_, digits: string | undefined, character: string) => {
    const code = digits === undefined ? undefined : Number.parseInt(digits, 16);
    return code === undefined ? character : code <= 0x10ffff ? String.fromCodePoint(code) : "\ufffd";
  });
}
