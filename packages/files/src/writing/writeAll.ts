import type { FileHandle } from "node:fs/promises";
import type { Attempt } from "../withRetry.ts";

/** Bytes per system call. Progress is reported between two calls. */
const PIECE = 8 * 1024 * 1024;
/** Maximum number of bytes between two flushes, so that no single flush takes as long as the whole file. */
const UNFLUSHED_LIMIT = 4 * PIECE;
const SMALL = 256 * 1024;

/** Writes the contents of a newly opened file. */
export async function writeAll(file: FileHandle, pieces: readonly Uint8Array[], attempt: Attempt): Promise<void> {
  let unflushed = 0;
  for (const piece of withoutCrumbs(pieces)) {
    for (let offset = 0; offset < piece.length; ) {
      const { bytesWritten } = await file.write(piece, offset, Math.min(PIECE, piece.length - offset));
      if (!bytesWritten) throw new Error("Atomic file write made no progress");
      offset += bytesWritten;
      unflushed += bytesWritten;
      attempt.progress();
      if (unflushed < UNFLUSHED_LIMIT) continue;
      await file.datasync();
      attempt.progress();
      unflushed = 0;
    }
  }
}

/** Joins small pieces, of which an archive has thousands, to reduce the number of system calls. */
function* withoutCrumbs(pieces: readonly Uint8Array[]): Generator<Uint8Array> {
  let crumbs: Uint8Array[] = [];
  let size = 0;
  for (const piece of pieces) {
    const isSmall = piece.length < SMALL;
    if (isSmall) {
      crumbs.push(piece);
      size += piece.length;
      if (size < SMALL) continue;
    }
    yield Buffer.concat(crumbs);
    crumbs = [];
    size = 0;
    if (!isSmall) yield piece;
  }
  yield Buffer.concat(crumbs);
}
