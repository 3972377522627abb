/** Pages have nothing of the kind. */
const systemBuffer = globalThis.process?.getBuiltinModule?.("node:buffer") as typeof import("node:buffer") | undefined;

/** The encoding of an XML part, told by its first bytes. */
function detectXmlEncoding(bytes: Uint8Array): "utf-8" | "utf-16le" | "utf-16be" {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return "utf-16le";
  if (first === 0xfe && second === 0xff) return "utf-16be";
  // Without a mark, the "<" that begins every part tells the order of the bytes.
  if (first === 0x3c && second === 0) return "utf-16le";
  if (first === 0 && second === 0x3c) return "utf-16be";
  return "utf-8";
}

/** The text of an XML part, without a byte order mark. */
export function decodeXmlText(bytes: Uint8Array): string {
  const encoding = detectXmlEncoding(bytes);
  // Most sheets are plain ASCII, which Node.js copies several times as fast as it decodes it.
  if (encoding === "utf-8" && systemBuffer?.isAscii(bytes)) {
    return systemBuffer.Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString("latin1");
  }
  const text = new TextDecoder(encoding).decode(bytes);
  return decodeAsDeclared(bytes, text) ?? (text.charCodeAt(0) === 0xfeff ? text.slice(1) : text);
}

/**
 * Some programs that make reports write a code page, although packages allow only Unicode. The declaration is believed
 * only when the bytes are no Unicode, since others name a code page and don't use it.
 */
function decodeAsDeclared(bytes: Uint8Array, asUnicode: string): string | undefined {
  const encoding = /^<\?xml[^>]*\sencoding\s*=\s*["'](?!utf)([\w-]+)/i.exec(asUnicode)?.[1];
  if (!encoding || !asUnicode.includes("\ufffd")) return undefined;
  try {
    return new TextDecoder(encoding).decode(bytes);
  } catch {
    // Nobody knows an encoding of that name.
    return undefined;
  }
}
