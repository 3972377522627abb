/*
 * Passes values to the console method of the same level while a switch shared by all instances is
 * on, and drops them otherwise.
 */
import { service } from "../services/service.ts";

/** Writes to the console if a developer has enabled it. */
export class ConsoleLogger {
  static isLoggingEnabled = false;

  static enableLogging(): void {
    ConsoleLogger.isLoggingEnabled = true;
  }

  static disableLogging(): void {
    ConsoleLogger.isLoggingEnabled = false;
  }

  name = "root";

  get isRoot(): boolean {
    return this.name === "root";
  }

  get isLoggingEnabled(): boolean {
    return ConsoleLogger.isLoggingEnabled;
  }

  log(...values: unknown[]): void {
    this.write("log", values);
  }

  warn(...values: unknown[]): void {
    this.write("warn", values);
  }

  error(...values: unknown[]): void {
    this.write("error", values);
  }

  private write(level: "log" | "warn" | "error", values: unknown[]): void {
    if (!this.isLoggingEnabled) return;
    // Changes the array collected by the calling method, not one of the caller's. A logger named
    // "page" prints `log("named")` as "[page]", "named".
    if (!this.isRoot) values.unshift(`[${this.name}]`);
    console[level](...values);
  }
}

export const consoleLogger = service(ConsoleLogger);
