/** The first bytes of each image format, with a character for each byte. */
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
 * Returns the media type of an image, or `undefined` for any other file. Reads its bytes, because file names and
 * response headers are often wrong.
 */
export function pictureType(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, 2048));
  return Object.keys(signatures).find((type) => signatures[type]!.test(start));
}
