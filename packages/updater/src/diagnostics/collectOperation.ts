/*
 * Adds one operation to a support report: summaries of its request, state, result and journal,
 * then the ends of its log files. The three documents are read, parsed and compared with the
 * operation's ID before they are reduced to fields meant for the report. A file that can't be used
 * becomes an issue in the shared report, so the remaining files are still collected. The steps run
 * one after another, which gives the entries a fixed order.
 */
import { join } from "node:path";
import type { Result } from "@zorvy/utils";
import { FileReadError } from "../files/openOwnFile.ts";
import { readLogTail, readOwnFile } from "../files/readOwnFile.ts";
import { MAX_REQUEST_BYTES, type OperationRequest, readOperationRequest } from "../operation/OperationRequest.ts";
import { MAX_RESULT_BYTES, type OperationResult, readOperationResult } from "../operation/OperationResult.ts";
import { MAX_STATE_BYTES, type OperationState, readOperationState } from "../operation/OperationState.ts";
import type { OperationPaths } from "../operation/operationPaths.ts";
import { linesOf, withoutPrivateValues } from "./logLines.ts";
import type { ReportCollection } from "./ReportCollection.ts";

/**
 * The report's closing document lists these values under the same keys, so a renamed key changes
 * the report's format.
 */
export const OPERATION_LIMITS = {
  journalBytes: 1024 * 1024,
  coordinatorLogBytes: 1024 * 1024,
  installerLogBytes: 256 * 1024,
  journalEntries: 128,
};

/**
 * A key is both the file's name in the operation's folder and its name in the report. The order
 * here is the order of the entries.
 */
const LOGS = {
  "journal.jsonl": OPERATION_LIMITS.journalBytes,
  "coordinator.jsonl": OPERATION_LIMITS.coordinatorLogBytes,
  "target-installer.log": OPERATION_LIMITS.installerLogBytes,
  "rollback-installer.log": OPERATION_LIMITS.installerLogBytes,
};

/** Adds the request, progress and logs of an operation. */
export async function collectOperation(
  report: ReportCollection,
  paths: OperationPaths,
  operationId: string,
): Promise<void> {
  const folder = `updater/operations/${operationId}`;
  const summarise = async (file: string, summarize: () => Promise<unknown>) => {
    try {
      // The name is cut at its first dot: "journal.jsonl" gives "journal-summary.json".
      // `summarize` finishes before `addDocument` is called, so a failure leaves an issue and no
      // half-filled document.
      report.addDocument(`${folder}/${file.replace(/\..*/, "")}-summary.json`, await summarize());
    } catch (error) {
      // Invalid content, a wrong operation ID and read errors other than a missing file share the
      // second reason.
      const isMissing = error instanceof FileReadError && error.problem === "missing";
      report.miss(isMissing ? "missing" : "unavailableOrInvalid", { operationId, file });
    }
  };
  const read = async <T extends { operationId: string }>(
    path: string,
    maxBytes: number,
    parse: (bytes: Uint8Array) => Result<T>,
  ): Promise<T> => {
    // `payloadOf` throws the read error itself, which lets `summarise` recognise a missing file.
    const document = parse(payloadOf(await readOwnFile(path, maxBytes)));
    // A well-formed document of another operation is refused too.
    if (document.ok && document.payload.operationId === operationId) return document.payload;
    throw new Error("Updater operation document is invalid");
  };
  await summarise("request.json", async () =>
    requestSummary(await read(paths.request, MAX_REQUEST_BYTES, readOperationRequest)),
  );
  await summarise("state.json", async () => stateSummary(await read(paths.state, MAX_STATE_BYTES, readOperationState)));
  await summarise("result.json", async () =>
    resultSummary(await read(paths.result, MAX_RESULT_BYTES, readOperationResult)),
  );
  await summarise("journal.jsonl", () => journalSummary(paths.journal));

  for (const [file, maxBytes] of Object.entries(LOGS)) {
    // The journal is read a second time here: the summary holds parsed entries, this file the
    // lines themselves.
    const tail = await readLogTail(join(paths.operation, file), maxBytes);
    if (!tail.ok) {
      report.miss("missingOrUnavailable", { operationId, file });
      continue;
    }
    const { bytes, isTruncated } = tail.payload;
    // JSON lines pass through the filter for private values, whereas installer logs are added as
    // they are.
    const data = file.endsWith(".jsonl") ? withoutPrivateValues(linesOf(bytes, isTruncated)) : bytes;
    // Checked after the filter, so a log of which nothing remains is listed as empty.
    if (data.length) report.addFile({ operationId, file }, `${folder}/${file}`, data, isTruncated);
    else report.miss("empty", { operationId, file });
  }
}

/**
 * Works by removal: a field added to `OperationRequest` later appears in the report unless it is
 * taken out here.
 */
function requestSummary({ installation, sourceApplication, healthNonce: _, ...request }: OperationRequest) {
  const { windowsHelperSha256, ...rest } = request;
  // The principal is reduced to its kind and the processes to their IDs.
  const { principal, mainProcess, relatedProcesses } = sourceApplication;
  return {
    ...rest,
    installationKind: installation.kind,
    windowsHelperBound: windowsHelperSha256 !== undefined,
    sourceApplication: {
      principalKind: principal.kind,
      mainProcessId: mainProcess.pid,
      relatedProcessIds: relatedProcesses.map(({ pid }) => pid),
    },
  };
}

/**
 * The processes are replaced by their IDs, which keeps their start identities out. Other fields of
 * the state pass through.
 */
function stateSummary({ targetProcess, rollbackProcess, ...state }: OperationState) {
  return { ...state, targetProcessId: targetProcess?.pid ?? null, rollbackProcessId: rollbackProcess?.pid ?? null };
}

/**
 * Unlike the request, the result is copied field by field, so a new field stays out until it is
 * added here. Fields that this result doesn't have become null, which gives all summaries the same
 * keys.
 */
function resultSummary(result: OperationResult) {
  const { schemaVersion, operationId, requestDigest, completedAt, status } = result;
  return {
    schemaVersion,
    operationId,
    requestDigest,
    completedAt,
    status,
    installedVersion: "installedVersion" in result ? result.installedVersion : null,
    restoredVersion: "restoredVersion" in result ? result.restoredVersion : null,
    targetProcessId: "targetProcess" in result ? result.targetProcess.pid : null,
    rollbackProcessId: "rollbackProcess" in result ? result.rollbackProcess.pid : null,
    failure: "failure" in result ? result.failure : null,
    authorizationPhase: "phase" in result ? result.phase : null,
    recoveryArtifact: "recoveryArtifact" in result ? result.recoveryArtifact : null,
  };
}

async function journalSummary(path: string) {
  const { bytes, isTruncated: sourceTruncated } = payloadOf(await readLogTail(path, OPERATION_LIMITS.journalBytes));
  const entries: unknown[] = [];
  let invalidEntries = 0;
  for (const line of linesOf(bytes, sourceTruncated)) {
    // Invalid lines don't use up the limit, but those after the 128th valid entry are neither read
    // nor counted.
    if (entries.length === OPERATION_LIMITS.journalEntries) break;
    const state = readOperationState(Buffer.from(line));
    if (state.ok) entries.push(stateSummary(state.payload));
    else invalidEntries++;
  }
  // Also true if the journal has exactly 128 valid entries and nothing was left out.
  const entryLimitReached = entries.length === OPERATION_LIMITS.journalEntries;
  return { sourceTruncated, entryLimitReached, invalidEntries, entries };
}

/**
 * Turns a failed result into an exception, for the single `catch` in `summarise`.
 */
function payloadOf<T>(result: Result<T, FileReadError>): T {
  if (result.ok) return result.payload;
  throw result.error;
}
