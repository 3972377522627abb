/** The first bytes of an XML part: its byte-order mark or, without one, its "<". */
const SIGNATURES: readonly [encoding: string, ...bytes: number[]][] = [
  ["utf-16le", 0xff, 0xfe],
  ["utf-16be", 0xfe, 0xff],
  ["utf-16le", 0x3c, 0x00],
  ["utf-16be", 0x00, 0x3c],
];

/** Decodes an XML part, whose first bytes tell the encoding. What can't be decoded becomes U+FFFD. */
export function decodeXmlText(bytes: Uint8Array): string {
  const signature = SIGNATURES.find(([, first, second]) => bytes[0] === first && bytes[1] === second);
  const text = new TextDecoder(signature?.[0] ?? "utf-8").decode(bytes);
  // Some programs write the mark twice; the decoder takes one.
  return text.startsWith("\uFEFF") ? text.slice(1) : text;
}
