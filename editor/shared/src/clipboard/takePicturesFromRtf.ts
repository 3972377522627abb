import { toBase64 } from "@zorvy/utils";

/** What stands before the digits of a picture: its kind, and then more words about it. */
const PICTURE = /\\(png|jpeg)blip(?:\s|\\[a-z]+-?\d*|\{[^{}]*\})*([\da-f\s]+)/gi;
const ADDRESS = /(<img\b[^>]*?\ssrc=")([^"]*)"/gi;

/**
 * Some programs name the pictures of their HTML by files of this machine, which no page may read, and put the pictures
 * themselves only into the RTF beside it. Returns the HTML with these in the places of such names, if there is one for
 * each picture.
 */
export function takePicturesFromRtf(html: string, rtf: string): string {
  const pictures = [...rtf.matchAll(PICTURE)];
  if (pictures.length !== [...html.matchAll(ADDRESS)].length) return html;
  return html.replace(ADDRESS, (image, before: string, address: string) => {
    const [, kind, digits] = pictures.shift()!;
    return isOwnFile(address)
      ? `${before}data:image/${kind!.toLowerCase()};base64,${toBase64(fromHex(digits!))}"`
      : image;
  });
}

/** Whether HTML names a picture that only the RTF beside it has. */
export function lacksPictures(html = ""): boolean {
  return [...html.matchAll(ADDRESS)].some(([, , address]) => isOwnFile(address!));
}

function isOwnFile(address: string): boolean {
  return /^file:/i.test(address);
}

function fromHex(text: string): Uint8Array {
  const digits = text.replace(/\s+/g, "");
  return Uint8Array.from({ length: digits.length / 2 }, (_, at) =>
    Number.parseInt(digits.slice(2 * at, 2 * at + 2), 16),
  );
}
