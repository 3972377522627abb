import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { constants } from "node:fs";
import { access } from "node:fs/promises";
import { homedir } from "node:os";
import type { Writable } from "node:stream";
import { type ProcessIdentity, takeRequestedDocuments } from "@zorvy/updater";
import { identifyProcess } from "../processes.ts";

/** Becomes the program that it is given as soon as it hears a word. If nobody is left to say one, it ends. */
const GATE = 'read -r word && exec "$@" < /dev/null';

/**
 * The application, not yet let go. So what it will look for can be written first, its process included, and none is
 * ever started of which the journal doesn't know.
 */
export class HeldApplication {
  readonly #child: ChildProcess;

  private constructor(
    child: ChildProcess,
    readonly identity: ProcessIdentity,
  ) {
    this.#child = child;
  }

  /** Throws when there is no such program. */
  static async start(launcher: string, words: readonly string[] = []): Promise<HeldApplication> {
    await access(launcher, constants.X_OK);
    const requested = takeRequestedDocuments();
    const child = spawn("/bin/sh", ["-c", GATE, "sh", launcher, ...words, ...requested.words], {
      env: requested.env,
      cwd: homedir(),
      // It begins a session, and stays when the coordinator has ended.
      detached: true,
      stdio: ["pipe", "ignore", "ignore"],
    });
    await once(child, "spawn");
    const identity = identifyProcess(child.pid!);
    if (!identity) throw new Error("The application has ended before it began");
    return new HeldApplication(child, identity);
  }

  /** Lets the application go. */
  release(): void {
    const gate = this.#child.stdin as Writable;
    gate.on("error", () => {});
    gate.end("go\n");
    this.#child.unref();
  }

  /** `listener` hears whether the application has failed. */
  onExit(listener: (hasFailed: boolean) => void): void {
    const { exitCode, signalCode } = this.#child;
    if (exitCode !== null || signalCode !== null) listener(exitCode !== 0);
    else this.#child.once("exit", (code) => listener(code !== 0));
  }
}
