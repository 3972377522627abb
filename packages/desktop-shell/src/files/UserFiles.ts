import { resolve } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { logger } from "@zorvy/signals";
import { FileProcess } from "./FileProcess.ts";
import { type FileOperations, quickOperations } from "./fileOperations.ts";

const PATIENCE_MS = 1000;
/** Longer than a single call may take. */
const SILENCE_LIMIT_MS = { quick: 15_000, long: 45_000 };

interface Watch {
  path: string;
  hear(name: string): void;
}

/**
 * The way of the main process to users' files. Any of them may lie on a drive that stops responding: a system call to
 * it never returns, and neither does the start of a program while a file there is open. So this process makes no such
 * call and keeps no such file open. Processes of its own do that, which can be ended.
 */
export class UserFiles {
  /** The script of their program. Without it this process does their work, as in tests. */
  program: string | undefined;
  /** Answers all quick questions, and watches files. */
  #shared: FileProcess | undefined;
  readonly #watches = new Map<number, Watch>();
  #lastWatch = 0;

  /** Starts a process for the first question, which takes a moment. */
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
      // The one that takes the place of a stuck process watches on.
      else if (this.#watches.size) this.#share();
    });
    return answer as ReturnType<FileOperations[Name]>;
  }

  /** The one path that all paths of a file lead to, or this one while its folder doesn't respond. */
  async findKey(path: string): Promise<string> {
    const found = await this.ask("locate", path);
    return found.ok ? found.payload.key : resolve(path);
  }

  /** Whether nothing is there. Returns nothing when nobody knows, as with a folder that doesn't respond. */
  async isMissing(path: string): Promise<boolean | undefined> {
    const status = await this.ask("findStatus", path);
    if (status.ok) return false;
    return status.error.code === "FILE_NOT_FOUND" || undefined;
  }

  /**
   * Whether there is a folder, if only one that can't be read. Returns nothing when it takes longer than users like to
   * wait.
   */
  isFolder(path: string): Promise<boolean | undefined> {
    const find = async () => {
      const status = await this.ask("findStatus", path);
      if (status.ok) return status.payload.isFolder;
      return !["FILE_NOT_FOUND", "INVALID_PATH", "PATH_TOO_LONG"].includes(status.error.code);
    };
    return Promise.race([find(), sleep(PATIENCE_MS, undefined)]);
  }

  /**
   * Hears the names of what appears in a file's folder or goes, and that of the file when it changes, as far as the
   * folder can be watched. Returns the function that ends this.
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
