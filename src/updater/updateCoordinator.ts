/**
 * The entry point of the update coordinator, which installs an update while the application is closed:
 *
 *     USER_DATA OPERATION DIGEST [--readiness-fd 3]   executes or continues an operation
 *     inspect-operation USER_DATA OPERATION DIGEST    prints the progress of an operation
 *     inspect-source v1 DESCRIPTION                   prints the identities of the application's processes
 */
import { createHash } from "node:crypto";
import { closeSync, readFileSync, readlinkSync, writeSync } from "node:fs";
import { access } from "node:fs/promises";
import { join } from "node:path";
import { product } from "@zorvy/constants";
import { logger, service } from "@zorvy/signals";
import {
  type ArtifactPair,
  lockFile,
  type OperationReference,
  operationPaths,
  readCoordinatorResult,
  readInstalledVersion,
  readOperationRequestFile,
} from "@zorvy/updater";
import { unwrap } from "@zorvy/utils";
import { Coordinator } from "./coordinator/Coordinator.ts";
import { inspectOperation } from "./coordinator/inspectOperation.ts";
import { inspectSource } from "./coordinator/inspectSource.ts";
import { installationFolderOf } from "./coordinator/installationFolderOf.ts";
import { Journal } from "./coordinator/Journal.ts";
import { OperationLogger } from "./coordinator/OperationLogger.ts";
import { showRepairMessage } from "./coordinator/showRepairMessage.ts";
import { identifyProcess, waitForEnd } from "./processes.ts";

const READY = 1;
const REJECTED = 2;
/** An inspection holds the lock for a moment. */
const LOCK_TIMEOUT_MS = 2000;
const STARTER_LIMIT_MS = 60_000;

service.override(logger, OperationLogger);
void main(process.argv.slice(2)).catch((error) => {
  logger.error("The coordinator has failed", undefined, { error });
  process.stderr.write(`${error.stack}\n`);
  process.exitCode = 1;
});

async function main([first = "", ...words]: string[]): Promise<void> {
  if (first === "inspect-source") return print(inspectSource(words[1] ?? ""));
  if (first === "inspect-operation") {
    const [userDataPath = "", operationId = "", requestDigest = ""] = words;
    return print(await inspectOperation(userDataPath, { operationId, requestDigest }));
  }
  const [operationId = "", requestDigest = "", ...switches] = words;
  const channel = switches[0] === "--readiness-fd" ? Number(switches[1]) : undefined;
  await carryOut(first, { operationId, requestDigest }, channel);
}

function print(answer: unknown): void {
  process.stdout.write(JSON.stringify(answer));
}

/**
 * `channel` is the file descriptor through which the application learns whether the coordinator has taken over the
 * operation.
 */
async function carryOut(userDataPath: string, operation: OperationReference, channel?: number): Promise<void> {
  const result = await readCoordinatorResult({ userDataPath, operation });
  // The launcher starts the coordinator if the installed version doesn't start.
  if (result.ok && result.payload?.status === "REPAIR_REQUIRED") return explainDamage(result.payload.recoveryArtifact);
  const starter = identifyStarter();
  let coordinator: Coordinator;
  try {
    coordinator = await takeOver(userDataPath, operation);
  } catch (error) {
    tell(channel, REJECTED);
    throw error;
  }
  tell(channel, READY);
  try {
    if (channel !== undefined) return await coordinator.run();
    if (starter) await waitForEnd([starter], STARTER_LIMIT_MS);
    await coordinator.resume();
  } catch (error) {
    logger.error("The operation can't go on", undefined, { error });
    await coordinator.abandon();
  }
}

async function explainDamage({ installerKind }: ArtifactPair): Promise<void> {
  if (!(await readInstalledVersion(installerKind, product.installerName))) await showRepairMessage();
}

/** Throws if the operation was assigned to another program, or if another coordinator is working on it. */
async function takeOver(userDataPath: string, operation: OperationReference): Promise<Coordinator> {
  const { request } = unwrap(await readOperationRequestFile({ userDataPath, operation }), (error) => error);
  const paths = operationPaths(userDataPath, operation.operationId);
  const ownDigest = createHash("sha256").update(readFileSync(process.argv[1]!)).digest("hex");
  if (ownDigest !== request.coordinatorSha256) throw new Error("The operation was given to another coordinator");
  await access(installationFolderOf(request.installation));
  const lock = await lockFile(paths.lock, LOCK_TIMEOUT_MS);
  if (!lock) throw new Error("Another coordinator works on the operation");
  OperationLogger.path = join(paths.operation, "coordinator.jsonl");
  const result = await readCoordinatorResult({ userDataPath, operation });
  if (result.ok && result.payload) throw new Error("The operation has ended already");
  const journal = await Journal.open(paths, operation, request.createdAt);
  return new Coordinator({ userDataPath, paths, lock, request, journal });
}

/**
 * Returns the process that has started this one, if it is the application. If the application finds an unfinished
 * operation, it starts the coordinator and ends.
 */
function identifyStarter() {
  try {
    return readlinkSync(`/proc/${process.ppid}/exe`) === process.execPath ? identifyProcess(process.ppid) : undefined;
  } catch {
    return;
  }
}

function tell(channel: number | undefined, answer: number): void {
  if (channel === undefined) return;
  writeSync(channel, Buffer.of(answer));
  closeSync(channel);
}
