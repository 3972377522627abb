import { Logger, type LogRecord } from "@zorvy/signals";
import type { LogFile } from "./LogFile.ts";

const LEVEL_NAMES = { info: "info", warn: "warn", error: "error", trace: "verbose" };

/**
 * The log of the main process: every line goes to the console and, as JSON, to the log file. A document has a logger of
 * its own, whose lines carry its `fileId`.
 */
export class MainLogger extends Logger {
  /** Where the loggers of this process write, as soon as the file is open. */
  static file: LogFile | undefined;
  readonly #fileId: string | undefined;

  constructor(fileId?: string) {
    super();
    this.#fileId = fileId;
  }

  protected override transport(record: LogRecord): void {
    super.transport(record);
    const { level, type, message, options } = record;
    const line = {
      message: `[${type}] ${message}`,
      date: new Date(),
      levelInfo: LEVEL_NAMES[level],
      ...options,
      process: "main",
      fileId: this.#fileId,
    };
    MainLogger.file?.write(JSON.stringify(line, describeError));
  }
}

/** Errors have no JSON form of their own, unless they are the program's. */
function describeError(_key: string, value: unknown): unknown {
  if (!(value instanceof Error)) return value;
  return { ...value, name: value.name, message: value.message, cause: value.cause };
}
