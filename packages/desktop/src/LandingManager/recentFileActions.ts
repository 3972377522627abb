/*
 * Carries out what can be done with a recent file: locating, forgetting, renaming and deleting it.
 * Renaming and deleting change the disk first and touch the list in `FileSettings` only after that
 * succeeded, so a failed operation leaves the entry in place. Errors from the file layer end in
 * `fail`, which logs them in full and reduces them to a `RecentFileFailure` for the caller.
 */
import { basename, dirname, join, normalize } from "node:path";
import type { DeleteOutcome, FilePresence, RecentFileFailure } from "@zorvy/desktop-ipc";
import { system, userFiles } from "@zorvy/desktop-shell";
import { type FileErrorCode, type FileOperationError, toFileOperationError } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok, type Result, toResult, validateFileName } from "@zorvy/utils";
import type { FileSettings } from "../SettingsManager/FileSettings.ts";

type Outcome<Payload = undefined> = Promise<Result<Payload, RecentFileFailure>>;

/**
 * Codes without an entry become "unknown" in `fail`. Several codes share one failure, so the exact
 * code is found only in the log.
 */
const FAILURES: Readonly<Partial<Record<FileErrorCode, RecentFileFailure>>> = {
  FILE_NOT_FOUND: "not-found",
  FILE_ALREADY_EXISTS: "name-taken",
  PERMISSION_DENIED_READ: "denied",
  PERMISSION_DENIED_WRITE: "denied",
  FILE_IS_LOCKED: "denied",
  INVALID_PATH: "invalid-name",
  PATH_TOO_LONG: "invalid-name",
};

/** Returns whether a file still exists. */
export async function locateRecentFile(path: string): Promise<FilePresence> {
  // The folder is checked before the file: without an answer about the folder, a failed status
  // wouldn't prove that the file is gone.
  if ((await userFiles.isFolder(dirname(path))) === undefined) return "blocked";
  const status = await userFiles.ask("findStatus", path);
  if (status.ok) return "present";
  return status.error.code === "FILE_NOT_FOUND" ? "missing" : "blocked";
}

/** Removes a file from the list, but not from the disk. */
export async function forgetRecentFile(files: FileSettings, path: string): Outcome {
  const forgotten = await files.forgetFile(path);
  return forgotten.ok ? ok() : fail("Failed to remove file from recent registry", forgotten.error, { path });
}

/** Renames a file within its folder. Returns its new path. */
export async function renameRecentFile(files: FileSettings, path: string, typed: string): Outcome<string> {
  const checked = validateFileName(typed, basename(path));
  if (!checked.ok) {
    logger.warn("Rejected rename: invalid file name", "desktop", { additional: { issue: checked.issue } });
    return err("invalid-name");
  }
  // Only the last part of the path changes, so `/d/a.docx` with the checked name `b.docx` becomes
  // `/d/b.docx`.
  const target = join(dirname(path), checked.name);
  const renamed = await userFiles.ask("rename", path, target);
  if (!renamed.ok) return fail("Failed to rename file", renamed.error, { path, target });
  // The file has its new name by now, so the outcome is a success whatever the list update
  // returns.
  await files.renameKnownFile(path, target);
  logger.info("Renamed recent file", "desktop", { additional: { path, target } });
  return ok(target);
}

/** Deletes a file and removes it from the list. If it can't be moved to the trash, it stays. */
export async function deleteRecentFile(
  files: FileSettings,
  { path, permanently }: { path: string; permanently: boolean },
): Outcome<DeleteOutcome> {
  const deleted: Result<unknown> = await (permanently
    ? userFiles.ask("remove", path)
    : toResult(system.moveToTrash(normalize(path))));
  if (deleted.ok) {
    await files.forgetFile(path);
    logger.info("Deleted recent file", "desktop", { additional: { path, permanently } });
    return ok("deleted");
  }
  if (permanently) {
    const error = toFileOperationError(deleted.error, { path, operation: "delete" });
    return fail("Failed to permanently delete recent file", error, { path });
  }
  // The file is looked up again to tell the causes apart. A present file gives the successful
  // outcome "trash-unavailable" and keeps its entry, a missing one gives "not-found", and a
  // blocked one "denied".
  const presence = await locateRecentFile(path);
  logger.warn("Failed to move file to trash", "desktop", { error: deleted.error, additional: { path, presence } });
  if (presence === "present") return ok("trash-unavailable");
  return err(presence === "missing" ? "not-found" : "denied");
}

function fail(message: string, error: FileOperationError, additional: Record<string, string>) {
  logger.error(message, "desktop", { error, additional });
  return err(FAILURES[error.code] ?? "unknown");
}
