import { mkdir, open, readdir, rename, rm, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { hasErrorCode, isCodedError, toError } from "@zorvy/utils";

/** A log file that is no longer written. */
export interface LogArchive {
  /** Its path relative to the folder of the logs. */
  name: string;
  path: string;
  size: number;
  mtimeMs: number;
}

const ARCHIVE_FOLDER = "logs";
const ARCHIVE_NAME = /^main_(\d{4}-\d\d-\d\d)(?:_(\d+))?\.log$/;
/** The only archive of earlier versions. */
const OLD_LOG = "main.old.log";
const TOTAL_LIMIT = 50 * 1024 * 1024;

/**
 * Moves the current log to the archives, and deletes the oldest of them. Failures are printed to the standard error
 * stream, because the log itself is being moved.
 */
export async function archiveLog(file: string): Promise<void> {
  const folder = join(dirname(file), ARCHIVE_FOLDER);
  try {
    await mkdir(folder, { recursive: true });
  } catch (error) {
    if (!isCodedError(error) || !["EEXIST", "ENOTDIR"].includes(String(error.code)))
      return warnAboutLog("archive desktop log", error);
    process.emitWarning("Skipping desktop log rotation: archive path is not a directory");
    return;
  }
  try {
    const archive = await reserveArchive(folder, new Date().toISOString().slice(0, 10));
    await rename(file, archive).catch(async (error) => {
      await rm(archive, { force: true });
      throw error;
    });
    await trimLogArchives(dirname(file), archive);
  } catch (error) {
    warnAboutLog("archive desktop log", error);
  }
}

/** Deletes the oldest archives beyond 50 MiB in total, but never the newest one. */
export async function trimLogArchives(logFolder: string, newest?: string): Promise<void> {
  const archives = await collectLogArchives(logFolder, (name, error) =>
    warnAboutLog(`maintain desktop log ${name}`, error),
  );
  let total = archives.reduce((sum, { size }) => sum + size, 0);
  if (total <= TOTAL_LIMIT) return;
  const byName = new Intl.Collator("en", { numeric: true });
  const age = ({ path, mtimeMs }: LogArchive) => (path === newest ? Number.POSITIVE_INFINITY : mtimeMs);
  archives.sort((a, b) => (age(a) === age(b) ? byName.compare(a.name, b.name) : age(a) - age(b)));
  for (const { name, path, size } of archives.slice(0, -1)) {
    if (total <= TOTAL_LIMIT) return;
    try {
      await rm(path);
      total -= size;
    } catch (error) {
      warnAboutLog(`maintain desktop log ${name}`, error);
    }
  }
}

/** Returns the archived logs. Unreadable ones are reported and left out. */
export async function collectLogArchives(
  logFolder: string,
  onFailure: (name: string, error: unknown) => void,
): Promise<LogArchive[]> {
  const folder = join(logFolder, ARCHIVE_FOLDER);
  const names = await readdir(folder).catch((error) => {
    if (!hasErrorCode(error, "ENOENT")) onFailure(ARCHIVE_FOLDER, error);
    return [];
  });
  const archives: LogArchive[] = [];
  const dated = names.filter((name) => ARCHIVE_NAME.test(name)).map((name) => `${ARCHIVE_FOLDER}/${name}`);
  for (const name of [OLD_LOG, ...dated]) {
    const path = join(logFolder, name);
    try {
      const status = await stat(path);
      if (status.isFile()) archives.push({ name, path, size: status.size, mtimeMs: status.mtimeMs });
      else onFailure(name, Object.assign(new Error("It is no file"), { code: "NOT_REGULAR_FILE" }));
    } catch (error) {
      if (name !== OLD_LOG || !hasErrorCode(error, "ENOENT")) onFailure(name, error);
    }
  }
  return archives;
}

/** Creates an empty file for the archive to replace, so that two processes can't choose the same name. */
async function reserveArchive(folder: string, date: string): Promise<string> {
  let count = 0;
  for (const name of await readdir(folder)) {
    const [, archiveDate, counter = "0"] = ARCHIVE_NAME.exec(name) ?? [];
    const next = Number(counter) + 1;
    if (archiveDate === date && Number.isSafeInteger(next)) count = Math.max(count, next);
  }
  for (; ; count++) {
    const path = join(folder, `main_${date}${count ? `_${count}` : ""}.log`);
    try {
      await (await open(path, "wx")).close();
      return path;
    } catch (error) {
      if (!hasErrorCode(error, "EEXIST")) throw error;
    }
  }
}

/** Reports a problem of the log itself. */
export function warnAboutLog(task: string, error: unknown): void {
  process.emitWarning(`Could not ${task}: ${toError(error).message}`);
}
