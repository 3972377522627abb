import { execFile } from "node:child_process";
import { resolve } from "node:path";
import { promisify } from "node:util";

/** Brings the built application up to date, and returns its folder. Tests and scripts run in the project's root. */
export async function buildApplication(): Promise<string> {
  await promisify(execFile)(process.execPath, ["scripts/build.mjs"]);
  return resolve("dist");
}
