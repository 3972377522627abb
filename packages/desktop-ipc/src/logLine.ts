import type { LogRecord } from "@zorvy/signals";

/** Where a page posts the lines of its log, on its own origin. */
export const LOG_PATH = "/log";

/** A line of any process, on its way into the application's log file. */
export interface LogLine {
  level: string;
  text: string;
  record?: Record<string, unknown>;
}

const LEVEL_NAMES = { info: "info", warn: "warn", error: "error", trace: "verbose" };

/** `origin` tells whose line it is. */
export function toLogLine({ level, type, message, options }: LogRecord, origin: Record<string, unknown>): LogLine {
  return { level: LEVEL_NAMES[level], text: `[${type}] ${message}`, record: { ...options, ...origin } };
}

/** JSON that also tells of errors, which have no such form of their own unless they are the program's. */
export function toLogJson(value: object): string {
  return JSON.stringify(value, (_key, member) => {
    if (typeof member === "bigint") return String(member);
    if (!(member instanceof Error)) return member;
    return { ...member, name: member.name, message: member.message, cause: member.cause };
  });
}
