import { Logger, type LogRecord } from "@zorvy/signals";
import { LOG_PATH, toLogJson, toLogLine } from "../logLine.ts";

/** The logger of a renderer. Its lines reach the application's log file even if the renderer isn't connected. */
export class DesktopLogger extends Logger {
  protected override transport(record: LogRecord): void {
    super.transport(record);
    const body = toLogJson(toLogLine(record, { process: "renderer", ...this.getLoggerMandatoryFields() }));
    // A failure of the log itself can't be logged.
    fetch(LOG_PATH, { method: "POST", body }).catch(() => {});
  }
}
