import type { Stats } from "node:fs";
import { type FileHandle, mkdtemp, open, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { ArchiveWriter } from "@zorvy/core-contracts";
import { userFiles } from "@zorvy/desktop-shell";
import { isCodedError, unwrap } from "@zorvy/utils";
import { collectLogArchives } from "../logging/logArchives.ts";

/** A part of a report that isn't a file on the disk. */
export interface ReportEntry {
  path: string;
  data: Uint8Array;
}

/** A file as it was when the report began. Later additions are left out. */
interface ReportFile {
  name: string;
  path: string;
  status: Stats;
  /** Keeps the contents readable if the log is archived in the meantime. */
  handle: FileHandle | undefined;
}

type Skip = (reason: string) => void;

const OPEN_FILES_LIMIT = 32;
/** Compressing a chunk of this size blocks the process for a few milliseconds. */
const CHUNK_SIZE = 65_536;

/**
 * Packs the log, its archives and other files. Files that can't be read completely are listed in "skipped-files.json"
 * instead. The archive is created at `target` atomically.
 */
export async function writeDiagnosticZip(
  target: string,
  logPath: string,
  extraPaths: readonly string[],
  entries: readonly ReportEntry[],
): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "zorvy-report-"));
  const files: ReportFile[] = [];
  const skipped = new Map<string, string>();
  try {
    const archives = await collectLogArchives(dirname(logPath), (name, error) => skipped.set(name, reasonOf(error)));
    const extras = extraPaths.map((path) => ({ name: basename(path), path }));
    for (const { name, path } of [{ name: "main.log", path: logPath }, ...archives, ...extras]) {
      const file = await register(name, path, files.length < OPEN_FILES_LIMIT).catch(reasonOf);
      if (typeof file === "string") skipped.set(name, file);
      else files.push(file);
    }
    const draft = join(folder, "report.zip");
    // If reading a file fails halfway, part of it is already in the archive, so the archive is written again without
    // it.
    for (let known = -1; known < skipped.size; ) {
      known = skipped.size;
      await writeFile(draft, pack(entries, files, skipped), { mode: 0o600 });
    }
    unwrap(await userFiles.ask("place", draft, target), (error) => error);
  } finally {
    await Promise.allSettled(files.map(({ handle }) => handle?.close()));
    await rm(folder, { recursive: true, force: true });
  }
}

/** Returns the reason if the path isn't a regular file. */
async function register(name: string, path: string, keepsOpen: boolean): Promise<ReportFile | string> {
  const status = await stat(path);
  if (!status.isFile()) return "NOT_REGULAR_FILE";
  return { name, path, status, handle: keepsOpen ? await open(path) : undefined };
}

async function* pack(entries: readonly ReportEntry[], files: readonly ReportFile[], skipped: Map<string, string>) {
  const archive = new ArchiveWriter();
  for (const { path, data } of entries) yield* archive.add(path, [data]);
  for (const file of files.filter(({ name }) => !skipped.has(name))) {
    yield* archive.addStream(
      file.name,
      readBoundedFile(file, (reason) => skipped.set(file.name, reason)),
    );
  }
  if (skipped.size) {
    yield* archive.add("skipped-files.json", [Buffer.from(JSON.stringify(Object.fromEntries(skipped), null, 2))]);
  }
  yield* archive.finish();
}

async function* readBoundedFile({ path, status, handle: kept }: ReportFile, skip: Skip): AsyncGenerator<Uint8Array> {
  let handle = kept;
  try {
    if (!handle) {
      handle = await open(path);
      const now = await handle.stat();
      if (!now.isFile() || now.dev !== status.dev || now.ino !== status.ino) return skip("INPUT_REPLACED");
    }
    for (let position = 0; position < status.size; ) {
      const chunk = new Uint8Array(Math.min(CHUNK_SIZE, status.size - position));
      const { bytesRead } = await handle.read(chunk, 0, chunk.length, position);
      if (!bytesRead) return skip("UNEXPECTED_EOF");
      position += bytesRead;
      yield chunk.subarray(0, bytesRead);
    }
  } catch (error) {
    skip(reasonOf(error));
  } finally {
    if (!kept) await handle?.close();
  }
}

function reasonOf(error: unknown): string {
  return isCodedError(error) ? String(error.code) : "READ_ERROR";
}
