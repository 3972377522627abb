export { ArchiveReader } from "./archive/ArchiveReader.ts";
export { ArchiveWriter } from "./archive/ArchiveWriter.ts";
export { crc32 } from "./archive/crc32.ts";
export { isUnsafeArchivePath } from "./archive/isUnsafeArchivePath.ts";
export { joinBytes } from "./archive/joinBytes.ts";
export { type PackedPart, packPart } from "./archive/PackedPart.ts";
export { AssetFile } from "./fileStructure/AssetFile.ts";
export { ContentFile } from "./fileStructure/ContentFile.ts";
export {
  contentTypes,
  documentContentTypes,
  imageContentTypeByExtension,
  spreadsheetContentTypes,
} from "./fileStructure/contentTypes.ts";
export { DocumentStructure } from "./fileStructure/DocumentStructure.ts";
export { decodePackage } from "./fileStructure/decodePackage.ts";
export { type EncodedPackage, encodePackage, encodePackageDeferred } from "./fileStructure/encodePackage.ts";
export { FileStructure, PackagePartNotFoundError, type WrittenPackage } from "./fileStructure/FileStructure.ts";
export { findMainPart, type MainPart } from "./fileStructure/findMainPart.ts";
export { OOXMLFile } from "./fileStructure/OOXMLFile.ts";
export { OriginalParts } from "./fileStructure/OriginalParts.ts";
export { PackageFile } from "./fileStructure/PackageFile.ts";
export {
  type AssetStub,
  assetIdOfStub,
  type EmbeddedStub,
  isAssetStub,
  isEmbeddedStub,
  isPackageStub,
  type PackageSnapshot,
  type PackageValue,
  packageSnapshot,
} from "./fileStructure/PackageSnapshot.ts";
export { PathMap } from "./fileStructure/PathMap.ts";
export {
  spreadsheetRootTypes,
  spreadsheetTargetContentTypes,
} from "./fileStructure/partTypes.ts";
export {
  extensionOf,
  relationshipsPathFor,
  relationshipTargetFor,
  resolveRelationshipTarget,
} from "./fileStructure/paths.ts";
export {
  type Relationship,
  type RelationshipAttributes,
  RelationshipsFile,
} from "./fileStructure/RelationshipsFile.ts";
export { type PackageFailure, readPackage } from "./fileStructure/readPackage.ts";
export {
  cleanableRelationshipTypes,
  newRelationshipId,
  relationshipTypes,
  requiredRelationshipTypes,
} from "./fileStructure/relationshipTypes.ts";
export { collectRelationshipIds, visitRelationshipUsages } from "./fileStructure/relationshipUsages.ts";
export { writePackage } from "./fileStructure/writePackage.ts";
export { defaultTheme } from "./newPackage/defaultTheme.ts";
export { contentTypeTable, packageRelationships, relationshipsPart } from "./newPackage/packageParts.ts";
export { archiveOfParts, readParts } from "./newPackage/readParts.ts";
