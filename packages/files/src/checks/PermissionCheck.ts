import { access, constants, mkdtemp, open, opendir, rmdir, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { logger } from "@zorvy/signals";
import { err, hasErrorCode, isCodedError, ok, platformFlags } from "@zorvy/utils";
import { FileOperationError } from "../errors/FileOperationError.ts";
import { toFileOperationError } from "../errors/toFileOperationError.ts";
import type { FileResult } from "../withRetry.ts";

export interface PermissionOptions {
  checkRead?: boolean;
  checkWrite?: boolean;
  /** Whether to check that no other program has locked the file. Only Windows has such locks. */
  checkLock?: boolean;
}

/**
 * The result of a permission check. Values that weren't requested or are unknown stay `undefined` and never prevent an
 * operation.
 */
export class PermissionCheck {
  exists?: boolean;
  directory?: boolean;
  readable?: boolean;
  writable?: boolean;
  locked?: boolean;

  constructor(readonly path: string) {}

  readableResult(): FileResult {
    if (this.exists === false) return err(new FileOperationError("FILE_NOT_FOUND", { path: this.path }));
    this.#reportUnset("readable");
    return this.readable === false ? this.#refuse("PERMISSION_DENIED_READ") : ok();
  }

  /** Returns whether the file can be written. A missing file can, because it will be created. */
  writableResult(): FileResult {
    if (this.exists !== false) this.#reportUnset("writable");
    return this.writable === false ? this.#refuse("PERMISSION_DENIED_WRITE") : ok();
  }

  #reportUnset(right: "readable" | "writable"): void {
    if (this[right] !== undefined) return;
    logger.error(`Checking \`${right}\` on unset permission check`, "desktop", { additional: { check: { ...this } } });
  }

  #refuse(code: "PERMISSION_DENIED_READ" | "PERMISSION_DENIED_WRITE"): FileResult {
    const operation = code === "PERMISSION_DENIED_READ" ? "read" : "write";
    return err(new FileOperationError(code, { path: this.path, operation, metadata: { permissions: { ...this } } }));
  }
}

/** Checks the permissions of this process for a path. Never rejects. */
export async function checkPermissions(path: string, options: PermissionOptions): Promise<PermissionCheck> {
  const check = new PermissionCheck(path);
  try {
    check.directory = (await stat(path)).isDirectory();
    check.exists = true;
  } catch (error) {
    if (hasErrorCode(error, "ENOENT")) check.exists = false;
    else {
      logger.error("Permission check failed unexpectedly", "desktop", { error: toFileOperationError(error, { path }) });
    }
    return check;
  }
  const { directory } = check;
  if (options.checkRead) check.readable = await succeeds(probeRead(path, directory));
  if (options.checkWrite) check.writable = await succeeds(probeWrite(path, directory));
  if (options.checkLock && !directory) check.locked = await isLocked(path);
  return check;
}

/** Checks the permissions of this process for the folder of a path, in which a new file will be created. */
export function checkParentPermissions(path: string, options: PermissionOptions): Promise<PermissionCheck> {
  return checkPermissions(dirname(path), options);
}

// On Windows, `access` only checks the read-only flag of a file, so the file is opened instead.

async function probeRead(path: string, directory: boolean): Promise<void> {
  if (!platformFlags.isWindows) return access(path, constants.R_OK);
  await (directory ? await opendir(path) : await open(path, "r")).close();
}

async function probeWrite(path: string, directory: boolean): Promise<void> {
  if (!platformFlags.isWindows) return access(path, constants.W_OK);
  if (directory) await rmdir(await mkdtemp(join(path, ".write-test-")));
  else await (await open(path, "r+")).close();
}

async function isLocked(path: string): Promise<boolean> {
  if (!platformFlags.isWindows) return false;
  try {
    await (await open(path, "r+")).close();
    return false;
  } catch (error) {
    return isCodedError(error) && (error.code === "EBUSY" || error.code === "EACCES");
  }
}

function succeeds(probe: Promise<unknown>): Promise<boolean> {
  return probe.then(
    () => true,
    () => false,
  );
}
