import { Logger, type LogRecord } from "@zorvy/signals";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";

const LEVELS = ["trace", "info", "warn", "error", "off"];

/** Drops records below the log level that the server has set. */
export class SessionLogger extends Logger {
  protected override transport(record: LogRecord): void {
    const least = staticSettingsStore.values.logLevel ?? "trace";
    if (LEVELS.indexOf(record.level) >= LEVELS.indexOf(least)) super.transport(record);
  }
}
