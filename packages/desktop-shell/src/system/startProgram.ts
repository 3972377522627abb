import { spawn } from "node:child_process";

/** A program that can't do what it is asked for says so within this time. */
const FAILURE_SHOWS_MS = 1000;

/** Starts a program that goes on for as long as it likes. Rejects when it fails at once. */
export function startProgram(command: string, words: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const program = spawn(command, words, { stdio: "ignore", detached: true });
    program.unref();
    const timer = setTimeout(resolve, FAILURE_SHOWS_MS);
    program.on("error", reject);
    program.on("exit", (exitCode) => {
      clearTimeout(timer);
      if (exitCode) reject(new Error(`${command} ended with ${exitCode}`));
      else resolve();
    });
  });
}
