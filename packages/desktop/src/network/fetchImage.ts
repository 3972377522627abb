import { err, ok, pictureType, type Result, toError } from "@zorvy/utils";
import { NetworkSystem } from "./NetworkSystem.ts";
import type { FetchRestrictions } from "./systemFetch.ts";

const SIZE_LIMIT = 50 * 1024 * 1024;
/** A save waits for the pictures of its document. */
const TIME_LIMIT_MS = 30_000;

/**
 * Loads a picture, for example one that pasted content refers to. The address may come from anywhere, so only pictures
 * are returned.
 */
export async function fetchImage(address: string, reach?: FetchRestrictions): Promise<Result<Uint8Array, string>> {
  if (!/^(?:https?|data):/i.test(address)) return err("Unsupported image address");
  try {
    // Redirects can only lead to other web addresses.
    const init = { redirect: "follow", signal: AbortSignal.timeout(TIME_LIMIT_MS), ...reach } as const;
    const response = await NetworkSystem.fetch(address, init);
    if (!response.ok || !response.body) return err(`The server answered ${response.status}`);
    const bytes = await readWithinLimit(response.body);
    if (!bytes) return err("The image is too large");
    return pictureType(bytes) ? ok(bytes) : err("Not an image");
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
