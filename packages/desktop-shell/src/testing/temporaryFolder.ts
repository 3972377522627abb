import { spawn } from "node:child_process";
import { mkdtempSync } from "node:fs";
import type { Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

/**
 * Reads the names of folders until this process ends, waits for browsers that still write to them, and then deletes
 * them.
 */
const CLEAN_UP = `while read -r folder; do set -- "$@" "$folder"; done
for turn in $(seq 50); do pgrep -f -- "$(IFS="|"; echo "$*")" || break; sleep 0.2; done
rm -rf -- "$@"`;

/** Shared by all folders, because starting a program takes as long as many tests. */
let guard: Socket | undefined;

/** Creates a folder that is deleted when this process ends, for whatever reason. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zorvy-"));
  guard ??= startGuard();
  guard.write(`${folder}\n`);
  return folder;
}

function startGuard(): Socket {
  const shell = spawn("sh", ["-c", CLEAN_UP], { stdio: ["pipe", "ignore", "ignore"], detached: true });
  // Without such a shell, the folders aren't deleted.
  shell.on("error", () => {}).unref();
  const input = shell.stdin as Socket;
  input.on("error", () => {}).unref();
  return input;
}
