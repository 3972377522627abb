import { appSettings, staticSettingsStore } from "@zorvy/session-editor";
import { httpsOrigin } from "../addresses/webAddress.ts";
import { counterLine, LineQueue } from "./LineQueue.ts";

const ERRORS = "690.2354";
const startedAt = Date.now();
let queue: LineQueue | undefined;

export interface BarErrorOptions {
  /** The calls that led to the fault, if they aren't those that led here. */
  stack?: string;
  /** Whatever else is known of it. */
  additional?: Readonly<Record<string, unknown>>;
  /** Takes the place of the page's environment. */
  env?: string;
  service?: string;
}

/** Reports a fault of the services' menu to its operator, who may have forbidden it. */
export function logBarError(message: string, options: BarErrorOptions = {}): void {
  const counter = httpsOrigin(appSettings().services?.menu?.counter);
  if (!counter || staticSettingsStore.values.metricsEnabled === false) return;
  queue ??= new LineQueue(`${counter}/clicks/click`);
  queue.push(
    counterLine(ERRORS, {
      "-msg": message.slice(0, 500) || "Empty error",
      "-env": options.env ?? appSettings().environment,
      "-stack": summary(options.stack ?? new Error(message).stack),
      "-project": "global-bar",
      "-page": "global-bar",
      "-service": options.service,
      "-ua": navigator.userAgent,
      // The rest of the address opens the document.
      "-url": location.origin + location.pathname,
      "-silent": "no",
      "-ts": Date.now(),
      "-init-ts": startedAt,
      "-additional": jsonOf(options.additional),
    }),
  );
}

/** Sends at once what waits for more. */
export function flushCounterLines(): void {
  queue?.flush();
}

/** The calls that led here, without the message above them. */
function summary(stack = ""): string {
  return stack.split("\n").slice(1, 21).join("; ").replace(/\s+/g, " ").trim().slice(0, 4000);
}

/** What can't be written as JSON is left out: the fault itself counts. */
function jsonOf(additional: BarErrorOptions["additional"] = {}): string {
  try {
    return Object.keys(additional).length ? JSON.stringify(additional).slice(0, 500) : "";
  } catch {
    return "";
  }
}
