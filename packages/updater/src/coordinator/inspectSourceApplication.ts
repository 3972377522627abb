/*
 * Describes this process and its children to the coordinator and returns the identities that it
 * finds for them. The process list is cleaned and encoded into one argument, the coordinator is
 * run with up to two retries, and its output is parsed. Failures of the process and rejected
 * output are both returned as `HANDOFF_STATE_FAILED`, with different reasons.
 */
import { err, type Result, sleep } from "@zorvy/utils";
import { createUpdateError, type UpdateError, wrapUpdateError } from "../errors/UpdateError.ts";
import { logUpdateEvent, logUpdateWarning } from "../log/logUpdateEvent.ts";
import { readSourceInspection, type SourceApplicationIdentity } from "../operation/SourceApplicationIdentity.ts";
import { runForOutput } from "./runCoordinator.ts";

/** A child process of the application. */
export interface RelatedProcess {
  pid: number;
  type: SourceProcessType;
}

export type SourceProcessType = "Browser" | "Tab" | "Utility" | "Zygote" | "Sandbox helper" | "GPU" | "Unknown";

const MAX_RELATED = 128;
const INSPECTION = { timeMs: 10_000, bytes: 64 * 1024, failure: "Updater source inspection process failed" };
/**
 * Two pauses allow three runs in total.
 */
const RETRY_DELAYS_MS = [100, 250];

/**
 * Returns the identities by which the coordinator recognises this process and its children, whose end it must wait for.
 */
export async function inspectSourceApplication(
  coordinatorPath: string,
  related: readonly RelatedProcess[],
): Promise<Result<SourceApplicationIdentity, UpdateError>> {
  // Turns a rejection into a value, so that both cases can be handled in order below.
  const answer = await ask(coordinatorPath, describeSource(related)).catch((error: Error) => error);
  if (answer instanceof Error) {
    return err(createUpdateError("HANDOFF_STATE_FAILED", { reason: "sourceInspectionFailed" }, answer));
  }
  const identity = readSourceInspection(answer);
  if (identity.ok) return identity;
  return err(wrapUpdateError("HANDOFF_STATE_FAILED", identity.error, { reason: "sourceInspectionRejected" }));
}

function describeSource(related: readonly RelatedProcess[]): string {
  const valid = related.filter(({ pid }) => Number.isSafeInteger(pid) && pid > 0);
  // For a repeated process id, the map keeps the last type. If 5 is listed as "Tab" and then as
  // "GPU", the first entry differs from the map and 5 is conflicting. Equal entries just merge.
  const types = new Map(valid.map(({ pid, type }) => [pid, type]));
  const conflicting = new Set(valid.flatMap(({ pid, type }) => (types.get(pid) === type ? [] : pid)));
  // Conflicting ids are dropped because their type is uncertain, and this process because it is
  // described separately as the main one.
  for (const pid of [process.pid, ...conflicting]) types.delete(pid);
  const describe = ([pid, type]: [number, SourceProcessType]) => ({
    pid,
    type,
    // Only a placeholder: the coordinator reads the real start time from the system.
    creationTime: 1,
    sandboxed: null,
    integrityLevel: null,
  });
  // Of 130 remaining processes, 128 are described and 2 are logged as omitted for capacity.
  const relatedProcesses = [...types].slice(0, MAX_RELATED).map(describe);
  const omitted = {
    invalid: related.length - valid.length,
    conflicting: conflicting.size,
    capacity: types.size - relatedProcesses.length,
  };
  if (omitted.invalid || omitted.conflicting || omitted.capacity) {
    logUpdateEvent("operation.sourceInspection.metrics.omitted", omitted, "warn");
  }
  const source = { schemaVersion: 1, mainProcess: describe([process.pid, "Unknown"]), relatedProcesses };
  // This encoding has no spaces, quotes or slashes, so the JSON passes as a single plain argument.
  return Buffer.from(JSON.stringify(source)).toString("base64url");
}

async function ask(coordinatorPath: string, source: string): Promise<Buffer> {
  for (let attempt = 0; ; attempt++) {
    try {
      const { stdout, stderr } = await runForOutput(coordinatorPath, ["inspect-source", "v1", source], INSPECTION);
      const diagnostic = { stderr: stderr.toString().trim() };
      // Diagnostics are only logged here; the output is still used.
      if (stderr.length) logUpdateEvent("operation.sourceInspection.process.diagnostic", diagnostic, "warn");
      return stdout;
    } catch (error) {
      logUpdateWarning("operation.sourceInspection.process.failed", error);
      const delay = RETRY_DELAYS_MS[attempt];
      // After the third failed run there is no delay left, so the last error goes to the caller.
      if (delay === undefined) throw error;
      const retry = { attempt: attempt + 1, nextAttempt: attempt + 2, delayMs: delay };
      logUpdateWarning("operation.sourceInspection.process.retrying", error, retry);
      await sleep(delay);
    }
  }
}
