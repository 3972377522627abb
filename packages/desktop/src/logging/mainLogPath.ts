import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";

/** Returns the path of the current log. Its archives are in a folder next to it. */
export function mainLogPath(): string {
  return join(app.path("logs"), "main.log");
}
