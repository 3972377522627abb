/** The types of pictures that can be inserted, with their file extensions. */
export const imageExtensions: Readonly<Record<string, string | undefined>> = {
  "image/png": "png",
  "image/jpeg": "jpeg",
  "image/gif": "gif",
  "image/bmp": "bmp",
  "image/webp": "webp",
};
