/*
 * Contains the rules by which the installation state may change, as functions that take a state
 * and return the next one or a refusal. They don't modify their input and do no file access; the
 * store applies them within a transaction. A candidate is saved as pending, becomes ready with its
 * target artifact, is handed over as the active operation, and ends as committed, settled or
 * cancelled. While an operation is active, the pending candidate can't be replaced, discarded or
 * quarantined, so the later steps can rely on it.
 */
import { err, isEqual, isNewerVersion, ok, type Result } from "@zorvy/utils";
import type { Retryability, UpdateErrorContext } from "../errors/UpdateError.ts";
import { type ReadyUpdate, type UpdateCandidate, validateReadyUpdate } from "../manifests/ReadyUpdate.ts";
import type { ActiveOperation, CoordinatorOutcome, InstallState, PendingCandidate } from "./InstallState.ts";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

/**
 * The next state, or the reason why the change isn't allowed. If nothing changes, it is the same object as before, so
 * that all changes can be repeated after a crash.
 */
export type StateChange = Result<InstallState, UpdateSettingsError>;

/** Identifies a release in the quarantine. */
export interface CandidateIdentity {
  version: string;
  /**
   * Part of the identity, so a release that is published again under the same version but with
   * another manifest isn't blocked by the old entry.
   */
  releaseManifestSha256: string;
}

const DAY = 86_400_000;
const MAX_QUARANTINED = 64;

/** Removes the releases that were quarantined more than a day ago. */
export function pruneQuarantine(state: InstallState, time: number): InstallState {
  // A time in the future comes from a clock that has been corrected since then.
  const quarantine = state.quarantine.filter(({ quarantinedAt }) => Math.abs(time - quarantinedAt) < DAY);
  // Returning the same object tells the store that there is nothing to write.
  return quarantine.length === state.quarantine.length ? state : { ...state, quarantine };
}

/**
 * Doesn't look at the age of the entries, so the caller has to prune the quarantine first.
 */
export function isQuarantined(state: InstallState, candidate: CandidateIdentity): boolean {
  return state.quarantine.some((entry) => isSameRelease(entry, candidate));
}

/**
 * Stores the candidate that will be downloaded. With `isRetry`, the user has requested it, so the quarantine is
 * ignored.
 */
export function saveCandidate(
  state: InstallState,
  candidate: UpdateCandidate,
  identity: { product: string; edition: string },
  time: number,
  isRetry: boolean,
): StateChange {
  const { product, edition } = candidate.release;
  if (state.activeOperation || product !== identity.product || edition !== identity.edition) return refuse("candidate");
  // Expired entries are removed before the check, otherwise a release that failed more than a day
  // ago would still be refused.
  const pruned = pruneQuarantine(state, time);
  if (!isRetry && isQuarantined(pruned, identityOf(candidate))) return refuse("quarantine");
  // Matters for a retry, where the candidate may still be listed. Otherwise it has passed the
  // check above and nothing is removed.
  const quarantine = without(pruned.quarantine, identityOf(candidate));
  // Clearing the last outcome starts a new attempt. An outcome of the coordinator that stayed here
  // would keep `recordError` from storing later errors.
  return ok({ ...state, quarantine, pendingCandidate: pendingRecord(candidate), lastOutcome: null });
}

/** Marks the pending candidate as ready, after its installer and that of the installed version were verified. */
export function markReady(state: InstallState, update: ReadyUpdate): StateChange {
  const { pendingCandidate, lastKnownGood, installedVersion, activeOperation } = state;
  const { candidate, rollback, targetArtifact } = update;
  // The update must be for exactly the candidate that was saved, and its rollback must have the
  // version of the last known good one. Marking an update as ready can therefore complete the
  // rollback data but not switch it to another version.
  const isFitting =
    validateReadyUpdate(update, installedVersion).ok &&
    !activeOperation &&
    isPending(pendingCandidate, candidate) &&
    lastKnownGood.version === rollback.version;
  if (!isFitting) return refuse("ready", "CANDIDATE_MISMATCH");
  // A target artifact that isn't null is what makes a pending candidate ready; the later steps
  // test for it.
  return ok({
    ...state,
    lastKnownGood: lastKnownGoodOf(rollback),
    pendingCandidate: { ...pendingCandidate, targetArtifact },
  });
}

/** Replaces the ready update by a newer one. */
export function replaceReady(state: InstallState, update: ReadyUpdate): StateChange {
  const { pendingCandidate, lastKnownGood, installedVersion, activeOperation } = state;
  const { candidate, rollback, targetArtifact } = update;
  // The new candidate needn't match the pending one, but its version must be higher: 1.2.0 can
  // replace a ready 1.1.0, while another 1.1.0 can't.
  const isFitting =
    validateReadyUpdate(update, installedVersion).ok &&
    !activeOperation &&
    pendingCandidate?.targetArtifact &&
    isNewerVersion(candidate.release.version, pendingCandidate.version) &&
    lastKnownGood.version === rollback.version;
  if (!isFitting) return refuse("replaceReady", "CANDIDATE_MISMATCH");
  // Saves the candidate and marks it as ready in one step, so no state is stored in between that
  // has neither the old nor the new update ready.
  return ok({
    ...state,
    lastKnownGood: lastKnownGoodOf(rollback),
    pendingCandidate: { ...pendingRecord(candidate), targetArtifact },
    quarantine: without(state.quarantine, identityOf(candidate)),
    lastOutcome: null,
  });
}

/** Excludes a release from being offered for a day. */
export function quarantineCandidate(
  state: InstallState,
  candidate: CandidateIdentity,
  code: string,
  time: number,
): StateChange {
  if (state.activeOperation) return refuse("quarantine");
  const { pendingCandidate } = state;
  // A different pending candidate stays, since the failure of one release says nothing about
  // another.
  const isPendingOne = pendingCandidate && isSameRelease(identityOfPending(pendingCandidate), candidate);
  return ok({
    ...withQuarantined(state, candidate, code, time),
    pendingCandidate: isPendingOne ? null : pendingCandidate,
    lastOutcome: { status: "error", operationId: null, code, retryability: "terminal", occurredAt: time, context: {} },
  });
}

/** Marks the ready candidate as being installed by the coordinator. */
export function beginOperation(state: InstallState, update: ReadyUpdate, operation: ActiveOperation): StateChange {
  const { pendingCandidate, activeOperation } = state;
  // Checked even if an operation is already active, so a repeated call has to name the same update
  // as the first.
  const isFitting =
    pendingCandidate?.targetArtifact &&
    isPending(pendingCandidate, update.candidate) &&
    pendingCandidate.version === operation.targetVersion;
  if (!isFitting) return refuse("handoff");
  if (!activeOperation) return ok({ ...state, activeOperation: operation });
  // After a crash the caller can't know whether the start was stored. An equal operation is
  // accepted as a repetition, while one with another ID or start time is refused.
  return isEqual(activeOperation, operation) ? ok(state) : refuse("handoff");
}

/**
 * Keeps the pending candidate and its artifact, so the same update can be started again without
 * another download. An unknown ID is refused, and so is a second cancellation, because no
 * operation is left then.
 */
export function cancelOperation(state: InstallState, operationId: string): StateChange {
  if (state.activeOperation?.operationId !== operationId) return refuse("cancelOperation");
  return ok({ ...state, activeOperation: null });
}

/**
 * Stores the outcome that the coordinator reports. The operation stays active until the outcome is settled or
 * committed.
 */
export function recordCoordinatorOutcome(state: InstallState, outcome: CoordinatorOutcome): StateChange {
  if (isEqual(state.lastOutcome, outcome)) return ok(state);
  const { lastOutcome } = state;
  // A stored error doesn't count as a report, so the coordinator's outcome may replace it. A
  // second report for the same operation is refused unless it equals the first, which was handled
  // above.
  const isReported = lastOutcome && lastOutcome.status !== "error" && lastOutcome.operationId === outcome.operationId;
  if (!isActive(state, outcome) || isReported) return refuse("coordinatorOutcome");
  return ok({ ...state, lastOutcome: outcome });
}

/**
 * Ends an operation that has changed nothing or was rolled back. After a cancelled installation, the update is offered
 * again; after a failure, it is quarantined for a day.
 */
export function settleCoordinatorOutcome(state: InstallState, outcome: CoordinatorOutcome, time: number): StateChange {
  // This must come before the check for an active operation, because the first settlement has
  // removed it and a repetition would otherwise be refused.
  if (!state.activeOperation && isEqual(state.lastOutcome, outcome)) return ok(state);
  if (!isActive(state, outcome)) return refuse("settleCoordinatorOutcome");
  // The pending candidate is still included with its artifact, so after a cancelled installation
  // it can be started again at once.
  const settled = { ...state, activeOperation: null, lastOutcome: outcome };
  switch (outcome.status) {
    case "RETRY_READY":
    case "AUTHORIZATION_CANCELLED":
      return ok(settled);
    case "ROLLED_BACK":
    case "TERMINAL_FAILURE":
      // An active operation has a pending candidate, because `beginOperation` demands one and the
      // changes that remove it without ending the operation are refused. It is quarantined under
      // the outcome's status and then cleared, so it isn't offered again at once.
      return ok({
        ...withQuarantined(settled, identityOfPending(state.pendingCandidate!), outcome.status, time),
        pendingCandidate: null,
      });
    // A committed outcome ends up here: settling it would end the operation without changing the
    // installed version.
    default:
      return refuse("settleCoordinatorOutcome");
  }
}

/** Makes the pending candidate the installed version after it has confirmed that it works. */
export function commitHealthyUpdate(
  state: InstallState,
  { operationId, requestDigest, targetVersion }: Omit<ActiveOperation, "startedAt">,
  healthAcknowledgedAt: number,
): StateChange {
  const { activeOperation, pendingCandidate, lastOutcome, installedVersion } = state;
  // The outcome may be missing, for example if the update confirms that it works before a report
  // was recorded. This isn't an obstacle; only a different report for this operation is.
  const isReported = lastOutcome && lastOutcome.status !== "error" && lastOutcome.operationId === operationId;
  const isCommitted = isReported && lastOutcome.status === "COMMITTED" && lastOutcome.requestDigest === requestDigest;
  // Recognizes a commit that is already stored and keeps its first completion time. A commit at 5
  // that is repeated at 6 still says 5.
  if (isCommitted && installedVersion === targetVersion && !activeOperation) return ok(state);
  if (isReported && !isCommitted) return refuse("commitOutcome");
  // Three versions have to agree: that of the pending candidate, that of the active operation and
  // the one that the caller confirms.
  const isFitting =
    pendingCandidate?.targetArtifact &&
    activeOperation?.operationId === operationId &&
    [activeOperation.targetVersion, targetVersion].every((version) => version === pendingCandidate.version);
  if (!isFitting) return refuse("commit");
  const { version, releaseManifest, targetArtifact } = pendingCandidate;
  // The confirmed release becomes both the installed version and the one to return to if the next
  // update fails. Its members change together, so the state never names one version with the
  // artifact of another.
  return ok({
    ...state,
    installedVersion: version,
    lastKnownGood: { version, releaseManifest, artifact: targetArtifact },
    pendingCandidate: null,
    activeOperation: null,
    lastOutcome: { status: "COMMITTED", operationId, requestDigest, completedAt: healthAcknowledgedAt },
  });
}

/** Stores a failure of the updater, unless there is an outcome from the coordinator, which takes precedence. */
export function recordError(
  state: InstallState,
  code: string,
  retryability: Retryability,
  context: UpdateErrorContext,
  time: number,
): StateChange {
  const { lastOutcome, activeOperation } = state;
  // Succeeds although the error isn't stored, so callers needn't treat this case as a failure.
  if (lastOutcome && lastOutcome.status !== "error") return ok(state);
  const operationId = activeOperation?.operationId ?? null;
  const outcome = { status: "error", operationId, code, retryability, occurredAt: time, context } as const;
  return ok({ ...state, lastOutcome: outcome });
}

export function discardCandidate(state: InstallState): StateChange {
  return state.activeOperation ? refuse("discardCandidate") : ok({ ...state, pendingCandidate: null });
}

/**
 * The digest of the release manifest appears as `rawSha256` in a candidate and as
 * `releaseManifest.sha256` in a pending record. This function and `identityOfPending` bring both
 * to the same form, so they can be compared.
 */
export function identityOf({ release }: UpdateCandidate): CandidateIdentity {
  return { version: release.version, releaseManifestSha256: release.rawSha256 };
}

function identityOfPending({ version, releaseManifest }: PendingCandidate): CandidateIdentity {
  return { version, releaseManifestSha256: releaseManifest.sha256 };
}

function isSameRelease(a: CandidateIdentity, b: CandidateIdentity): boolean {
  return a.version === b.version && a.releaseManifestSha256 === b.releaseManifestSha256;
}

function without(quarantine: InstallState["quarantine"], candidate: CandidateIdentity): InstallState["quarantine"] {
  return quarantine.filter((entry) => !isSameRelease(entry, candidate));
}

/**
 * Removes expired entries and an earlier one for the same release, then appends the new one. A
 * release that fails again thus moves to the end with a new time. As the order is that of the
 * failures, cutting from the front drops the oldest: of 65 entries the last 64 remain.
 */
function withQuarantined(state: InstallState, candidate: CandidateIdentity, code: string, time: number): InstallState {
  const others = without(pruneQuarantine(state, time).quarantine, candidate);
  const { version, releaseManifestSha256 } = candidate;
  const quarantine = [...others, { version, releaseManifestSha256, code, quarantinedAt: time }];
  return { ...state, quarantine: quarantine.slice(-MAX_QUARANTINED) };
}

/**
 * The artifact starts as null even if the same release was ready before, so a saved candidate has
 * to pass `markReady` again.
 */
function pendingRecord({ channel, release, channelCache, releaseCache }: UpdateCandidate): PendingCandidate {
  const { product, edition, platform, arch, version } = release;
  return {
    product,
    edition,
    channel: channel.channel,
    platform,
    arch,
    version,
    metadataVersion: channel.metadataVersion,
    channelManifest: channelCache,
    releaseManifest: releaseCache,
    targetArtifact: null,
  };
}

/**
 * Compares the digests of both manifests as well as the version, so an update that was prepared
 * from another channel manifest doesn't fit. Without a pending candidate the first comparison
 * fails and the others aren't evaluated.
 */
function isPending(
  pending: PendingCandidate | null,
  { channel, release }: UpdateCandidate,
): pending is PendingCandidate {
  return (
    pending?.version === release.version &&
    pending.channelManifest.sha256 === channel.rawSha256 &&
    pending.releaseManifest.sha256 === release.rawSha256
  );
}

function lastKnownGoodOf({
  version,
  releaseManifest,
  artifact,
}: ReadyUpdate["rollback"]): InstallState["lastKnownGood"] {
  return { version, releaseManifest, artifact };
}

/**
 * The request digest has to match as well, so an outcome that reuses the ID for a different
 * request isn't accepted. Without an active operation the result is false.
 */
function isActive({ activeOperation }: InstallState, { operationId, requestDigest }: CoordinatorOutcome): boolean {
  return activeOperation?.operationId === operationId && activeOperation.requestDigest === requestDigest;
}

function refuse(scope: string, code: "STATE_CONFLICT" | "CANDIDATE_MISMATCH" = "STATE_CONFLICT"): StateChange {
  return err(new UpdateSettingsError(code, { scope }));
}
