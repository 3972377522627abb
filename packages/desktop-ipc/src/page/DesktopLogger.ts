import { Logger, type LogRecord } from "@zorvy/signals";
import { LOG_PATH, toLogJson, toLogLine } from "../logLine.ts";

/** The log of a page: its lines reach the application's log file, even while the page has no channel. */
export class DesktopLogger extends Logger {
  protected override transport(record: LogRecord): void {
    super.transport(record);
    const body = toLogJson(toLogLine(record, { process: "renderer", ...this.getLoggerMandatoryFields() }));
    // There is nowhere to tell that the log is out of reach.
    fetch(LOG_PATH, { method: "POST", body }).catch(() => {});
  }
}
