/**
 * Decodes the escape sequences that workbooks use for characters that XML can't contain: "_x000D_" is a carriage
 * return.
 */
export function unescapeText(text: string): string {
  if (!text.includes("_x")) return text;
  return text.replace(/_x([\da-fA-F]{4})_/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
}

/** Control characters, noncharacters, unpaired surrogates, and an underscore that would begin an escape sequence. */
const ESCAPED =
  /[\0-\x08\x0b-\x1f\ufffe\uffff]|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]|_(?=x[\da-fA-F]{4})/g;

/** The reverse of `unescapeText`. */
export function escapeText(text: string): string {
  return text.replace(ESCAPED, (sign, at) => (sign === "_" && !closesEscape(text, at + 6) ? sign : toEscape(sign)));
}

/** Escapes the value of an attribute. Other programs only preserve line breaks and tabs there if they are escaped. */
export function escapeAttribute(text: string): string {
  return escapeText(text).replace(/[\t\n]/g, (sign) => toEscape(sign).toLowerCase());
}

/**
 * Whether an escape sequence would end at this position: with an underscore, or with a character that will itself be
 * escaped.
 */
function closesEscape(text: string, at: number): boolean {
  return /[_\0-\x1f\ud800-\udfff\ufffe\uffff]/.test(text.charAt(at));
}

function toEscape(sign: string): string {
  return `_x${sign.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0")}_`;
}

/**
 * Drawings and the shapes of notes, whose text may look like escape sequences, but never contains any. Charts use them.
 */
const WITHOUT_ESCAPES = new Set(["a", "xdr", "pic", "v", "o", "x"]);

/** Whether text in a namespace can contain escape sequences. */
export function hasEscapes(prefix: string): boolean {
  return !WITHOUT_ESCAPES.has(prefix);
}

/** Whether readers would trim this text if `xml:space` is missing. */
export function hasOuterSpace(text: string): boolean {
  return /^[ \t\n]|[ \t\n]$/.test(text);
}
