/** The `buffer` module of Node.js. Pages don't have it. */
const systemBuffer = globalThis.process?.getBuiltinModule?.("node:buffer") as typeof import("node:buffer") | undefined;

/** Detects the encoding of an XML part by its first bytes. */
function detectXmlEncoding(bytes: Uint8Array): "utf-8" | "utf-16le" | "utf-16be" {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return "utf-16le";
  if (first === 0xfe && second === 0xff) return "utf-16be";
  // Without a byte order mark, the position of the first "<" shows the byte order.
  if (first === 0x3c && second === 0) return "utf-16le";
  if (first === 0 && second === 0x3c) return "utf-16be";
  return "utf-8";
}

/** Decodes an XML part, without its byte order mark. */
export function decodeXmlText(bytes: Uint8Array): string {
  const encoding = detectXmlEncoding(bytes);
  // Most sheets are plain ASCII, which Node.js copies several times as fast as it decodes UTF-8.
  if (encoding === "utf-8" && systemBuffer?.isAscii(bytes)) {
    return systemBuffer.Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString("latin1");
  }
  const text = new TextDecoder(encoding).decode(bytes);
  return decodeAsDeclared(bytes, text) ?? (text.charCodeAt(0) === 0xfeff ? text.slice(1) : text);
}

/**
 * Decodes text with the declared code page, or returns `undefined`. Some report generators write a code page, although
 * packages only allow Unicode. Others declare a code page but write Unicode, so the declaration is only used if the
 * bytes aren't valid Unicode.
 */
function decodeAsDeclared(bytes: Uint8Array, asUnicode: string): string | undefined {
  const encoding = /^<\?xml[^>]*\sencoding\s*=\s*["'](?!utf)([\w-]+)/i.exec(asUnicode)?.[1];
  if (!encoding || !asUnicode.includes("\ufffd")) return undefined;
  try {
    return new TextDecoder(encoding).decode(bytes);
  } catch {
    // The declared encoding is unknown.
    return undefined;
  }
}
