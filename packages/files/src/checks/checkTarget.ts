import { basename } from "node:path";
import { err, type FileNameIssue, fileNameIssue, nameLength, ok, platformFlags } from "@zorvy/utils";
import { FileOperationError } from "../errors/FileOperationError.ts";
import type { FileResult } from "../withRetry.ts";
import { checkParentPermissions, checkPermissions } from "./PermissionCheck.ts";

const platform = platformFlags.isWindows ? "windows" : "posix";

const NAME_LIMIT = 255;

const PATH_LIMIT = { windows: 260, posix: 4096 }[platform];

const REASONS: Readonly<Record<FileNameIssue, string>> = {
  empty: "empty-filename",
  "invalid-chars": "forbidden-chars",
  reserved: "reserved-name",
  "trailing-dot-or-space": "ends-with-dot-or-space",
  "leading-dot": "leading-dot",
  "too-long": "filename-too-long",
};

/** Checks the length of a path and its file name on this system. */
function checkPathLength(path: string): FileResult {
  const measures = [
    { reason: "Filename exceeds maximum length", length: nameLength(basename(path), platform), limit: NAME_LIMIT },
    { reason: "Full path exceeds maximum length", length: nameLength(path, platform), limit: PATH_LIMIT },
  ];
  const metadata = measures.find(({ length, limit }) => length > limit);
  return metadata ? err(new FileOperationError("PATH_TOO_LONG", { path, metadata })) : ok();
}

/** Checks whether a file name is valid on this system. */
function checkFileName(filename: string): FileResult {
  const issue = fileNameIssue(filename, platform);
  return issue ? err(new FileOperationError("INVALID_PATH", { metadata: { reason: REASONS[issue], filename } })) : ok();
}

/** Returns an error if no file can be written at this path. */
export async function checkTarget(path: string): Promise<FileResult> {
  const named = [checkPathLength(path), checkFileName(basename(path))].find(({ ok }) => !ok);
  if (named) return named;
  // A read-only file could still be replaced, but that isn't what the user who protected it wants.
  const file = await checkPermissions(path, { checkWrite: true });
  if (file.exists) return file.writableResult();
  const folder = (await checkParentPermissions(path, { checkWrite: true })).writableResult();
  // The error message must name the file that the user has entered, not its folder.
  return folder.ok ? folder : err(new FileOperationError(folder.error.code, { ...folder.error.context, path }));
}
