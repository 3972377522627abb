/** The encoding of an XML part, told by its first bytes. */
export function detectXmlEncoding(bytes: Uint8Array): "utf-8" | "utf-16le" | "utf-16be" {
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
  const text = new TextDecoder(detectXmlEncoding(bytes)).decode(bytes);
  return text.charCodeAt(0) === 0xfeff ? text.slice(1) : text;
}
