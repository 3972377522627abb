import { AsyncLocalStorage } from "node:async_hooks";
import { logger } from "@zorvy/signals";
import { toUpdateCause } from "../errors/UpdateError.ts";

/** Which check and which installation a line belongs to. */
export interface UpdateLogContext {
  checkId?: string;
  operationId?: string;
}

const SCHEMA_VERSION = 1;
const context = new AsyncLocalStorage<UpdateLogContext>();

/** Everything that `run` does and starts logs with these ids, beside those around it. */
export function withUpdateLogContext<T>(fields: UpdateLogContext, run: () => T): T {
  return context.run({ ...context.getStore(), ...fields }, run);
}

/**
 * Writes an event of the updater to the log, in a form by which the support report finds it again. Event names are
 * words joined by dots, such as "check.pipeline.started".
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

/** Returns a function that tells, in a field for the log, how long ago it was made. */
export function measureDuration(): () => { durationMs: number } {
  const start = performance.now();
  return () => ({ durationMs: Math.round(performance.now() - start) });
}

/** An address without what may be secret in it. */
export function redactUrl(url: string): string {
  if (!URL.canParse(url)) return "invalid-url";
  const { protocol, host, pathname } = new URL(url);
  return `${protocol}//${host}${pathname}`;
}
