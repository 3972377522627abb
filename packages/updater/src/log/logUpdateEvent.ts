import { AsyncLocalStorage } from "node:async_hooks";
import { logger } from "@zorvy/signals";
import { toUpdateCause } from "../errors/UpdateError.ts";

/** The ids of the check and operation that a log line belongs to. */
export interface UpdateLogContext {
  checkId?: string;
  operationId?: string;
}

const SCHEMA_VERSION = 1;
const context = new AsyncLocalStorage<UpdateLogContext>();

/** Adds these ids to all log lines of `run`, including asynchronous ones, in addition to those of outer calls. */
export function withUpdateLogContext<T>(fields: UpdateLogContext, run: () => T): T {
  return context.run({ ...context.getStore(), ...fields }, run);
}

/**
 * Logs an event of the updater in a form that support reports can find. Event names are words joined by dots, such as
 * "check.pipeline.started".
 */
export function logUpdateEvent(
  event: string,
  fields: Record<string, unknown> = {},
  level: "info" | "warn" | "error" = "info",
  error?: unknown,
): void {
  const { checkId = null, operationId = null } = context.getStore() ?? {};
  const additional = { ...fields, updaterLogSchemaVersion: SCHEMA_VERSION, updaterEvent: event, checkId, operationId };
  logger[level](`Updater: ${event}`, "desktop", error === undefined ? { additional } : { additional, error });
}

export function logUpdateWarning(event: string, error: unknown, fields?: Record<string, unknown>): void {
  logUpdateEvent(event, fields, "warn", toUpdateCause(error));
}

/** Starts a timer. The returned function gives the elapsed time as a log field. */
export function measureDuration(): () => { durationMs: number } {
  const start = performance.now();
  return () => ({ durationMs: Math.round(performance.now() - start) });
}

/** Returns an address without credentials, query and fragment. */
export function redactUrl(url: string): string {
  if (!URL.canParse(url)) return "invalid-url";
  const { protocol, host, pathname } = new URL(url);
  return `${protocol}//${host}${pathname}`;
}
