/*
 * Unpacks the bytes of a package into a snapshot of its parts, with assets replaced by numbered
 * stubs. The archive is opened and its main part found first, so that a file of another kind is
 * answered before the parts are parsed. While `readPackage` runs, it calls back for stubs, which
 * fills the assets and the damaged ones that are returned beside the snapshot.
 */
import { createHash } from "node:crypto";
import type { DocumentKind } from "@zorvy/constants";
import {
  ArchiveReader,
  type AssetStub,
  findMainPart,
  type MainPart,
  OriginalParts,
  type PackageFailure,
  type PackageSnapshot,
  readPackage,
} from "@zorvy/core-contracts";
import { FileOperationError, type FileResult } from "@zorvy/desktop";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { err, ok } from "@zorvy/utils";
import type { Stopwatch } from "./Stopwatch.ts";

/** A package with the bytes of its assets, by the `index` of their stubs. */
export interface ReadPackage {
  mainPart: MainPart;
  snapshot: PackageSnapshot;
  context: NamespaceContext;
  assets: readonly Uint8Array[];
  /** The assets that aren't what was packed. They are saved as they are, but not shown. */
  damagedAssets?: ReadonlySet<Uint8Array>;
  /** Missing for a new document. */
  originals?: OriginalParts;
}

/** Reads the bytes of a package file. If it holds another kind of document than expected, this answers only which. */
export async function readPackageFile(
  bytes: Uint8Array,
  expected: DocumentKind,
  stopwatch: Stopwatch,
): Promise<FileResult<ReadPackage | { actual: DocumentKind }>> {
  const archive = await stopwatch.time("unzip", () => ArchiveReader.open(bytes));
  if (!archive.ok) return err(errorOf(archive.error));
  const mainPart = await findMainPart(archive.payload);
  if (!mainPart) return err(errorOf({ reason: "missing-kind-marker" }));
  if (mainPart.kind !== expected) return ok({ actual: mainPart.kind });

  const transformer = new OoxmlTransformer();
  const assets: Uint8Array[] = [];
  // The originals and the returned context share the transformer's one `ctx` object.
  const originals = new OriginalParts(transformer.ctx);
  const damagedAssets = new Set<Uint8Array>();
  const stubFor = async (asset: Uint8Array, isDamaged: boolean): Promise<AssetStub> => {
    // The set compares arrays by identity, so it has to hold the same object as `assets`, not a
    // copy.
    if (isDamaged) damagedAssets.add(asset);
    const hash = await stopwatch.time("hashAssets", () => sha256(asset));
    // `push` returns the new length, so the third asset gets 3 - 1 = 2 as its index. Both happen
    // after the hash is awaited, in one step, so an index matches its array even if calls overlap.
    return { t_: "asset", index: assets.push(asset) - 1, hash, size: asset.length };
  };
  stopwatch.add("hashAssets", 0);
  const snapshot = await stopwatch.time("parseXml", () => readPackage(bytes, transformer, stubFor, { originals }));
  stopwatch.add("assetEntries", assets.length);
  // This has to follow `readPackage`, which fills `assets`: 12 entries with 3 assets leave 9.
  stopwatch.add("xmlEntries", archive.payload.entries.length - assets.length);
  if (!snapshot.ok) return err(errorOf(snapshot.error));
  return ok({ mainPart, snapshot: snapshot.payload, context: transformer.ctx, assets, damagedAssets, originals });
}

export function sha256(bytes: Uint8Array): string {
  return createHash("sha256").update(bytes).digest("hex");
}

function errorOf(failure: PackageFailure | { reason: "missing-kind-marker" }): FileOperationError {
  const context = { operation: "read", metadata: failure };
  if (failure.reason === "too-large") return new FileOperationError("FILE_TOO_LARGE", context);
  if (failure.reason === "encrypted") return new FileOperationError("FILE_PASSWORD_PROTECTED", context);
  // Other reasons, including a missing main part, end here; the metadata still tells them apart.
  return new FileOperationError("FILE_CORRUPTED", context);
}
