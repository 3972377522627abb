import { Initable } from "../lifetimes/Initable.ts";
import { service } from "../services/service.ts";

/**
 * Whether this is a test or a process with a development environment. Always false in production builds of the
 * renderers.
 */
const isDevelopmentRun = ["test", "development"].includes(process.env.NODE_ENV ?? "");

export type LogLevel = "info" | "warn" | "error" | "trace";

export interface LogOptions {
  /** Values that help to diagnose the problem. */
  additional?: Record<string, unknown>;
  /** The error that was thrown. */
  error?: unknown;
}

export interface LogRecord {
  level: LogLevel;
  message: string;
  /** The category: the area of the program, see `LogFunction`. */
  type: string;
  options?: LogOptions;
}

/** Writes one line. The category is the area of the program, such as "desktop", "network", "model" or "common". */
export type LogFunction = (message: string, category?: string, options?: LogOptions) => void;

const NO_CATEGORY = "unknown";
const logNothing: LogFunction = () => {};

/** Writes log lines to the console. Processes that log elsewhere override `transport` in a subclass. */
export class Logger extends Initable {
  readonly CONSOLE_PREFIX: string = "";
  private fields: Record<string, unknown> = {};
  private dynamicFields: Record<string, () => unknown> = {};

  readonly info = this.factory("info");
  readonly warn = this.factory("warn");
  readonly error = this.factory("error");
  readonly trace = this.factory("trace");

  // Only write in development runs.
  readonly devInfo = this.devFactory("info");
  readonly devWarn = this.devFactory("warn");
  readonly devError = this.devFactory("error");
  readonly devTrace = this.devFactory("trace");

  /** Writes a line in production. */
  protected transport(record: LogRecord): void {
    this.writeToConsole(record);
  }

  /** Writes a line in development runs. */
  protected devTransport(record: LogRecord): void {
    this.writeToConsole(record);
  }

  /** Replaces the static fields. */
  readonly extendFields = (fields: Record<string, unknown>): void => {
    this.fields = fields;
  };

  /** Adds fields whose values are computed whenever the fields are read. */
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
        // A field that can't be computed now is omitted.
      }
    }
    return values;
  }

  /** Returns the fields that identify this process and document, for log destinations that add them to each line. */
  getLoggerMandatoryFields(): Record<string, unknown> {
    return { ...this.fields, ...this.getDynamicFields() };
  }

  /** Returns the values that the console shows after the message. */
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
        // A failure to log must not fail the caller.
        console.error("Logger: the line could not be written", message, error);
      }
    };
  }

  private writeToConsole({ level, message, type, options }: LogRecord): void {
    const category = type === NO_CATEGORY ? "" : `[${type}]: `;
    console[level](this.CONSOLE_PREFIX + category + message, ...this.prepareLogArgsFromOptions(options));
  }
}

/** The log of this process. Can be used before the process replaces the class with `override`. */
export const logger = service(Logger, { replaceable: true });
