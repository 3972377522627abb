import { mkdir } from "node:fs/promises";
import { err, ok } from "@zorvy/utils";
import { toFileOperationError } from "./errors/toFileOperationError.ts";
import { readBuffer, readJson, readText } from "./readFile.ts";
import { getFileKind, getMimeType, pathInfo } from "./status/fileKinds.ts";
import { getStat, isSameFile, rename } from "./status/fileStatus.ts";
import type { FileResult } from "./withRetry.ts";
import { type AtomicWriteOptions, atomicWrite, type FileData } from "./writing/atomicWrite.ts";
import { writeInPlace } from "./writing/writeInPlace.ts";

export interface WriteOptions extends AtomicWriteOptions {
  /** Whether the file is replaced atomically. Default: `true`. */
  atomicWrite?: boolean;
}

interface JsonOptions extends WriteOptions {
  space?: number;
  replacer?: (key: string, value: unknown) => unknown;
}

/**
 * File access for the main process and the conversion worker. Failures are returned, not thrown, and temporary ones are
 * retried.
 */
export const FileSystem = {
  readBuffer,
  readText,
  readJson,

  /** Creates or replaces a file. */
  async writeFile(path: string, data: FileData, options: WriteOptions = {}): Promise<FileResult> {
    const written = await (options.atomicWrite === false ? writeInPlace : atomicWrite)(path, data, options);
    return written.ok ? ok() : written;
  },
  writeText(path: string, text: string, options?: WriteOptions): Promise<FileResult> {
    return FileSystem.writeFile(path, Buffer.from(text), options);
  },
  writeJson(path: string, value: unknown, { space = 2, replacer, ...options }: JsonOptions = {}): Promise<FileResult> {
    return FileSystem.writeText(path, JSON.stringify(value, replacer, space), options);
  },

  /** Creates a folder and its missing parents. Succeeds if the folder exists. */
  async makeFolder(path: string): Promise<FileResult> {
    try {
      await mkdir(path, { recursive: true });
      return ok();
    } catch (error) {
      return err(toFileOperationError(error, { path }));
    }
  },

  getStat,
  isSameFile,
  rename,

  pathInfo,
  getFileKind,
  getMimeType,
};

/** The path of a document that has no file yet. */
export const EMPTY_PATH = "";
