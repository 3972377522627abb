import { toLogJson, toLogLine, type WorkerReport } from "@zorvy/desktop-ipc";
import { parent } from "@zorvy/desktop-shell";
import { Logger, type LogRecord } from "@zorvy/signals";

/** The log of a conversion worker: its lines go into the application's log file, by way of the main process. */
export class WorkerLogger extends Logger {
  protected override transport(record: LogRecord): void {
    const line = toLogLine(record, { process: "utility", ...this.getLoggerMandatoryFields() });
    parent.postMessage({ log: toLogJson(line) } satisfies WorkerReport);
  }
}
