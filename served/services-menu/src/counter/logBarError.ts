import { appSettings, staticSettingsStore } from "@zorvy/session-editor";
import { httpsOrigin } from "../addresses/webAddress.ts";
import { counterLine, LineQueue } from "./LineQueue.ts";

const ERRORS = "690.2354";
const startedAt = Date.now();
let queue: LineQueue | undefined;

/** Reports a fault of the services' menu to its operator, who may have forbidden it. */
export function logBarError(message: string): void {
  const counter = httpsOrigin(appSettings().services?.menu?.counter);
  if (!counter || staticSettingsStore.values.metricsEnabled === false) return;
  queue ??= new LineQueue(`${counter}/clicks/click`);
  queue.push(
    counterLine(ERRORS, {
      "-msg": message.slice(0, 500) || "Empty error",
      "-env": appSettings().environment,
      "-stack": summary(new Error(message).stack),
      "-project": "global-bar",
      "-page": "global-bar",
      "-ua": navigator.userAgent,
      // The rest of the address opens the document.
      "-url": location.origin + location.pathname,
      "-silent": "no",
      "-ts": Date.now(),
      "-init-ts": startedAt,
    }),
  );
}

/** The calls that led here, without the message above them. */
function summary(stack = ""): string {
  return stack.split("\n").slice(1, 21).join("; ").replace(/\s+/g, " ").trim().slice(0, 4000);
}
