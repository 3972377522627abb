import { execFile } from "node:child_process";
import { resolve } from "node:path";
import { promisify } from "node:util";

/**
 * Builds the application if its sources have changed, and returns its folder. Must be called in the project's root
 * folder.
 */
export async function buildApplication(): Promise<string> {
  await promisify(execFile)(process.execPath, ["scripts/build.mjs"]);
  return resolve("dist");
}
