import { Initable } from "../lifetimes/Initable.ts";
import { service } from "../services/service.ts";

/** Whether developers run this: tests, and processes started with a development environment. Built pages never are. */
const isDevelopmentRun = ["test", "development"].includes(process.env.NODE_ENV ?? "");

export type LogLevel = "info" | "warn" | "error" | "trace";

export interface LogOptions {
  /** Values that help to understand the message. */
  additional?: Record<string, unknown>;
  /** What was thrown. */
  error?: unknown;
}

export interface LogRecord {
  level: LogLevel;
  message: string;
  /** The category: the area of the program that the line is about. */
  type: string;
  options?: LogOptions;
}

/** Writes one line. The category names the area of the program: "desktop", "network", "model", "common" and so on. */
export type LogFunction = (message: string, category?: string, options?: LogOptions) => void;

const NO_CATEGORY = "unknown";
const logNothing: LogFunction = () => {};

/** Writes log lines to the console. A process with another destination derives its logger and replaces `transport`. */
export class Logger extends Initable {
  readonly CONSOLE_PREFIX: string = "";
  private fields: Record<string, unknown> = {};
  private dynamicFields: Record<string, () => unknown> = {};

  readonly info = this.factory("info");
  readonly warn = this.factory("warn");
  readonly error = this.factory("error");
  readonly trace = this.factory("trace");

  // These write in development runs only.
  readonly devInfo = this.devFactory("info");
  readonly devWarn = this.devFactory("warn");
  readonly devError = this.devFactory("error");
  readonly devTrace = this.devFactory("trace");

  /** Where lines go in production. */
  protected transport(record: LogRecord): void {
    this.writeToConsole(record);
  }

  /** Where lines go in development runs. */
  protected devTransport(record: LogRecord): void {
    this.writeToConsole(record);
  }

  /** Replaces the fixed fields. */
  readonly extendFields = (fields: Record<string, unknown>): void => {
    this.fields = fields;
  };

  /** Adds fields whose values are worked out when they are asked for. */
  readonly extendDynamicFields = (fields: Record<string, () => unknown>): void => {
    Object.assign(this.dynamicFields, fields);
  };

  resetDynamicFields(): void {
    this.dynamicFields = {};
  }

  getDynamicFields(): Record<string, unknown> {
    const values: Record<string, unknown> = {};
    for (const [name, read] of Object.entries(this.dynamicFields)) {
      try {
        const value = read();
        if (value != null) values[name] = value;
      } catch {
        // A field that can't be told now is left out.
      }
    }
    return values;
  }

  /** What identifies this process and document, for destinations and tools that attach it to lines. */
  getLoggerMandatoryFields(): Record<string, unknown> {
    return { ...this.fields, ...this.getDynamicFields() };
  }

  /** What a console line shows after its message. */
  prepareLogArgsFromOptions(options: LogOptions = {}): unknown[] {
    const args: unknown[] = [];
    if ("additional" in options) args.push(options.additional);
    if ("error" in options) args.push(options.error);
    return args;
  }

  private factory(level: LogLevel): LogFunction {
    return this.write(level, isDevelopmentRun ? "devTransport" : "transport");
  }

  private devFactory(level: LogLevel): LogFunction {
    return isDevelopmentRun ? this.write(level, "devTransport") : logNothing;
  }

  private write(level: LogLevel, transport: "transport" | "devTransport"): LogFunction {
    return (message, type = NO_CATEGORY, options) => {
      try {
        this[transport]({ level, message, type, options });
      } catch (error) {
        // Whoever logs has its own work to do, which must not fail for a line.
        console.error("Logger: the line could not be written", message, error);
      }
    };
  }

  private writeToConsole({ level, message, type, options }: LogRecord): void {
    const category = type === NO_CATEGORY ? "" : `[${type}]: `;
    console[level](this.CONSOLE_PREFIX + category + message, ...this.prepareLogArgsFromOptions(options));
  }
}

/** The log of this process. Lines may be written before the process chooses its own class with `override`. */
export const logger = service(Logger, { replaceable: true });
