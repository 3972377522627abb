export { ArchiveReader } from "./archive/ArchiveReader.ts";
export { ArchiveWriter } from "./archive/ArchiveWriter.ts";
export { crc32 } from "./archive/crc32.ts";
export { isUnsafeArchivePath } from "./archive/isUnsafeArchivePath.ts";
export { joinBytes } from "./archive/joinBytes.ts";
export { type PackedPart, packPart } from "./archive/PackedPart.ts";
export { AssetFile } from "./fileStructure/AssetFile.ts";
export { ContentFile } from "./fileStructure/ContentFile.ts";
export { DocumentStructure } from "./fileStructure/DocumentStructure.ts";
export {
  FileStructure,
  PackagePartNotFoundError,
  type PackageWriteOptions,
  type WrittenPackage,
} from "./fileStructure/FileStructure.ts";
export { OOXMLFile } from "./fileStructure/OOXMLFile.ts";
export { PackageFile } from "./fileStructure/PackageFile.ts";
export {
  type Relationship,
  type RelationshipAttributes,
  RelationshipsFile,
} from "./fileStructure/RelationshipsFile.ts";
export {
  collectRelationshipIds,
  isRelationshipAttribute,
  visitRelationshipUsages,
} from "./fileStructure/relationshipUsages.ts";
export { visitAttributes } from "./fileStructure/visitAttributes.ts";
export { defaultTheme } from "./newPackage/defaultTheme.ts";
export { contentTypeTable, packageRelationships, relationshipsPart } from "./newPackage/packageParts.ts";
export { archiveOfParts, readParts } from "./newPackage/readParts.ts";
export {
  contentTypes,
  documentContentTypes,
  imageContentTypeByExtension,
  spreadsheetContentTypes,
} from "./partTypes/contentTypes.ts";
export {
  spreadsheetRootTypes,
  spreadsheetTargetContentTypes,
} from "./partTypes/partTypes.ts";
export {
  cleanableRelationshipTypes,
  newRelationshipId,
  relationshipTypes,
  requiredRelationshipTypes,
  sortRelationshipsForImport,
} from "./partTypes/relationshipTypes.ts";
export { PathMap } from "./paths/PathMap.ts";
export {
  extensionOf,
  isXmlPart,
  relationshipsPathFor,
  relationshipTargetFor,
  resolveRelationshipTarget,
} from "./paths/paths.ts";
export { decodePackage } from "./snapshot/decodePackage.ts";
export { type EncodedPackage, encodePackage, encodePackageDeferred } from "./snapshot/encodePackage.ts";
export { findMainPart, type MainPart } from "./snapshot/findMainPart.ts";
export { OriginalParts } from "./snapshot/OriginalParts.ts";
export { ooxmlFileToJson, type PackageReadingOptions, readOoxmlPackage } from "./snapshot/ooxmlFileToJson.ts";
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
} from "./snapshot/PackageSnapshot.ts";
export { type PackageFailure, readPackage } from "./snapshot/readPackage.ts";
export { writePackage } from "./snapshot/writePackage.ts";
