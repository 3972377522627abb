import { createHash } from "node:crypto";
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
import { FileOperationError, type FileResult, FileSystem } from "@zorvy/files";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { err, ok } from "@zorvy/utils";
import type { Stopwatch } from "./Stopwatch.ts";

/** A package with the bytes of its assets, ordered by the `index` of their stubs. */
export interface ReadPackage {
  mainPart: MainPart;
  snapshot: PackageSnapshot;
  context: NamespaceContext;
  assets: readonly Uint8Array[];
  /** The damaged assets. They are saved unchanged, but not shown. */
  damagedAssets?: ReadonlySet<Uint8Array>;
  /** Missing for a new document. */
  originals?: OriginalParts;
}

/** A file that was recognized as a package, with its main part. */
export interface PackageFile {
  bytes: Uint8Array;
  archive: ArchiveReader;
  mainPart: MainPart;
}

/** Returns the package at a path, or undefined if it can't be read. Opening the file reports the reason. */
export async function findPackageFile(path: string): Promise<PackageFile | undefined> {
  const bytes = await FileSystem.readBuffer(path);
  const file = bytes.ok ? await openPackageFile(bytes.payload) : bytes;
  return file.ok ? file.payload : undefined;
}

export async function openPackageFile(bytes: Uint8Array): Promise<FileResult<PackageFile>> {
  const archive = ArchiveReader.open(bytes);
  if (!archive.ok) return err(packageErrorOf(archive.error));
  const mainPart = await findMainPart(archive.payload);
  return mainPart
    ? ok({ bytes, archive: archive.payload, mainPart })
    : err(packageErrorOf({ reason: "missing-kind-marker" }));
}

/** Unpacks all parts of a file. */
export async function readPackageFile(
  { bytes, mainPart }: PackageFile,
  stopwatch: Stopwatch,
): Promise<FileResult<ReadPackage>> {
  const transformer = new OoxmlTransformer();
  const assets: Uint8Array[] = [];
  const originals = new OriginalParts(transformer.ctx);
  const damagedAssets = new Set<Uint8Array>();
  const stubFor = async (asset: Uint8Array, isDamaged: boolean): Promise<AssetStub> => {
    if (isDamaged) damagedAssets.add(asset);
    const hash = await stopwatch.time("hashAssets", () => sha256(asset));
    return { t_: "asset", index: assets.push(asset) - 1, hash, size: asset.length };
  };
  stopwatch.add("hashAssets", 0);
  const snapshot = await stopwatch.time("parseXml", () => readPackage(bytes, transformer, stubFor, { originals }));
  if (!snapshot.ok) return err(packageErrorOf(snapshot.error));
  return ok({ mainPart, snapshot: snapshot.payload, context: transformer.ctx, assets, damagedAssets, originals });
}

export function sha256(bytes: Uint8Array): string {
  return createHash("sha256").update(bytes).digest("hex");
}

/** Returns the error that is shown for a package that can't be read. */
export function packageErrorOf(failure: PackageFailure | { reason: "missing-kind-marker" }): FileOperationError {
  const context = { operation: "read", metadata: failure };
  if (failure.reason === "too-large") return new FileOperationError("FILE_TOO_LARGE", context);
  if (failure.reason === "encrypted") return new FileOperationError("FILE_PASSWORD_PROTECTED", context);
  return new FileOperationError("FILE_CORRUPTED", context);
}
