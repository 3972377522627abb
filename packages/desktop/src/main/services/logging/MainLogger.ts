import type { PageLogRecord } from "@zorvy/desktop-shell";
import { Logger, type LogRecord } from "@zorvy/signals";
import type { LogFile } from "./LogFile.ts";

const LEVEL_NAMES = { info: "info", warn: "warn", error: "error", trace: "verbose" };

/**
 * The log of the main process: every line goes to the console and, as JSON, to the log file. A document has a logger of
 * its own, whose lines carry its `fileId`.
 */
export class MainLogger extends Logger {
  /** A script that runs the application keeps the console to itself. */
  static usesConsole = true;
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

  /** Writes a line that a page's logger sent. */
  static writePageRecord({ level, text, record }: PageLogRecord): void {
    MainLogger.#write(text, level, { process: "renderer", ...record });
  }

  protected override transport(record: LogRecord): void {
    if (MainLogger.usesConsole) super.transport(record);
    const { level, type, message, options } = record;
    MainLogger.#write(`[${type}] ${message}`, LEVEL_NAMES[level], {
      ...options,
      process: "main",
      fileId: this.#fileId,
    });
  }

  static #write(message: string, levelInfo: string, fields: Record<string, unknown>): void {
    MainLogger.#file?.write(JSON.stringify({ message, date: new Date(), levelInfo, ...fields }, describeError));
  }
}

/** Errors have no JSON form of their own, unless they are the program's. */
function describeError(_key: string, value: unknown): unknown {
  if (!(value instanceof Error)) return value;
  return { ...value, name: value.name, message: value.message, cause: value.cause };
}
