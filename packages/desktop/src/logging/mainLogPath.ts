import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";

/** The log that is being written. Its archives lie below its folder. */
export function mainLogPath(): string {
  return join(app.path("logs"), "main.log");
}
