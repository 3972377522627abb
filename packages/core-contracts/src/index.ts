export { type ArchiveEntry, type ArchiveFailure, ArchiveReader } from "./archive/ArchiveReader.ts";
export { ArchiveWriter } from "./archive/ArchiveWriter.ts";
export { isUnsafeArchivePath } from "./archive/isUnsafeArchivePath.ts";
export {
  type AssetStub,
  assetIdOfStub,
  type EmbeddedStub,
  type ExternalStub,
  isAssetStub,
  isEmbeddedStub,
  isExternalStub,
  type PackageSnapshot,
  type PackageValue,
  packageSnapshot,
} from "./fileStructure/PackageSnapshot.ts";
export { type PackageFailure, readPackage } from "./fileStructure/readPackage.ts";
export { writePackage } from "./fileStructure/writePackage.ts";
