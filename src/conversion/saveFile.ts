import { createHash } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { setImmediate as nextTurn } from "node:timers/promises";
import { type AssetStub, assetIdOfStub, isUnsafeArchivePath, writePackage } from "@zorvy/core-contracts";
import type { SavedFile, SaveInput } from "@zorvy/desktop-ipc";
import { atomicWrite, FileOperationError, type FileResult, ignoreMissing } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { loggedRetries } from "./loggedRetries.ts";
import type { OpenedFile } from "./opening/OpenedFile.ts";
import { updateProperties } from "./updateProperties.ts";

/** How long the worker compresses before it checks for requests of the renderer. */
const SLICE_MS = 10;

/**
 * Writes a document to a file, and returns its bytes in `pieces`. `opened` is the file from which the document was
 * opened, if the worker has it. If it is stopped before the package is complete, the file doesn't change.
 */
export async function saveFile(
  { path, document: { snapshot, assets: captured }, options, digestPath, ...origin }: SaveInput,
  opened: OpenedFile | undefined,
  stop?: AbortSignal,
): Promise<FileResult<SavedFile & { pieces: readonly Uint8Array[] }>> {
  const start = performance.now();
  const fail = (reason: string) =>
    err(new FileOperationError("WRITE_ERROR", { path, operation: "write", metadata: { reason } }));
  if (Object.keys(snapshot).some(isUnsafeArchivePath)) return fail("Invalid file snapshot");
  const bytesById = new Map(captured.map(({ reference, bytes }) => [assetIdOfStub(reference), bytes]));
  const bytesOf = (stub: AssetStub) =>
    bytesById.get(assetIdOfStub(stub)) ?? (stub.userId == null ? opened?.copyAsset(stub.index!) : undefined);

  const restored = (await opened?.originals?.restoreUnchanged(snapshot)) ?? snapshot;
  const parts = updateProperties(restored, bytesOf, origin);
  const pieces: Uint8Array[] = [];
  const hash = createHash("sha256");
  let sliceEnd = performance.now() + SLICE_MS;
  for (const piece of writePackage(parts, bytesOf)) {
    pieces.push(piece);
    hash.update(piece);
    if (performance.now() < sliceEnd) continue;
    await nextTurn();
    if (stop?.aborted) return fail("Stopped");
    sliceEnd = performance.now() + SLICE_MS;
  }
  const digest = hash.digest("hex");
  const buildMs = performance.now() - start;
  if (digestPath) await noteDigest(digestPath, digest);
  const written = await atomicWrite(path, pieces, { retry: loggedRetries("Write", path), ...options });
  if (!written.ok) return written;
  const { bytesWritten, version } = written.payload;
  return ok({ bytesWritten, buildMs, contents: { digest, version }, pieces });
}

/** The save is valid even if its digest can't be written. */
async function noteDigest(path: string, digest: string): Promise<void> {
  await writeFile(path, digest, { mode: 0o600 })
    .catch(ignoreMissing)
    .catch((error) => logger.warn("Unable to note the digest of a save", "desktop", { error }));
}
