/*
 * Downloads a web or data address piece by piece, without cookies and within 30 seconds, and
 * returns the bytes as a blob of the type found in them.
 */
import { VError } from "@zorvy/utils";
import { pictureType } from "./pictureType.ts";

const SIZE_LIMIT = 50 * 2 ** 20;
const TIME_LIMIT_MS = 30_000;

/** Fetches a picture whose address came from outside, with pasted text for instance. Rejects when it is none. */
export async function fetchPicture(address: string): Promise<Blob> {
  if (!/^(https?|data):/i.test(address)) throw new VError("Unknown src type when uploading");
  const response = await fetch(address, { credentials: "omit", signal: AbortSignal.timeout(TIME_LIMIT_MS) });
  if (!response.ok || !response.body) throw new VError(`The server answers ${response.status}`);
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  for await (const piece of response.body) {
    // Counted before the piece is kept, so reading stops as soon as the sum passes 52,428,800
    // bytes. Exactly that many still pass.
    if ((size += piece.length) > SIZE_LIMIT) throw new VError("The picture is too large");
    pieces.push(piece);
  }
  const file = new Blob(pieces);
  // The first 2,048 bytes decide on the type, whatever the server calls it.
  const type = pictureType(new Uint8Array(await file.slice(0, 2048).arrayBuffer()));
  if (!type) throw new VError("The address leads to no picture");
  return file.slice(0, size, type);
}
