/** Reads the escapes by which a workbook holds what XML can't: "_x000D_" is a carriage return. */
export function unescapeText(text: string): string {
  if (!text.includes("_x")) return text;
  return text.replace(/_x([\da-fA-F]{4})_/g, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
}

/** Control characters, what is no character, half of a pair, and an underscore that would begin an escape. */
const ESCAPED =
  /[\0-\x08\x0b-\x1f\ufffe\uffff]|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]|_(?=x[\da-fA-F]{4})/g;

/** The reverse of `unescapeText`. */
export function escapeText(text: string): string {
  return text.replace(ESCAPED, (sign, at) => (sign === "_" && !closesEscape(text, at + 6) ? sign : toEscape(sign)));
}

/** Escapes the value of an attribute, in which other programs keep line breaks and tabs only as escapes. */
export function escapeAttribute(text: string): string {
  return escapeText(text).replace(/[\t\n]/g, (sign) => toEscape(sign).toLowerCase());
}

/** An underscore does, and so does a sign that will be written as an escape itself. */
function closesEscape(text: string, at: number): boolean {
  return /[_\0-\x1f\ud800-\udfff\ufffe\uffff]/.test(text.charAt(at));
}

function toEscape(sign: string): string {
  return `_x${sign.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0")}_`;
}

/** Drawings and the shapes of notes, whose texts and ids only look like escapes. Those of charts know them. */
const WITHOUT_ESCAPES = new Set(["a", "xdr", "pic", "v", "o", "x"]);

/** Whether the texts of a namespace know escapes. */
export function hasEscapes(prefix: string): boolean {
  return !WITHOUT_ESCAPES.has(prefix);
}

/** Whether readers would trim a text that doesn't say `xml:space`. */
export function hasOuterSpace(text: string): boolean {
  return /^[ \t\n]|[ \t\n]$/.test(text);
}
