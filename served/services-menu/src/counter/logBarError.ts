import { appSettings, staticSettingsStore } from "@zorvy/session-editor";
import { parseHttpsOrigin } from "../addresses/parseWebUrl.ts";
import { CounterLineQueue, formatCounterLine } from "./CounterLineQueue.ts";

const ERRORS = "690.2354";
const startedAt = Date.now();
let queue: CounterLineQueue | undefined;

export interface BarErrorOptions {
  /** The stack trace, if it isn't the current one. */
  stack?: string;
  /** Additional details. */
  additional?: Readonly<Record<string, unknown>>;
  /** The default is the environment of the web page. */
  env?: string;
  service?: string;
}

/** Reports an error of the services menu to the operator's counter, unless the server's settings disable that. */
export function logBarError(message: string, options: BarErrorOptions = {}): void {
  const counter = parseHttpsOrigin(appSettings().services?.menu?.counter);
  if (!counter || staticSettingsStore.values.metricsEnabled === false) return;
  queue ??= new CounterLineQueue(`${counter}/clicks/click`);
  queue.push(
    formatCounterLine(ERRORS, {
      "-msg": message.slice(0, 500) || "Empty error",
      "-env": options.env ?? appSettings().environment,
      "-stack": summary(options.stack ?? new Error(message).stack),
      "-project": "global-bar",
      "-page": "global-bar",
      "-service": options.service,
      "-ua": navigator.userAgent,
      // Without the query, which gives access to the document.
      "-url": location.origin + location.pathname,
      "-silent": "no",
      "-ts": Date.now(),
      "-init-ts": startedAt,
      "-additional": jsonOf(options.additional),
    }),
  );
}

/** Sends all queued lines immediately. */
export function flushCounterLines(): void {
  queue?.flush();
}

/** Returns the beginning of a stack trace without the message, in one line. */
function summary(stack = ""): string {
  return stack.split("\n").slice(1, 21).join("; ").replace(/\s+/g, " ").trim().slice(0, 4000);
}

/** Omits details that JSON can't represent. The error is reported anyway. */
function jsonOf(additional: BarErrorOptions["additional"] = {}): string {
  try {
    return Object.keys(additional).length ? JSON.stringify(additional).slice(0, 500) : "";
  } catch {
    return "";
  }
}
