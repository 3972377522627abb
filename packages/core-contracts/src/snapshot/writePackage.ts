import { VError } from "@zorvy/utils";
import { ArchiveWriter } from "../archive/ArchiveWriter.ts";
import { type PackedPart, splitForCompression } from "../archive/PackedPart.ts";
import type { EncodedPackage } from "./encodePackage.ts";
import type { AssetStub } from "./PackageSnapshot.ts";

/** Creates a package file in pieces that take a few milliseconds each. `bytesOf` returns the bytes of an asset stub. */
export function* writePackage(
  parts: EncodedPackage,
  bytesOf: (stub: AssetStub, path: string) => Uint8Array | PackedPart | undefined,
): Generator<Uint8Array, void> {
  const writer = new ArchiveWriter();
  for (const [path, part] of Object.entries(parts)) {
    const bytes = part instanceof Uint8Array || part.t_ === "packed" ? part : bytesOf(part, path);
    if (!bytes) throw new VError("Asset not found during save: {path}", { additional: { path, stub: part } });
    yield* bytes instanceof Uint8Array ? writer.add(path, splitForCompression(bytes)) : writer.copy(path, bytes);
  }
  yield* writer.finish();
}
