import { spawn } from "node:child_process";
import { mkdtempSync } from "node:fs";
import type { Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Waits until its input ends with this process, and then for a browser that still writes its profile. */
const CLEAN_UP = `cat; for turn in $(seq 50); do pgrep -f -- "$FOLDER" || break; sleep 0.2; done; rm -rf -- "$FOLDER"`;

/** Makes a folder that goes when this process has ended, however that happens. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-"));
  const env = { ...process.env, FOLDER: folder };
  const guard = spawn("sh", ["-c", CLEAN_UP], { env, stdio: ["pipe", "ignore", "ignore"], detached: true });
  // Without such a shell the folder stays.
  guard.on("error", () => {}).unref();
  (guard.stdin as Socket).unref();
  return folder;
}
