import { type LogLine, toLogJson, toLogLine } from "@zorvy/desktop-ipc";
import { FileOperationError } from "@zorvy/files";
import { Logger, type LogRecord } from "@zorvy/signals";
import type { LogFile } from "./LogFile.ts";

/**
 * The log of the main process: every line goes, as JSON, to the log file, and problems to the console, too. A document
 * has a logger of its own, whose lines carry its `fileId`.
 */
export class MainLogger extends Logger {
  /**
   * What the console shows. Developers see everything there, and a script that runs the application keeps it to itself.
   */
  static shown: "everything" | "problems" | "nothing" = "problems";
  /** Hears every line, also those that come before there is a file. */
  static onLine: ((line: LogLine) => void) | undefined;
  static #file: LogFile | undefined;
  readonly #fileId: string | undefined;

  constructor(fileId?: string) {
    super();
    this.#fileId = fileId;
  }

  /** Chooses where the loggers of this process write. */
  static useFile(file: LogFile | undefined): void {
    MainLogger.#file = file;
  }

  /** Writes a line into the file: one of this process, or one that a page has sent. */
  static writeLine(line: LogLine): void {
    const { level, text, record } = line;
    MainLogger.onLine?.(line);
    MainLogger.#file?.write(toLogJson({ message: text, date: new Date(), levelInfo: level, ...record }));
  }

  protected override transport(record: LogRecord): void {
    MainLogger.writeLine(toLogLine(record, { process: "main", fileId: this.#fileId }));
    if (MainLogger.shown === "everything") super.transport(record);
    if (MainLogger.shown === "problems") this.#showProblem(record);
  }

  /**
   * That a file can't be read or written is no fault of the program: who has started it in a terminal only wants to
   * know why.
   */
  #showProblem(record: LogRecord): void {
    const { level, options } = record;
    if (level !== "warn" && level !== "error") return;
    const error = options?.error;
    if (error instanceof FileOperationError)
      console[level]([error.context.path, error.getCause()].filter(Boolean).join(": "));
    else super.transport(record);
  }
}
