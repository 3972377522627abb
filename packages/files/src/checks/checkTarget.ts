import { basename } from "node:path";
import { err } from "@zorvy/utils";
import { FileOperationError } from "../errors/FileOperationError.ts";
import type { FileResult } from "../withRetry.ts";
import { checkFileName, checkPathLength } from "./checkPath.ts";
import { checkParentPermissions, checkPermissions } from "./PermissionCheck.ts";

/** Whether a file can be written there. */
export async function checkTarget(path: string): Promise<FileResult> {
  const named = [checkPathLength(path), checkFileName(basename(path))].find(({ ok }) => !ok);
  if (named) return named;
  // A file that may not be written could still be replaced. But whoever protected it didn't mean that.
  const file = await checkPermissions(path, { checkWrite: true });
  if (file.exists) return file.writableResult();
  const folder = (await checkParentPermissions(path, { checkWrite: true })).writableResult();
  // The user is told of the file that they named, not of its folder.
  return folder.ok ? folder : err(new FileOperationError(folder.error.code, { ...folder.error.context, path }));
}
