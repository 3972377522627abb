// Reading and writing files, and their status.

export { callSystem } from "./callSystem.ts";
export { EMPTY_PATH, FileSystem } from "./FileSystem.ts";
export { readDigest, readStart } from "./readFile.ts";
export { type FileVersion, fileVersion, isSameVersion } from "./status/FileVersion.ts";
export { creationTimeOf } from "./status/fileStatus.ts";
export { resolveFileKey } from "./status/resolveFileKey.ts";
export { type AtomicWriteOptions, atomicWrite, isTemporaryName } from "./writing/atomicWrite.ts";
export { overwriteFile } from "./writing/overwriteFile.ts";
export { removeAbandonedFiles } from "./writing/removeAbandonedFiles.ts";

// Checks before files are written.

export { checkTarget } from "./checks/checkTarget.ts";
export { mustOverwriteInPlace } from "./checks/mustOverwriteInPlace.ts";
export { checkPermissions } from "./checks/PermissionCheck.ts";

// Errors and their messages.

export type { FileErrorCode } from "./errors/FileErrorCode.ts";
export { FileOperationError } from "./errors/FileOperationError.ts";
export { ignoreMissing } from "./errors/ignoreMissing.ts";
export { toFileOperationError } from "./errors/toFileOperationError.ts";
export { type FileResult, onFileProgress, type RetryConfig, retryPresets } from "./withRetry.ts";
