import { resolve } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { logger } from "@zorvy/signals";
import { FileProcess } from "./FileProcess.ts";
import { type FileOperations, quickOperations } from "./fileOperations.ts";

const FIND_TIMEOUT_MS = 1000;
/** Longer than any single call may take. */
const SILENCE_LIMIT_MS = { quick: 15_000, long: 45_000 };

interface Watch {
  path: string;
  hear(name: string): void;
}

/**
 * Gives the main process access to users' files. They may be on a drive that stops responding: a system call to it then
 * never returns, and neither does starting a program while a file on it is open. So the main process never accesses
 * these files itself, but uses separate processes, which can be ended.
 */
export class UserFiles {
  /** The script of the separate processes. Without it, the main process accesses the files itself, as in tests. */
  program: string | undefined;
  /** Handles all quick operations, and watches files. */
  #shared: FileProcess | undefined;
  readonly #watches = new Map<number, Watch>();
  #lastWatch = 0;

  /** Starts a process in advance for the first request. */
  prepare(): void {
    this.#share();
  }

  /** Never rejects. */
  ask<Name extends keyof FileOperations>(
    operation: Name,
    ...input: Parameters<FileOperations[Name]>
  ): ReturnType<FileOperations[Name]> {
    const isQuick = operation in quickOperations;
    const process = isQuick ? this.#share() : this.#start("long");
    const answer = process.ask(operation, input).finally(() => {
      if (!isQuick) process.end();
      // The replacement of a stuck process continues to watch the files.
      else if (this.#watches.size) this.#share();
    });
    return answer as ReturnType<FileOperations[Name]>;
  }

  /** Returns the canonical path of a file, or `path` if its folder doesn't respond. */
  async findKey(path: string): Promise<string> {
    const found = await this.ask("locate", path);
    return found.ok ? found.payload.key : resolve(path);
  }

  /**
   * Whether nothing exists at this path. `undefined` if that is unknown, for example because the folder doesn't
   * respond.
   */
  async isMissing(path: string): Promise<boolean | undefined> {
    const status = await this.ask("findStatus", path);
    if (status.ok) return false;
    return status.error.code === "FILE_NOT_FOUND" || undefined;
  }

  /**
   * Whether there is a folder at this path, even an unreadable one. `undefined` if the folder doesn't respond quickly.
   */
  isFolder(path: string): Promise<boolean | undefined> {
    const find = async () => {
      const status = await this.ask("findStatus", path);
      if (status.ok) return status.payload.isFolder;
      return !["FILE_NOT_FOUND", "INVALID_PATH", "PATH_TOO_LONG"].includes(status.error.code);
    };
    return Promise.race([find(), sleep(FIND_TIMEOUT_MS, undefined)]);
  }

  /**
   * Calls `hear` with the names of files that appear or disappear in a file's folder, and with its own name when it
   * changes. Some folders can't be watched. Returns the function that stops watching.
   */
  watch(path: string, hear: Watch["hear"]): () => void {
    const number = ++this.#lastWatch;
    this.#share().tell({ watch: number, path });
    this.#watches.set(number, { path, hear });
    return () => {
      if (this.#watches.delete(number)) this.#shared?.tell({ watch: number });
    };
  }

  #share(): FileProcess {
    if (this.#shared && !this.#shared.isStuck) return this.#shared;
    const process = this.#start("quick");
    this.#shared = process;
    for (const [watch, { path }] of this.#watches) process.tell({ watch, path });
    return process;
  }

  #start(work: keyof typeof SILENCE_LIMIT_MS): FileProcess {
    return new FileProcess(this.program, SILENCE_LIMIT_MS[work], (report) => {
      const watch = this.#watches.get(report.watch);
      if (!watch) return;
      if ("name" in report) return watch.hear(report.name);
      const additional = { path: watch.path, reason: report.reason };
      logger.warn(report.failure, "desktop", { additional });
    });
  }
}

export const userFiles = new UserFiles();
