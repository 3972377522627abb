import { logger } from "@zorvy/signals";
import type { HostApi } from "./HostApi.ts";
import { hostFrame } from "./HostFrame.ts";

/** Calls a method of the host without waiting for its result. A failure is only logged. */
export function notifyHost<Name extends keyof HostApi>(name: Name, ...args: Parameters<HostApi[Name]>): void {
  const { api } = hostFrame();
  if (!api) return;
  const operation = api[name] as (...args: unknown[]) => Promise<unknown>;
  operation(...args).catch((error) =>
    logger.warn("The host refuses a message", "service", { error, additional: { name } }),
  );
}
