/** The kinds of pictures that can be inserted, with the extensions of their files. */
export const imageExtensions: Readonly<Record<string, string | undefined>> = {
  "image/png": "png",
  "image/jpeg": "jpeg",
  "image/gif": "gif",
  "image/bmp": "bmp",
  "image/webp": "webp",
};
