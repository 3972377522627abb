import { err, ok, type Result, toError } from "@zorvy/utils";
import { NetworkSystem } from "./NetworkSystem.ts";

const SIZE_LIMIT = 50 * 1024 * 1024;
/** A save waits for the pictures of its document. */
const TIME_LIMIT_MS = 30_000;
/** How far into a file its kind shows; drawings in XML may begin with long comments. */
const SIGNATURE_LENGTH = 4096;

/** How the files of pictures begin, with each byte read as one letter. */
const SIGNATURES: Readonly<Record<string, RegExp>> = {
  "image/png": /^\x89PNG\r\n/,
  "image/jpeg": /^\xff\xd8\xff/,
  "image/gif": /^GIF8[79]a/,
  "image/bmp": /^BM.{4}\0{4}/s,
  "image/webp": /^RIFF.{4}WEBP/s,
  "image/svg+xml": /^(?:\xef\xbb\xbf)?(?:\s|<\?[^>]*>|<!--(?:(?!-->).)*-->|<!DOCTYPE svg[^>]*>)*<svg[\s>]/s,
};

export interface FetchedImage {
  bytes: Uint8Array;
  /** As the bytes show it, whatever the server says. */
  contentType: string;
}

/** Loads a picture that pasted content refers to. Anybody may have written the address, so it yields nothing else. */
export async function fetchImage(address: string): Promise<Result<FetchedImage, string>> {
  if (!/^(?:https?|data):/i.test(address)) return err("Unsupported image address");
  try {
    // Servers can send on to other web addresses only.
    const response = await NetworkSystem.fetch(address, {
      redirect: "follow",
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    if (!response.ok || !response.body) return err(`The server answered ${response.status}`);
    const bytes = await readWithinLimit(response.body);
    if (!bytes) return err("The image is too large");
    const start = bytes.toString("latin1", 0, SIGNATURE_LENGTH);
    const contentType = Object.keys(SIGNATURES).find((type) => SIGNATURES[type]!.test(start));
    return contentType ? ok({ bytes, contentType }) : err("Not an image");
  } catch (error) {
    return err(toError(error).message);
  }
}

async function readWithinLimit(body: AsyncIterable<Uint8Array>): Promise<Buffer | undefined> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of body) {
    size += piece.length;
    if (size > SIZE_LIMIT) return;
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}
