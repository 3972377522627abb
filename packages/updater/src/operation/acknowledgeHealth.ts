/*
 * Reports to the coordinator that the running version started, and turns every way this can end
 * into a logged outcome and a `Result`. `acknowledgeHealth` does the logging around `acknowledge`,
 * which reads the stored request, compares versions, picks the endpoint, waits for readiness and
 * then sends. If sending fails, the coordinator's stored result has the last word.
 */
import { err, ok, type Result } from "@zorvy/utils";
import { toUpdateCause, type UpdateError } from "../errors/UpdateError.ts";
import { logUpdateEvent, measureDuration } from "../log/logUpdateEvent.ts";
import { chooseHealthEndpoint } from "./healthEndpoint.ts";
import type { OperationReference } from "./OperationReference.ts";
import type { OperationRequest } from "./OperationRequest.ts";
import { readCoordinatorResult, readOperationRequestFile } from "./readOperationFiles.ts";
import { healthFailure, sendHealthAcknowledgement } from "./sendHealthAcknowledgement.ts";

export interface HealthAcknowledgementOptions {
  userDataPath: string;
  operation: OperationReference & { targetVersion: string };
  runningVersion: string;
  /** The endpoint from the command line of this process. */
  endpoint: string | null;
  /** Settles when the application has started successfully. */
  awaitReadiness: () => Promise<unknown>;
}

/**
 * The request's own timeout applies when it is shorter: 1000 ms stays 1000, while 60,000 ms is cut
 * to 5000.
 */
const MAX_EXCHANGE_MS = 5000;
/** A placeholder for the start time of the sending process, which the coordinator reads from the system. */
const OWN_START = "self";

/** Confirms to the coordinator that the new version works. Without this confirmation, the old version is restored. */
export async function acknowledgeHealth(
  options: HealthAcknowledgementOptions,
): Promise<Result<undefined, UpdateError>> {
  const measured = measureDuration();
  logUpdateEvent("operation.healthAcknowledgement.started", { targetVersion: options.operation.targetVersion });
  const { outcome, result } = await acknowledge(options);
  // The code of the underlying cause is more specific, so it is preferred to the general one.
  const code = result.ok ? null : (result.error.context.causeCode ?? result.error.code);
  logUpdateEvent(
    "operation.healthAcknowledgement.completed",
    { outcome, code, ...measured() },
    result.ok ? "info" : "warn",
    result.ok ? undefined : result.error,
  );
  return result;
}

/**
 * `outcome` goes to the log and is finer than `result`: an acceptance by response and one found on
 * disk both give the caller a plain success.
 */
interface Answer {
  outcome: string;
  result: Result<undefined, UpdateError>;
}

async function acknowledge(options: HealthAcknowledgementOptions): Promise<Answer> {
  const { userDataPath, operation, runningVersion } = options;
  const read = await readOperationRequestFile({ userDataPath, operation });
  if (!read.ok) return { outcome: "requestRejected", result: healthFailure("operationRequestRejected", read.error) };
  const { request } = read.payload;
  const { version } = request.target;
  // Three versions must agree: the one in the request, the one the caller expects and the one
  // running. If the request targets 1.1.0 but 1.2.0 runs, nothing is sent.
  if (version !== operation.targetVersion || version !== runningVersion) return refuse("runningVersionMismatch");
  // Chosen before the wait, so that an unusable endpoint is reported without waiting for the
  // application.
  const endpoint = await chooseHealthEndpoint(request.targetSystem.platform, options.endpoint, operation.requestDigest);
  if (endpoint === undefined) return refuse("endpointUnavailable");
  try {
    // Must precede sending, because an acknowledgement could let the coordinator commit a version
    // that then fails to start.
    await options.awaitReadiness();
  } catch (error) {
    return refuse("readinessRejected", toUpdateCause(error));
  }
  const sent = await sendHealthAcknowledgement({
    endpoint,
    acknowledgement: {
      schemaVersion: 1,
      operationId: request.operationId,
      healthNonce: request.healthNonce,
      runningVersion,
      process: { pid: process.pid, startIdentity: OWN_START },
    },
    timeoutMs: Math.min(MAX_EXCHANGE_MS, request.healthCheckTimeoutMs),
  });
  if (sent.ok) return { outcome: "accepted", result: sent };
  // The response may have been lost after the coordinator had accepted the update.
  return (await isCommitted(options, request))
    ? { outcome: "acceptedFromPersistedDecision", result: ok() }
    : { outcome: "failed", result: err(sent.error) };
}

/**
 * The same word becomes the logged outcome and the reason in the error.
 */
function refuse(reason: string, cause?: unknown): Answer {
  return { outcome: reason, result: healthFailure(reason, cause) };
}

/**
 * An unreadable or absent result counts as not committed, which keeps the sending error. The `pid`
 * is compared so that a commit recorded for another process isn't taken for this one's.
 */
async function isCommitted({ userDataPath, operation }: HealthAcknowledgementOptions, { target }: OperationRequest) {
  const result = await readCoordinatorResult({ userDataPath, operation });
  return (
    result.ok &&
    result.payload?.status === "COMMITTED" &&
    result.payload.installedVersion === target.version &&
    result.payload.targetProcess.pid === process.pid
  );
}
