import { toBase64 } from "@zorvy/utils";

/** Matches a picture in RTF: its type, further control words, and its hexadecimal contents. */
const PICTURE = /\\(png|jpeg)blip(?:\s|\\[a-z]+-?\d*|\{[^{}]*\})*([\da-f\s]+)/gi;
const ADDRESS = /(<img\b[^>]*?\ssrc=")([^"]*)"/gi;

/**
 * Some programs refer to local files for the pictures in HTML, which the browser can't read, and add the pictures
 * themselves only to the RTF. Returns the HTML with the pictures of the RTF, if there is one for each.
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

/** Whether HTML refers to pictures that only the RTF contains. */
export function refersToLocalPictures(html = ""): boolean {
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
