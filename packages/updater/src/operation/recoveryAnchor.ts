/*
 * Writes, finds and deletes a per-operation copy of the install state. A copy counts only if it
 * agrees with the operation's request file, which is compared both before storing and after
 * loading. Reading separates absence, which becomes `null`, from damage, which becomes an error,
 * so a search stops at a damaged copy instead of passing over it. Refusals made here carry the
 * code `STATE_UNAVAILABLE` and a `reason` that tells the cases apart.
 */
import { lstat, readdir, rm } from "node:fs/promises";
import { err, hasErrorCode, ok, type Result, VError } from "@zorvy/utils";
import canonicalize from "canonicalize";
import * as v from "valibot";
import type { CacheEntry } from "../CacheEntry.ts";
import { createUpdateError, type UpdateError } from "../errors/UpdateError.ts";
import { type FileProblem, FileReadError } from "../files/openOwnFile.ts";
import { checkOwnFolder, syncFolder } from "../files/ownFolder.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";
import { type ActiveOperation, type InstallState, installStateSchema } from "../state/InstallState.ts";
import { type OperationReference, operationBindingMatches } from "./OperationReference.ts";
import type { ArtifactPair } from "./OperationRequest.ts";
import type { OperationResult } from "./OperationResult.ts";
import {
  checkOperationFolders,
  isOperationId,
  type OperationPaths,
  operationPaths,
  operationsFolder,
} from "./operationPaths.ts";
import {
  type ReadRequest,
  readCoordinatorResult,
  readOperationRequestFile,
  readProvenResult,
} from "./readOperationFiles.ts";

/**
 * How the application was started: by the user, by a coordinator without an operation id, or by one with its operation.
 */
export type LaunchBinding = null | "legacy" | OperationReference;

type AnchorResult<T = undefined> = Promise<Result<T, UpdateError>>;
type AnchoredState = InstallState & { activeOperation: ActiveOperation };

/**
 * Limits both directions: `encode` refuses to produce more than these 262,144 bytes, and
 * `readAnchor` passes the same limit when it reads.
 */
const MAX_ANCHOR_BYTES = 256 * 1024;
const MAX_OPERATIONS = 4096;

/**
 * The wrapper has its own version 1, independent of the `schemaVersion` 2 inside the state.
 * Unknown keys beside the two are rejected.
 */
const anchor = v.strictObject({ schemaVersion: v.literal(1), state: installStateSchema });

/**
 * `missing` is excluded because `readAnchor` reports it as `null`, not as an error. The `Record`
 * type makes the compiler demand a reason for each other problem.
 */
const READ_REASONS: Record<Exclude<FileProblem, "missing">, string> = {
  notOwned: "invalidRecoveryAnchorFile",
  size: "invalidRecoveryAnchorFile",
  incomplete: "incompleteRecoveryAnchorRead",
  changed: "recoveryAnchorChangedDuringRead",
  unopened: "recoveryAnchorOpenFailed",
  unread: "recoveryAnchorReadFailed",
};

/**
 * Stores a copy of the state in the folder of its active operation. If the state is lost, a later start can restore it
 * from there.
 */
export async function persistRecoveryAnchor({
  userDataPath,
  state,
}: {
  userDataPath: string;
  state: InstallState;
}): AnchorResult {
  // The schema also requires a downloaded candidate of the target version whenever an operation is
  // active, so a state that passes both checks describes a complete installation.
  if (!v.is(installStateSchema, state) || !isAnchored(state)) return refuse("invalidRecoveryAnchorState");
  const operation = state.activeOperation;
  const request = await readOperationRequestFile({ userDataPath, operation });
  if (!request.ok) return refuse("recoveryAnchorRequestRejected", request.error);
  if (!anchorMatchesRequest(state, request.payload)) return refuse("recoveryAnchorRequestMismatch");
  const paths = operationPaths(userDataPath, operation.operationId);
  let bytes: Buffer;
  try {
    // Encoding comes before any access to the stored copy, so a state that is too large leaves the
    // folder as it was.
    bytes = encode(state);
  } catch (error) {
    return refuse("recoveryAnchorEncodingFailed", error);
  }
  const existing = await readAnchor(paths, operation.operationId);
  if (!existing.ok) return existing;
  // Storing the same state twice succeeds without a second write, but a different state never
  // replaces the first. The stored copy is encoded again for the comparison, so key order and
  // whitespace in the file don't matter.
  if (existing.payload) return encode(existing.payload).equals(bytes) ? ok() : refuse("recoveryAnchorConflict");
  try {
    await replaceOwnFile(paths.recovery, bytes, { stem: "state" });
    return ok();
  } catch (error) {
    // An error doesn't prove that the file is absent, since the replacement may have failed only
    // after the new file was in place. The copy is therefore read back: if it has the intended
    // content, only its durability is uncertain, which is logged and counts as success.
    const written = await readAnchor(paths, operation.operationId);
    if (!written.ok || !written.payload || !encode(written.payload).equals(bytes)) {
      return refuse("recoveryAnchorWriteFailed", error);
    }
    logUpdateEvent("operation.recoveryAnchor.durabilityUnknown", { operationId: operation.operationId }, "warn", error);
    return ok();
  }
}

/** Removes the copy of the state from the folder of an operation that the coordinator hasn't accepted. */
export async function discardRecoveryAnchor({
  userDataPath,
  operation,
}: {
  userDataPath: string;
  operation: OperationReference;
}): AnchorResult {
  // Nothing is deleted unless the request of exactly this operation can be read.
  const request = await readOperationRequestFile({ userDataPath, operation });
  if (!request.ok) return refuse("recoveryAnchorRequestRejected", request.error);
  const paths = operationPaths(userDataPath, operation.operationId);
  try {
    // With `force`, a missing copy is no error, so discarding can be repeated. The folder is
    // synced afterwards to make the removal durable.
    await rm(paths.recovery, { force: true });
    await syncFolder(paths.operation);
  } catch (error) {
    // Tells a failed removal from a failed sync. Only `ENOENT` proves that the copy is gone;
    // another `lstat` failure counts as still present.
    const isGone = await lstat(paths.recovery).then(
      () => false,
      (failure) => hasErrorCode(failure, "ENOENT"),
    );
    if (!isGone) return refuse("recoveryAnchorDiscardFailed", error);
    const { operationId } = operation;
    logUpdateEvent("operation.recoveryAnchor.discard.durabilityUnknown", { operationId }, "warn", error);
  }
  return ok();
}

/** Returns the state that an unfinished operation has stored, or `null` if there is none. */
export async function discoverRecoveryAnchor({
  userDataPath,
  binding,
  runningVersion,
}: {
  userDataPath: string;
  binding: LaunchBinding;
  runningVersion: string;
}): AnchorResult<InstallState | null> {
  // A full reference names one operation, so no search is needed and other folders can't affect
  // the outcome.
  if (binding && binding !== "legacy") return findBoundAnchor(userDataPath, binding);
  const operations = await listOperations(userDataPath);
  if (!operations.ok) return operations;
  // A committed operation is normally finished and skipped. After a `legacy` launch, the one that
  // installed the running version still counts: with 1.1.0 running, a `COMMITTED` result for 1.1.0
  // qualifies, one for 1.0.0 doesn't.
  const isOfThisLaunch = (result: OperationResult) =>
    binding === "legacy" && result.status === "COMMITTED" && result.installedVersion === runningVersion;
  const found: InstallState[] = [];
  for (const operationId of operations.payload) {
    const proven = await readProvenResult(userDataPath, operationId);
    // Skipping happens before the copy is loaded, so a damaged copy of an operation with a proven
    // result can't make the whole search fail.
    if (proven && proven.status !== "REPAIR_REQUIRED" && !isOfThisLaunch(proven)) continue;
    const loaded = await loadAnchor(userDataPath, operationId);
    if (!loaded.ok) return loaded;
    if (!loaded.payload) continue;
    const { state, result } = loaded.payload;
    // Repeats the test with the result that `loadAnchor` has read, because an operation without a
    // proven result gets this far too.
    if (!result || result.status === "REPAIR_REQUIRED" || isOfThisLaunch(result)) found.push(state);
  }
  // Two candidates give no basis for a choice, so neither is returned.
  return found.length > 1 ? refuse("ambiguousRecoveryAnchors") : ok(found[0] ?? null);
}

/**
 * A missing copy is acceptable only if the operation's folder is missing as well. If the request
 * is still readable, the copy should have been there, and the result is an error instead of
 * `null`.
 */
async function findBoundAnchor(userDataPath: string, operation: OperationReference): AnchorResult<InstallState | null> {
  const loaded = await loadAnchor(userDataPath, operation.operationId);
  if (!loaded.ok) return loaded;
  if (loaded.payload) {
    const { state } = loaded.payload;
    return operationBindingMatches(operation, state.activeOperation)
      ? ok(state)
      : refuse("recoveryAnchorBindingMismatch");
  }
  const request = await readOperationRequestFile({ userDataPath, operation });
  if (request.ok) return refuse("missingRecoveryAnchor");
  const isMissing = request.error.context.reason === "missingOperationDirectory";
  return isMissing ? ok(null) : refuse("recoveryAnchorRequestRejected", request.error);
}

/**
 * Reads the copy first, since it contains the reference with which the request and the
 * coordinator's result are then read. Returns `null` only if there is no copy; a `null` in
 * `result` means that a valid copy exists without a result.
 */
async function loadAnchor(
  userDataPath: string,
  operationId: string,
): AnchorResult<{ state: AnchoredState; result: OperationResult | null } | null> {
  let paths: OperationPaths;
  try {
    paths = operationPaths(userDataPath, operationId);
  } catch (error) {
    return refuse("invalidRecoveryOperation", error);
  }
  const read = await readAnchor(paths, operationId);
  // At this point a successful read can only contain `null`, which the compiler doesn't infer,
  // hence the cast.
  if (!read.ok || !read.payload) return read as Result<null, UpdateError>;
  const state = read.payload;
  const operation = state.activeOperation;
  const request = await readOperationRequestFile({ userDataPath, operation });
  if (!request.ok) return refuse("recoveryAnchorRequestRejected", request.error);
  if (!anchorMatchesRequest(state, request.payload)) return refuse("recoveryAnchorRequestMismatch");
  const result = await readCoordinatorResult({ userDataPath, operation });
  return result.ok ? ok({ state, result: result.payload }) : result;
}

/**
 * Checks the folders before the file, then the encoding, the JSON, the schema and finally the
 * operation id. Each stage has its own reason.
 */
async function readAnchor(paths: OperationPaths, operationId: string): AnchorResult<AnchoredState | null> {
  try {
    await checkOperationFolders(paths);
  } catch (error) {
    if (hasErrorCode(error, "ENOENT")) return ok(null);
    const isLink = error instanceof FileReadError;
    return refuse(isLink ? "invalidRecoveryAnchorDirectory" : "recoveryAnchorDirectoryReadFailed", error);
  }
  const bytes = await readOwnFile(paths.recovery, MAX_ANCHOR_BYTES, {
    closeFailure: "operation.recoveryAnchor.close.failed",
  });
  if (!bytes.ok) {
    const { problem } = bytes.error;
    return problem === "missing" ? ok(null) : refuse(READ_REASONS[problem], bytes.error);
  }
  let value: unknown;
  try {
    // With `fatal`, malformed UTF-8 throws here instead of turning into replacement characters
    // that could pass as text in the state.
    value = JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes.payload));
  } catch (error) {
    return refuse("invalidRecoveryAnchorJson", error);
  }
  const parsed = v.safeParse(anchor, value);
  if (!parsed.success) return refuse("invalidRecoveryAnchorDocument");
  const { state } = parsed.output;
  if (!isAnchored(state)) return refuse("invalidRecoveryAnchorState");
  // Rejects a copy that lies in the folder of another operation.
  return state.activeOperation.operationId === operationId ? ok(state) : refuse("recoveryAnchorOperationMismatch");
}

/**
 * A folder that doesn't exist yet means that there are no operations, so `ENOENT` gives an empty
 * list.
 */
async function listOperations(userDataPath: string): AnchorResult<string[]> {
  try {
    const { root, operations } = operationsFolder(userDataPath);
    for (const folder of [root, operations]) await checkOwnFolder(folder);
    const entries = await readdir(operations, { withFileTypes: true });
    // Counts all entries, also those that the next step ignores: 4,097 files with unrelated names
    // are refused too.
    if (entries.length > MAX_OPERATIONS) return refuse("tooManyRecoveryOperations");
    // Unrelated names are ignored, but an entry with an operation's name must be a real directory.
    // A symbolic link fails `isDirectory()` and with it the whole listing.
    const named = entries.filter(({ name }) => isOperationId(name));
    if (!named.every((entry) => entry.isDirectory())) return refuse("invalidRecoveryOperationDirectory");
    return ok(named.map(({ name }) => name));
  } catch (error) {
    if (hasErrorCode(error, "ENOENT")) return ok([]);
    return refuse(error instanceof VError ? "invalidRecoveryRoot" : "recoveryRootReadFailed", error);
  }
}

/** Whether a stored state belongs to a request: both have the same operation, versions and files. */
function anchorMatchesRequest(state: AnchoredState, { request, requestDigest }: ReadRequest): boolean {
  // While an operation is active, the installed version is still the one to roll back to. For an
  // update from 1.0.0 to 1.1.0, `targetVersion` and the candidate must be 1.1.0,
  // `installedVersion` and `lastKnownGood` 1.0.0. A missing candidate already fails the comparison
  // of `product`, so the later lines can access it directly.
  const { activeOperation: operation, pendingCandidate: candidate, lastKnownGood, installedVersion } = state;
  const { target, rollback, product, targetSystem } = request;
  return (
    operation.operationId === request.operationId &&
    operation.requestDigest === requestDigest &&
    operation.targetVersion === target.version &&
    operation.startedAt === request.createdAt &&
    installedVersion === rollback.version &&
    lastKnownGood.version === rollback.version &&
    candidate?.product === product.product &&
    candidate.edition === product.edition &&
    candidate.platform === targetSystem.platform &&
    candidate.arch === targetSystem.arch &&
    candidate.version === target.version &&
    isSameEntry(candidate.releaseManifest, target.releaseManifest) &&
    isSameEntry(candidate.targetArtifact, target.installer) &&
    isSameEntry(lastKnownGood.releaseManifest, rollback.releaseManifest) &&
    isSameEntry(lastKnownGood.artifact, rollback.installer)
  );
}

function isSameEntry(a: CacheEntry | null, b: ArtifactPair["releaseManifest"] | ArtifactPair["installer"]): boolean {
  // A `null` entry yields `undefined` for `kind` and so never matches.
  return a?.kind === b.kind && a.cacheKey === b.cacheKey && a.size === b.size && a.sha256 === b.sha256;
}

function isAnchored(state: InstallState): state is AnchoredState {
  return state.activeOperation !== null;
}

/**
 * The canonical form fixes the order of keys, so equal states give equal bytes.
 * `persistRecoveryAnchor` relies on this when it compares copies.
 */
function encode(state: InstallState): Buffer {
  const text = canonicalize({ schemaVersion: 1, state });
  if (text === undefined) throw new VError("Updater recovery anchor is not canonicalizable");
  const bytes = Buffer.from(text);
  if (bytes.length > MAX_ANCHOR_BYTES) throw new VError("Updater recovery anchor exceeds its size limit");
  return bytes;
}

function refuse(reason: string, cause?: unknown): Result<never, UpdateError> {
  return err(createUpdateError("STATE_UNAVAILABLE", { reason }, cause));
}
