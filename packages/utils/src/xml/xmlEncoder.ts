import type { Task } from "../tasks/Task.ts";

/** Length of text that the `Deferred` functions convert between two pauses, in UTF-16 units. */
const SLICE_LENGTH = 16384;

const ENTITIES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&apos;" };
const CHARACTERS: Record<string, string> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" };

const SPECIAL = {
  '"': /[&<>"\0-\x1F\uD800-\uDFFF\uFFFE\uFFFF\u{10000}-\u{10FFFF}]/gu,
  "'": /[&<>'\0-\x1F\uD800-\uDFFF\uFFFE\uFFFF\u{10000}-\u{10FFFF}]/gu,
};
const INVISIBLE = /([\0-\x08\v\f\x0e-\x1f])/;
const REFERENCE = /&(?:(amp|lt|gt|quot|apos)|#x([\da-fA-F]+)|#(\d+));/g;

/**
 * Escapes a string for XML, within quotes of the given kind. Returns any other value unchanged.
 *
 * Characters that XML can't contain, even as references, are written as "\u000B", because other programs would reject
 * the whole file.
 */
export function escapeXml<T>(value: T, quote: '"' | "'" = '"'): T {
  return typeof value === "string" ? (value.replace(SPECIAL[quote], escapeCharacter) as T) : value;
}

/** Escapes a string for HTML or the clipboard. Unlike XML, HTML can contain references to control characters. */
export function escapeHtml(text: string): string {
  const name = (character: string) => `&#x${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0")};`;
  return text
    .split(INVISIBLE)
    .map((part, at) => (at % 2 ? name(part) : escapeXml(part)))
    .join("");
}

/** Replaces character references by their characters, once. Malformed references stay as they are. */
export function unescapeXml(text: string): string {
  return text.replace(REFERENCE, (reference, name?: string, hex?: string, decimal?: string) => {
    if (name) return CHARACTERS[name]!;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });
}

/** Like `escapeXml`, with pauses, for long strings. */
export function escapeXmlDeferred(text: string): Task<string> {
  return convertInSlices(text, escapeXml, (end) => {
    const last = text.charCodeAt(end - 1);
    return last >= 0xd800 && last <= 0xdbff ? end + 1 : end;
  });
}

/** Like `unescapeXml`, with pauses, for long strings. */
export function unescapeXmlDeferred(text: string): Task<string> {
  const reference = new RegExp(REFERENCE, "y");
  return convertInSlices(text, unescapeXml, (end, start) => {
    const ampersand = start + text.slice(start, end).lastIndexOf("&");
    if (ampersand < start) return end;
    reference.lastIndex = ampersand;
    return reference.test(text) ? Math.max(end, reference.lastIndex) : end;
  });
}

/** `moveEnd` moves the end of a slice so that it doesn't split a surrogate pair or a reference. */
function* convertInSlices(
  text: string,
  convert: (slice: string) => string,
  moveEnd: (end: number, start: number) => number,
): Task<string> {
  let result = "";
  for (let start = 0; start < text.length; ) {
    const end = moveEnd(Math.min(start + SLICE_LENGTH, text.length), start);
    result += convert(text.slice(start, end));
    start = end;
    yield;
  }
  return result;
}

function escapeCharacter(character: string): string {
  const entity = ENTITIES[character];
  if (entity) return entity;
  const code = character.codePointAt(0)!;
  const hex = code.toString(16).toUpperCase();
  if (code > 0xffff || character === "\t" || character === "\n" || character === "\r") return `&#x${hex};`;
  return `\\u${hex.padStart(4, "0")}`;
}
