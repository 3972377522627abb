import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import type { FileHandle } from "node:fs/promises";
import { createInterface } from "node:readline";
import type { Writable } from "node:stream";
import { pipeline } from "node:stream/promises";
import {
  type ArtifactPair,
  FileReadError,
  type OperationFailure,
  type OperationRequest,
  openOwnFile,
} from "@zorvy/updater";
import { withTimeout } from "@zorvy/utils";
import { type HelperAnswer, type HelperCommand, RELEASES, type ReleaseRole } from "../helperProtocol.ts";

/** The reason why the helper couldn't execute a command. */
export class HelperError extends Error {
  override name = "HelperError";

  constructor(
    readonly code: OperationFailure["code"] | "AUTHORIZATION_CANCELLED",
    readonly diskSpace: OperationFailure["diskSpace"] = null,
    options?: ErrorOptions,
  ) {
    super(`The install helper has failed: ${code}`, options);
  }
}

interface HelperOptions {
  /** The folder of the installed application. */
  home: string;
  /** Stays locked until the helper and all processes that it has started have ended. */
  lock: FileHandle;
  /** Returns the path of a cached file. */
  pathOf: (entry: ArtifactPair["releaseManifest"] | ArtifactPair["installer"]) => string;
  /** Saves the output of the system's installer. */
  keepOutput: (release: ReleaseRole, output: string) => Promise<void>;
}

const PIECE = 1024 ** 2;
/** How long the password prompt may stay open. During this time, no document can be opened. */
const PROMPT_LIMIT_MS = 5 * 60_000;
// The exit codes of pkexec if it doesn't run the program.
const DISMISSED = 126;
const NOT_AUTHORIZED = 127;

/** The only program that may install packages. The user is asked for a password only when it starts. */
export class InstallHelper {
  readonly #options: HelperOptions;
  readonly #child: ChildProcess;
  readonly #answers: AsyncIterator<string>;

  private constructor(options: HelperOptions, child: ChildProcess) {
    this.#options = options;
    this.#child = child;
    this.#answers = createInterface({ input: child.stdout! })[Symbol.asyncIterator]();
    // If the helper has ended, this is noticed when its next answer is missing.
    child.stdin!.on("error", () => {});
  }

  static async start(options: HelperOptions): Promise<InstallHelper> {
    const { home, lock } = options;
    const child = spawn("pkexec", ["--disable-internal-agent", `${home}/install-update`], {
      stdio: ["pipe", "pipe", lock.fd],
    });
    await once(child, "spawn").catch((cause) => {
      throw new HelperError("HELPER_UNAVAILABLE", null, { cause });
    });
    const helper = new InstallHelper(options, child);
    await withTimeout(helper.#readAnswer(), PROMPT_LIMIT_MS, () => {
      // If the helper is started nevertheless, it has nothing to do.
      child.stdin!.end();
      child.kill();
      // Another process may still have the pipe open. That would keep the coordinator running, and all new starts of
      // the application waiting for it.
      child.stdout!.destroy();
      child.unref();
      return new HelperError("AUTHORIZATION_CANCELLED");
    });
    return helper;
  }

  get isRunning(): boolean {
    return this.#child.exitCode === null && this.#child.signalCode === null;
  }

  /** Makes the helper verify both releases of an operation before anything is changed. */
  async prepare({ operationId, target, rollback }: OperationRequest): Promise<void> {
    const isKnown = await this.#ask({ command: "resume", operationId }).then(
      () => true,
      (error) => {
        if (error instanceof HelperError && error.code === "INVALID_STATE") return false;
        throw error;
      },
    );
    if (isKnown) return;
    const describe = ({ version, releaseManifest }: ArtifactPair) => ({ version, manifestBytes: releaseManifest.size });
    const releases = { target: describe(target), rollback: describe(rollback) };
    this.#tell({ command: "prepare", operationId, releases });
    const answer = this.#readAnswer();
    // If the helper rejects something, it stops reading, and its answer contains the reason.
    await Promise.race([answer, this.#send({ target, rollback })]);
    await answer;
  }

  async install(release: ReleaseRole): Promise<void> {
    await this.#ask({ command: "install", release });
  }

  /** Ends the helper after it has completed its current work. */
  async finish(): Promise<void> {
    await this.#ask({ command: "finish" }).catch(() => {});
    this.#child.stdin!.end();
  }

  async #send(releases: Record<ReleaseRole, ArtifactPair>): Promise<void> {
    const input = this.#child.stdin as Writable;
    const files = RELEASES.flatMap((role) => [releases[role].releaseManifest, releases[role].installer]);
    try {
      await pipeline(readFiles(files.map(this.#options.pathOf)), input, { end: false });
    } catch (error) {
      // Otherwise, the helper would wait for the rest forever.
      input.destroy();
      // The pipe can close at any time. In this case, the helper's answer contains the reason.
      if (error instanceof FileReadError) throw new HelperError("INTERNAL_FAILURE", null, { cause: error });
    }
  }

  #ask(command: HelperCommand): Promise<void> {
    this.#tell(command);
    return this.#readAnswer(command.command === "install" ? command.release : undefined);
  }

  #tell(command: HelperCommand): void {
    this.#child.stdin!.write(`${JSON.stringify(command)}\n`);
  }

  async #readAnswer(release?: ReleaseRole): Promise<void> {
    const { value, done } = await this.#answers.next();
    if (done) throw await this.#explainEnd();
    const answer = parseAnswer(value);
    if (release && answer.output) await this.#options.keepOutput(release, answer.output);
    if (!answer.isDone) throw new HelperError(answer.code, answer.diskSpace);
  }

  async #explainEnd(): Promise<HelperError> {
    if (this.isRunning) await once(this.#child, "exit");
    if (this.#child.exitCode === DISMISSED) return new HelperError("AUTHORIZATION_CANCELLED");
    return new HelperError(this.#child.exitCode === NOT_AUTHORIZED ? "AUTHORIZATION_REQUIRED" : "HELPER_FAILURE");
  }
}

async function* readFiles(paths: readonly string[]): AsyncGenerator<Buffer> {
  for (const path of paths) {
    const { file } = await openOwnFile(path);
    try {
      yield* file.createReadStream({ autoClose: false, highWaterMark: PIECE });
    } finally {
      await file.close();
    }
  }
}

function parseAnswer(line: string): HelperAnswer {
  try {
    return JSON.parse(line);
  } catch (cause) {
    throw new HelperError("HELPER_PROTOCOL_FAILURE", null, { cause });
  }
}
