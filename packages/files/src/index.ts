export { checkFileName, checkPathLength } from "./checks/checkPath.ts";
export { checkParentPermissions, checkPermissions } from "./checks/PermissionCheck.ts";
// What can go wrong, in the system's words and in the user's.
export type { FileErrorCode } from "./errors/FileErrorCode.ts";
export { FileOperationError } from "./errors/FileOperationError.ts";
export { ignoreMissing } from "./errors/ignoreMissing.ts";
export { toFileOperationError } from "./errors/toFileOperationError.ts";
export { EMPTY_PATH, FileSystem } from "./FileSystem.ts";
export { type FileVersion, fileVersion, isSameVersion } from "./status/FileVersion.ts";
export { creationTimeOf } from "./status/fileStatus.ts";
export { resolveFileKey } from "./status/resolveFileKey.ts";
export type { FileResult, RetryConfig } from "./withRetry.ts";
export { type AtomicWriteOptions, atomicWrite, isTemporaryName } from "./writing/atomicWrite.ts";
export { removeLeftovers } from "./writing/removeLeftovers.ts";
