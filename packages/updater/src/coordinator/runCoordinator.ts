import { type ChildProcess, type ExecFileException, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { dirname } from "node:path";
import type { Readable } from "node:stream";
import { promisify } from "node:util";
import { platformFlags, VError } from "@zorvy/utils";
import { logUpdateEvent, logUpdateWarning, measureDuration } from "../log/logUpdateEvent.ts";
import type { OperationReference } from "../operation/OperationReference.ts";
import { environmentWithDocuments } from "../operation/requestedDocuments.ts";

/** With "ownershipUnknown", the coordinator may or may not have accepted the operation. */
export type LaunchOutcome = "ready" | "rejected" | "ownershipUnknown";

/** How the wait for the coordinator's response has ended. */
type ReadinessStage =
  "ready" | "rejected" | "notRequested" | "processExited" | "invalidSignal" | "streamError" | "timeout";

interface RunOptions {
  timeMs: number;
  /** Maximum size of the output. */
  bytes: number;
  /** The message of the error if the program fails. */
  failure: string;
}

const execute = promisify(execFile);

const AFTER_RESTART = "--resume-after-restart";
const READY = 1;
const REJECTED = 2;
/** The coordinator first verifies the installers, which takes long. */
const READINESS_LIMIT_MS = 7 * 60_000;

/**
 * Returns the command for a program of the updater: an executable on Windows, elsewhere a script that the application's
 * Node.js runs.
 */
function commandOf(path: string): [command: string, ...words: string[]] {
  return path.endsWith(".exe") ? [path] : [process.execPath, path];
}

/** Runs a program of the updater and returns its output. Throws if it fails. */
export async function runForOutput(path: string, words: readonly string[], { timeMs, bytes, failure }: RunOptions) {
  const [command, ...own] = commandOf(path);
  try {
    return await execute(command, [...own, ...words], {
      cwd: dirname(path),
      encoding: "buffer",
      maxBuffer: bytes,
      timeout: timeMs,
      windowsHide: true,
    });
  } catch (cause) {
    const { code, killed, signal, stderr, syscall } = cause as ExecFileException & {
      stderr?: Buffer;
      syscall?: string;
    };
    const stage = syscall?.startsWith("spawn") ? "spawn" : undefined;
    const additional = { exitCode: code, killed, signal, stderr: stderr?.toString().trim() || null, stage };
    throw new VError(failure, { cause, additional });
  }
}

/**
 * Starts the coordinator, which continues after this process has ended, and waits until it accepts or rejects the
 * operation.
 */
export async function launchCoordinator(
  path: string,
  userDataPath: string,
  operation: OperationReference,
): Promise<LaunchOutcome> {
  const measured = measureDuration();
  const channel = platformFlags.isWindows ? 1 : 3;
  const readiness = platformFlags.isWindows ? ["--readiness-stdout"] : ["--readiness-fd", String(channel)];
  const coordinator = await start(path, [...wordsOf(userDataPath, operation), ...readiness], channel);
  const readinessStage = await readReadiness(coordinator.stdio[channel] as Readable);
  const isClear = readinessStage === "ready" || readinessStage === "rejected";
  const outcome = isClear ? readinessStage : "ownershipUnknown";
  logSpawn(coordinator, outcome, readinessStage, measured);
  return outcome;
}

function logSpawn(
  { pid: processId }: ChildProcess,
  outcome: LaunchOutcome,
  readinessStage: ReadinessStage,
  measured: () => { durationMs: number },
): void {
  const fields = { outcome, readinessStage, processId, ...measured() };
  logUpdateEvent("coordinator.process.spawn.completed", fields);
}

/** Starts a coordinator that resumes an interrupted operation. */
export async function resumeCoordinator(
  path: string,
  userDataPath: string,
  operation: OperationReference,
  { isAfterRestart }: { isAfterRestart: boolean },
): Promise<void> {
  const measured = measureDuration();
  const restart = isAfterRestart ? [AFTER_RESTART, String(process.pid)] : [];
  const coordinator = await start(
    path,
    [...wordsOf(userDataPath, operation), ...restart],
    undefined,
    environmentWithDocuments(process.argv.slice(2)),
  );
  logSpawn(coordinator, "ownershipUnknown", "notRequested", measured);
}

function wordsOf(userDataPath: string, { operationId, requestDigest }: OperationReference): string[] {
  return [userDataPath, operationId, requestDigest];
}

async function start(path: string, words: readonly string[], channel?: number, env = process.env) {
  logUpdateEvent("coordinator.process.spawn.started", { resumeAfterRestart: words.includes(AFTER_RESTART) });
  const measured = measureDuration();
  const [command, ...own] = commandOf(path);
  const coordinator = spawn(command, [...own, ...words], {
    cwd: dirname(path),
    env,
    detached: true,
    stdio: [0, 1, 2, 3].map((descriptor) => (descriptor === channel ? "pipe" : "ignore")),
    windowsHide: true,
  });
  await once(coordinator, "spawn").catch((error) => {
    const fields = { outcome: "notStarted", processId: coordinator.pid ?? null, ...measured() };
    logUpdateWarning("coordinator.process.spawn.completed", error, fields);
    throw error;
  });
  const { pid: processId } = coordinator;
  coordinator.on("error", (error) => logUpdateWarning("coordinator.process.postSpawn.failed", error, { processId }));
  coordinator.unref();
  return coordinator;
}

/**
 * The response is a single byte. The coordinator may send it and end at once, so only the stream is checked, not the
 * process.
 */
async function readReadiness(stream: Readable): Promise<ReadinessStage> {
  let isLate = false;
  const limit = setTimeout(() => {
    isLate = true;
    stream.destroy();
  }, READINESS_LIMIT_MS);
  const bytes: number[] = [];
  try {
    for await (const chunk of stream) {
      bytes.push(...chunk);
      if (bytes.length > 1) break;
    }
  } catch (error) {
    logUpdateWarning("coordinator.readiness.failed", error);
    return isLate ? "timeout" : "streamError";
  } finally {
    clearTimeout(limit);
  }
  if (!bytes.length) return "processExited";
  if (bytes.length > 1) return "invalidSignal";
  return bytes[0] === READY ? "ready" : bytes[0] === REJECTED ? "rejected" : "invalidSignal";
}
