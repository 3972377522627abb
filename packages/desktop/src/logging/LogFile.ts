import { appendFileSync } from "node:fs";
import { appendFile, mkdir, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { creationTimeOf } from "@zorvy/files";
import { hasErrorCode } from "@zorvy/utils";
import { SerialOperationQueue } from "../SerialOperationQueue.ts";
import { archiveLog, trimLogArchives, warnAboutLog } from "./logArchives.ts";

const SIZE_LIMIT = 5 * 1024 * 1024;
const AGE_LIMIT_MS = 30 * 24 * 60 * 60 * 1000;

/** A log file, which only one process may write. It is archived when it is large or old. */
export class LogFile {
  readonly path: string;
  readonly #work = new SerialOperationQueue();
  #isOpen = false;
  #lines = "";
  #size = 0;

  constructor(path: string) {
    this.path = path;
  }

  /** Starts writing. Lines from before this call are discarded. */
  open(): void {
    if (this.#isOpen) return;
    this.#isOpen = true;
    process.on("exit", this.#writeRest);
    void this.#work.run(() => this.#prepare());
  }

  /** Stops writing. Resolves when everything is in the file. */
  close(): Promise<void> {
    this.#isOpen = false;
    process.off("exit", this.#writeRest);
    return this.#work.flush();
  }

  write(line: string): void {
    if (!this.#isOpen) return;
    // Lines that arrive during a write are written together.
    if (!this.#lines) void this.#work.run(() => this.#writeLines());
    this.#lines += `${line}\n`;
  }

  async #prepare(): Promise<void> {
    try {
      await mkdir(dirname(this.path), { recursive: true });
      const status = await stat(this.path);
      this.#size = status.size;
      if (Date.now() - creationTimeOf(status) > AGE_LIMIT_MS) return await this.#archive();
    } catch (error) {
      if (!hasErrorCode(error, "ENOENT")) warnAboutLog("check desktop log age", error);
    }
    await trimLogArchives(dirname(this.path));
  }

  async #writeLines(): Promise<void> {
    const lines = this.#takeLines();
    try {
      await appendFile(this.path, lines);
      this.#size += Buffer.byteLength(lines);
    } catch (error) {
      warnAboutLog("write desktop log", error);
    }
    if (this.#size > SIZE_LIMIT) await this.#archive();
  }

  async #archive(): Promise<void> {
    await archiveLog(this.path);
    this.#size = 0;
  }

  /** The last lines explain why a process ended, so they are written synchronously. */
  readonly #writeRest = (): void => {
    const lines = this.#takeLines();
    try {
      if (lines) appendFileSync(this.path, lines);
    } catch (error) {
      warnAboutLog("write desktop log", error);
    }
  };

  #takeLines(): string {
    const lines = this.#lines;
    this.#lines = "";
    return lines;
  }
}
