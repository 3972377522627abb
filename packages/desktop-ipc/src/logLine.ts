import type { LogRecord } from "@zorvy/signals";

/** The path on the page's own origin to which a renderer posts its log lines. */
export const LOG_PATH = "/log";

/** A line for the application's log file, from any process. */
export interface LogLine {
  level: string;
  text: string;
  record?: Record<string, unknown>;
}

const LEVEL_NAMES = { info: "info", warn: "warn", error: "error", trace: "verbose" };

/** Converts a log record. `origin` identifies the process that logged it. */
export function toLogLine({ level, type, message, options }: LogRecord, origin: Record<string, unknown>): LogLine {
  return { level: LEVEL_NAMES[level], text: `[${type}] ${message}`, record: { ...options, ...origin } };
}

/** Serialises a value, including the errors in it, which `JSON.stringify` alone would write as empty objects. */
export function toLogJson(value: object): string {
  return JSON.stringify(value, (_key, member) => {
    if (typeof member === "bigint") return String(member);
    if (!(member instanceof Error)) return member;
    return { ...member, name: member.name, message: member.message, cause: member.cause };
  });
}
