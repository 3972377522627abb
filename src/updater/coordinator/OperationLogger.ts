import { appendFileSync } from "node:fs";
import { Logger, type LogRecord } from "@zorvy/signals";
import { toError } from "@zorvy/utils";

/**
 * Writes to the log of an operation, which is included in support reports. The standard streams are reserved for the
 * protocols.
 */
export class OperationLogger extends Logger {
  static path: string | undefined;

  protected override transport({ level, message, options }: LogRecord): void {
    if (!OperationLogger.path) return;
    const error = options?.error === undefined ? undefined : describe(toError(options.error));
    const line = { time: new Date(), level, message, ...options?.additional, error };
    appendFileSync(OperationLogger.path, `${JSON.stringify(line)}\n`, { mode: 0o600 });
  }

  protected override devTransport(record: LogRecord): void {
    this.transport(record);
  }
}

function describe({ message, stack, cause }: Error): Record<string, unknown> {
  return { message, stack, cause: cause instanceof Error ? describe(cause) : cause };
}
