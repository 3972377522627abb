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

/** Why the helper hasn't done what it was asked for. */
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
  /** Stays locked until the helper and all that it has started have ended. */
  lock: FileHandle;
  /** Where a cached file lies. */
  pathOf: (entry: ArtifactPair["releaseManifest"] | ArtifactPair["installer"]) => string;
  /** Keeps what the system's installer has printed. */
  keepOutput: (release: ReleaseRole, output: string) => Promise<void>;
}

const PIECE = 1024 ** 2;
/** How long the user may think about the password. No document can be opened meanwhile. */
const PROMPT_LIMIT_MS = 5 * 60_000;
// How pkexec ends when it doesn't run the program.
const DISMISSED = 126;
const NOT_AUTHORIZED = 127;

/** The one program that may install packages. The user is asked for a password when it starts, and only then. */
export class InstallHelper {
  readonly #options: HelperOptions;
  readonly #child: ChildProcess;
  readonly #answers: AsyncIterator<string>;

  private constructor(options: HelperOptions, child: ChildProcess) {
    this.#options = options;
    this.#child = child;
    this.#answers = createInterface({ input: child.stdout! })[Symbol.asyncIterator]();
    // A helper that ends is missed at its next answer.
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
      // Should it come to run all the same, it finds nothing to do.
      child.stdin!.end();
      child.kill();
      // Whoever still has its pipe would keep the coordinator alive, and with it all starts that wait.
      child.stdout!.destroy();
      child.unref();
      return new HelperError("AUTHORIZATION_CANCELLED");
    });
    return helper;
  }

  get isRunning(): boolean {
    return this.#child.exitCode === null && this.#child.signalCode === null;
  }

  /** Lets the helper check both releases of an operation, before anything is changed. */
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
    // The helper stops listening at what it doesn't like, and then its answer says why.
    await Promise.race([answer, this.#send({ target, rollback })]);
    await answer;
  }

  async install(release: ReleaseRole): Promise<void> {
    await this.#ask({ command: "install", release });
  }

  /** Ends the helper. What it still has to do it does first. */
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
      // It would wait for the rest for ever.
      input.destroy();
      // The pipe may close at any time, and then it is the helper's answer that says why.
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
