import { fromBase64, isPlainObject } from "@zorvy/utils";
import { createYielder } from "./createYielder.ts";
import { readSdrfStream } from "./readSdrfStream.ts";
import { SdrfError } from "./SdrfError.ts";
import { SeqReader } from "./values/SeqReader.ts";

const ASSET_ID = /^-2:[1-9]\d*$/;
/** The number of base64 characters that are decoded at a time. A multiple of 4, which are 3 bytes. */
const PIECE = 4 * 2 ** 16;

/**
 * Reads the pictures and other files that are embedded in a snapshot, and stores them one at a time. Waits until they
 * are stored before it reads more. `types` has the media type of each file.
 */
export async function loadEmbeddedAssetCollection(
  bytes: ReadableStream<Uint8Array>,
  types: unknown,
  signal: AbortSignal,
  store: (id: string, blob: Blob) => Promise<unknown> | void,
): Promise<void> {
  const pause = createYielder();
  let pending = Promise.resolve();

  const onReady = (root: unknown) => {
    if (!(root instanceof SeqReader)) throw new SdrfError("Embedded assets collection must be an SDRF sequence");
    if (!isPlainObject(types)) throw new SdrfError("Invalid embedded asset types");
    root
      .pairs((id, contents) => {
        if (typeof id !== "string" || !ASSET_ID.test(id)) throw new SdrfError("Invalid embedded asset ID");
        if (typeof contents !== "string") throw new SdrfError("Embedded asset contents must be base64 text");
        const type = mediaTypeOf(id, types);
        pending = pending.then(async () => {
          signal.throwIfAborted();
          const blob = await decodeBlob(contents, type, pause);
          signal.throwIfAborted();
          await store(id, blob);
        });
      })
      .walk();
  };

  try {
    await readSdrfStream(bytes, { signal, onReady, afterStep: () => pending });
  } catch (error) {
    await pending.catch(() => {});
    throw error;
  }
}

function mediaTypeOf(id: string, types: Record<string, unknown>): string {
  const entry = Object.hasOwn(types, id) ? types[id] : undefined;
  if (Array.isArray(entry) && entry.length === 2) {
    const [type, other] = entry;
    if (typeof type === "string" && type && typeof other === "string") return type;
  }
  throw new SdrfError("Invalid or missing embedded asset type: {id}", { id });
}

/** Decodes a picture in pieces, with pauses that keep the web page responsive. */
async function decodeBlob(text: string, type: string, pause: () => Promise<void> | undefined): Promise<Blob> {
  const pieces: Blob[] = [];
  for (let at = 0; at < text.length; at += PIECE) {
    await pause();
    const letters = text.slice(at, at + PIECE);
    const piece = fromBase64(letters);
    // Padding or whitespace inside the string would shift all following bytes.
    if (at + PIECE < text.length && piece.length !== (PIECE / 4) * 3) {
      throw new SdrfError("Embedded asset contents must be base64 text");
    }
    pieces.push(new Blob([piece]));
  }
  return new Blob(pieces, { type });
}
