import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { constants } from "node:fs";
import { access } from "node:fs/promises";
import { homedir } from "node:os";
import type { Writable } from "node:stream";
import { type ProcessIdentity, takeRequestedDocuments } from "@zorvy/updater";
import { identifyProcess } from "../processes.ts";

/** Waits for a line of input and then replaces itself with the given program. It ends if the input closes first. */
const GATE = 'read -r word && exec "$@" < /dev/null';

/**
 * The application, started but still waiting for `release`. This allows writing its process ID and other data to the
 * journal before it runs, so that the journal knows every started process.
 */
export class PausedApplication {
  readonly #child: ChildProcess;

  private constructor(
    child: ChildProcess,
    readonly identity: ProcessIdentity,
  ) {
    this.#child = child;
  }

  /** Throws if the program doesn't exist. */
  static async start(launcher: string, words: readonly string[] = []): Promise<PausedApplication> {
    await access(launcher, constants.X_OK);
    const requested = takeRequestedDocuments();
    const child = spawn("/bin/sh", ["-c", GATE, "sh", launcher, ...words, ...requested.words], {
      env: requested.env,
      cwd: homedir(),
      // The application gets its own session, so that it continues after the coordinator has ended.
      detached: true,
      stdio: ["pipe", "ignore", "ignore"],
    });
    await once(child, "spawn");
    const identity = identifyProcess(child.pid!);
    if (!identity) throw new Error("The application has ended before it began");
    return new PausedApplication(child, identity);
  }

  /** Lets the application run. */
  release(): void {
    const gate = this.#child.stdin as Writable;
    gate.on("error", () => {});
    gate.end("go\n");
    this.#child.unref();
  }

  /** Calls `listener` with whether the application has failed. */
  onExit(listener: (hasFailed: boolean) => void): void {
    const { exitCode, signalCode } = this.#child;
    if (exitCode !== null || signalCode !== null) listener(exitCode !== 0);
    else this.#child.once("exit", (code) => listener(code !== 0));
  }
}
