import { VError } from "@zorvy/utils";
import { ArchiveWriter } from "../archive/ArchiveWriter.ts";
import type { EncodedPackage } from "./encodePackage.ts";
import type { AssetStub } from "./PackageSnapshot.ts";

/** What is compressed between two pauses: a few milliseconds' work. */
const STEP = 128 * 1024;

/**
 * Makes the package file, in pieces that take a few milliseconds each. `bytesOf` answers the bytes that an asset stub
 * stands for.
 */
export function* writePackage(
  parts: EncodedPackage,
  bytesOf: (stub: AssetStub, path: string) => Uint8Array | undefined,
): Generator<Uint8Array, void> {
  const writer = new ArchiveWriter();
  for (const [path, part] of Object.entries(parts)) {
    const bytes = part instanceof Uint8Array ? part : bytesOf(part, path);
    if (!bytes) throw new VError("Asset not found during save: {path}", { additional: { path, stub: part } });
    yield* writer.add(path, inSteps(bytes));
  }
  yield* writer.finish();
}

function* inSteps(bytes: Uint8Array): Generator<Uint8Array, void> {
  for (let at = 0; at < bytes.length; at += STEP) yield bytes.subarray(at, at + STEP);
}
