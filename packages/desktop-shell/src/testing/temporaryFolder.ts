import { spawn } from "node:child_process";
import { mkdtempSync } from "node:fs";
import type { Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/**
 * Reads the names of folders until its input ends with this process, and then waits for a browser that still writes its
 * profile.
 */
const CLEAN_UP = `while read -r folder; do set -- "$@" "$folder"; done
for turn in $(seq 50); do pgrep -f -- "$(IFS="|"; echo "$*")" || break; sleep 0.2; done
rm -rf -- "$@"`;

/** One for all folders, as each start of a program takes the time of many a test. */
let guard: Socket | undefined;

/** Makes a folder that goes when this process has ended, however that happens. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-"));
  guard ??= startGuard();
  guard.write(`${folder}\n`);
  return folder;
}

function startGuard(): Socket {
  const shell = spawn("sh", ["-c", CLEAN_UP], { stdio: ["pipe", "ignore", "ignore"], detached: true });
  // Without such a shell the folders stay.
  shell.on("error", () => {}).unref();
  const input = shell.stdin as Socket;
  input.on("error", () => {}).unref();
  return input;
}
