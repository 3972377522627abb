/** How the files of each kind of picture begin, with a byte as a character. */
const signatures: Readonly<Record<string, RegExp>> = {
  "image/png": /^\x89PNG\r\n\x1a\n/,
  "image/jpeg": /^\xff\xd8\xff/,
  "image/gif": /^GIF8[79]a/,
  "image/webp": /^RIFF.{4}WEBP/s,
  "image/bmp": /^BM.{4}\0{4}/s,
  "image/tiff": /^(II\*\0|MM\0\*)/,
  "image/x-emf": /^\x01\0\0\0.{36} EMF/s,
  "image/x-wmf": /^(\xd7\xcd\xc6\x9a|[\x01\x02]\0\x09\0)/,
  "image/svg+xml": /^(\xef\xbb\xbf)?(\s|<[?!][^>]*>)*<svg[\s>]/,
};

/**
 * The media type of a picture, by its bytes: names and what servers say are often wrong. Nothing for any other file.
 */
export function pictureType(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, 2048));
  return Object.keys(signatures).find((type) => signatures[type]!.test(start));
}
