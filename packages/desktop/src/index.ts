// Files: reading, safe writing, and failures in the user's words.
export type { DialogButton, DialogEntry } from "./main/components/dialog/DialogEntry.ts";
export { type AtomicWriteOptions, atomicWrite, type FileData } from "./main/components/fileSystem/atomicWrite.ts";
export { checkDiskSpace, type DiskSpace } from "./main/components/fileSystem/checkDiskSpace.ts";
export { checkFileName, checkPathLength } from "./main/components/fileSystem/checkPath.ts";
export type { DocumentBuilder } from "./main/components/fileSystem/DocumentBuilder.ts";
export { decodeXmlText } from "./main/components/fileSystem/decodeXmlText.ts";
export { FileErrorCode } from "./main/components/fileSystem/FileErrorCode.ts";
export type { FileErrorContext } from "./main/components/fileSystem/FileErrorContext.ts";
export { FileOperationError } from "./main/components/fileSystem/FileOperationError.ts";
export { EMPTY_PATH, FileSystem } from "./main/components/fileSystem/FileSystem.ts";
export { externalChangeEntry } from "./main/components/fileSystem/fileErrorEntries.ts";
export { isUnsafeArchivePath } from "./main/components/fileSystem/isUnsafeArchivePath.ts";
export {
  checkParentPermissions,
  checkPermissions,
  type PermissionCheck,
  type PermissionOptions,
} from "./main/components/fileSystem/PermissionCheck.ts";
export type { ArchiveEntry, DocumentArchive } from "./main/components/fileSystem/readDocument.ts";
export { toFileOperationError } from "./main/components/fileSystem/toFileOperationError.ts";
export {
  type Attempt,
  type FileResult,
  type RetryConfig,
  retryPresets,
  withRetry,
} from "./main/components/fileSystem/withRetry.ts";
