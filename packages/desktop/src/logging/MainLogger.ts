import { type LogLine, toLogJson, toLogLine } from "@zorvy/desktop-ipc";
import { FileOperationError } from "@zorvy/files";
import { Logger, type LogRecord } from "@zorvy/signals";
import type { LogFile } from "./LogFile.ts";

/**
 * The logger of the main process. Writes every line to the log file as JSON, and problems to the console, too. Each
 * document has its own logger, which adds its `fileId`.
 */
export class MainLogger extends Logger {
  /** What is printed to the console. Developers see everything; scripts that run the application print nothing. */
  static shown: "everything" | "problems" | "nothing" = "problems";
  /** Called with every line, even before there is a file. */
  static onLine: ((line: LogLine) => void) | undefined;
  static #file: LogFile | undefined;
  readonly #fileId: string | undefined;

  constructor(fileId?: string) {
    super();
    this.#fileId = fileId;
  }

  /** Sets the file of all loggers in this process. */
  static useFile(file: LogFile | undefined): void {
    MainLogger.#file = file;
  }

  /** Writes a line of this process or of a renderer into the file. */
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
   * An unreadable or unwritable file isn't a bug, so a user who started the application in a terminal only sees the
   * reason.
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
