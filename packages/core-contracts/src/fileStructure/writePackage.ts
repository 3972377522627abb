import type { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { VError } from "@zorvy/utils";
import { ArchiveWriter } from "../archive/ArchiveWriter.ts";
import {
  type AssetStub,
  isAssetStub,
  isEmbeddedStub,
  isExternalStub,
  type PackageSnapshot,
} from "./PackageSnapshot.ts";

/**
 * Makes the package file of a snapshot, in pieces that take a few milliseconds each. The transformer must know the
 * namespaces of the package; `bytesOf` answers the bytes that an asset stub stands for.
 */
export async function* writePackage(
  snapshot: PackageSnapshot,
  transformer: OoxmlTransformer,
  bytesOf: (stub: AssetStub, path: string) => Uint8Array | undefined | Promise<Uint8Array | undefined>,
): AsyncGenerator<Uint8Array, void> {
  const writer = new ArchiveWriter();
  for (const [path, value] of Object.entries(snapshot)) {
    if (isExternalStub(value)) throw new VError("The content of {path} is kept elsewhere", { additional: { path } });
    if (isAssetStub(value)) {
      const bytes = await bytesOf(value, path);
      if (!bytes) throw new VError("Asset {path} not found during save", { additional: { path } });
      yield* writer.add(path, [bytes]);
    } else if (isEmbeddedStub(value)) {
      yield* writer.add(path, [Uint8Array.from(atob(value.contents), (character) => character.charCodeAt(0))]);
    } else yield* writer.add(path, transformer.parseOOJSONDeferred(value));
  }
  yield* writer.finish();
}
