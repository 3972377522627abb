/*
 * Runs one update check, from the stored channel setting to a ready update. The channel manifest
 * is fetched and judged first, and the release manifest follows if the offer is worth taking.
 * Together they make a candidate, which is stored, downloaded along with what a rollback needs,
 * and marked as ready. Results are stored before the matching transition is sent, so a failed
 * write throws while the state machine still shows the previous step. If the caller passes a
 * `retained` update, its successor skips the candidate store and is first stored by
 * `replaceReady`, after its download.
 */
import {
  type ChannelManifest,
  channelManifestUrl,
  checkManifestPair,
  createUpdateError,
  funnelOutcomeId,
  identityOf,
  logFunnelStage,
  logFunnelTerminal,
  logUpdateEvent,
  type ManifestContext,
  offerIdOf,
  parseChannelManifest,
  type ReadyUpdate,
  type UpdateCandidate,
  UpdateError,
  verifyReleaseManifest,
} from "@zorvy/updater";
import { isNewerVersion } from "@zorvy/utils";
import { downloadUpdate } from "./downloadUpdate.ts";
import { type CachedManifest, fetchManifest } from "./fetchManifest.ts";
import { findRollback } from "./findRollback.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

export interface CheckOptions {
  /** An update that is already ready. It is kept unless a newer one is found. */
  retained?: ReadyUpdate;
  /** Whether a release that failed today may be used again, because the user has started the check. */
  retriesQuarantined?: boolean;
  /**
   * Reaches the manifest requests, the revalidation of the cached installer and the downloads.
   * Reads and writes of the stored state don't take it, so they run to their end.
   */
  signal?: AbortSignal;
}

/**
 * The cache entry travels with the parsed manifest because `checkManifestPair` needs both to build
 * a candidate.
 */
type Offer = CachedManifest<"channelManifest", ChannelManifest>;

/**
 * Looks for a newer release, and downloads everything that its installation needs. Returns `null` if there is no
 * update.
 */
export async function checkForUpdate(
  scenario: UpdateStepContext,
  options: CheckOptions = {},
): Promise<ReadyUpdate | null> {
  const { adapters, transition } = scenario;
  const { retained, signal } = options;
  const context = await beginCheck(scenario, options);
  const offer = await fetchOffer(scenario, context, signal);
  // A rejected version throws here, before the release manifest is requested.
  const decision = judgeOffer(scenario, offer.manifest, retained);
  if (decision === "keep") return retained ?? null;
  if (decision === "upToDate") {
    const event = "channel.manifest.antiReplay.completed";
    // `fetchOffer` has only validated this manifest against replays. No candidate follows on this
    // path, so the manifest is accepted here explicitly, before the check ends.
    await logAndUnwrap(adapters.state.acceptChannelManifest(offer.manifest), {
      as: "ANTI_REPLAY_REJECTED",
      context: { action: "advance" },
      event,
      outcome: "advanceFailed",
    });
    logUpdateEvent(event, { outcome: "accepted", metadataVersion: offer.manifest.metadataVersion });
    transition({ type: "NO_UPDATE" });
    return null;
  }

  const candidate = await fetchCandidate(scenario, context, offer, signal);
  // The order matters: a suppressed release must not reach `saveCandidate`. That method can still
  // return `false`, because the store does its own quarantine check when it saves.
  if ((await isSuppressed(scenario, candidate, options)) || !(await saveCandidate(scenario, candidate, options))) {
    logUpdateEvent("check.candidate.completed", { outcome: "suppressed", version: candidate.release.version });
    // With a retained update there is still something to install, so `NO_UPDATE` would be wrong.
    if (!retained) transition({ type: "NO_UPDATE" });
    return retained ?? null;
  }
  // `saveCandidate` returns `true` for a replacement without storing it, so the log must not call
  // it persisted.
  const outcome = retained ? "replacementPrepared" : "persisted";
  logUpdateEvent("check.candidate.completed", { outcome, version: candidate.release.version });
  transition({ type: "CANDIDATE_VERIFIED", candidate });
  logFunnelStage("checked", {
    offerId: offerIdOf(candidate),
    targetVersion: candidate.release.version,
    metadataVersion: candidate.channel.metadataVersion,
  });
  return makeReady(scenario, context, candidate, options);
}

/**
 * Collects what the manifest parsers check against: the updater configuration, the channel and the
 * system target. Both the channel and the target are settled before `START_CHECK`, so a channel
 * that isn't allowed or an unknown target throws without starting a check in the state machine.
 */
async function beginCheck(scenario: UpdateStepContext, { retained }: CheckOptions): Promise<ManifestContext> {
  const { adapters, updater, transition } = scenario;
  const installedVersion = updater.identity.version;
  const channel = await logAndUnwrap(adapters.state.loadChannel(), { as: "STATE_UNAVAILABLE" });
  logUpdateEvent("check.pipeline.started", { channel, installedVersion, retainedCandidate: !!retained });
  if (!updater.allowedChannels.includes(channel)) {
    logUpdateEvent("check.channel.rejected", { channel, reason: "notAllowed" }, "warn");
    throw createUpdateError("CHANNEL_NOT_ALLOWED", { channel });
  }
  const event = "check.target.resolved";
  const target = await logAndUnwrap(adapters.target(), { as: "SYSTEM_TARGET_UNAVAILABLE", event });
  const { platform, arch: architecture } = target;
  logUpdateEvent(event, { outcome: "success", platform, architecture });
  transition({ type: "START_CHECK" });
  logFunnelStage("eligible", { channel, installedVersion, platform, architecture });
  return { updater, channel, target };
}

async function fetchOffer(scenario: UpdateStepContext, context: ManifestContext, signal?: AbortSignal): Promise<Offer> {
  const { metadata, state } = scenario.adapters;
  const event = "channel.manifest.completed";
  const url = channelManifestUrl(context.updater, context.channel, context.target);
  // The parser runs inside `fetchManifest` once the bytes have arrived, so a download failure and
  // a rejected manifest get different codes.
  const offer = await fetchManifest(
    metadata,
    metadata.fetchChannel(url, signal),
    (bytes) => parseChannelManifest(bytes, context),
    { unavailable: "CHANNEL_METADATA_UNAVAILABLE", rejected: "CHANNEL_MANIFEST_REJECTED" },
    { event, rejection: "signatureOrSchemaRejected" },
  );
  const { metadataVersion, release, rawSha256: sha256 } = offer.manifest;
  logUpdateEvent(event, { outcome: "verified", metadataVersion, candidateVersion: release.version, sha256 });
  // Runs after parsing, so that `metadataVersion` comes from a manifest that was accepted by the
  // parser, and before `judgeOffer` acts on the release.
  await logAndUnwrap(state.validateChannelManifest(offer.manifest), {
    as: "ANTI_REPLAY_REJECTED",
    event: "channel.manifest.antiReplay.completed",
    outcome: "rejected",
  });
  logUpdateEvent("channel.manifest.antiReplay.completed", { outcome: "validated", metadataVersion });
  return offer;
}

/** Returns whether to take the offered release, keep the ready update, or stay with the installed version. */
function judgeOffer(
  { updater }: UpdateStepContext,
  { release }: ChannelManifest,
  retained: ReadyUpdate | undefined,
): "take" | "keep" | "upToDate" {
  const installedVersion = updater.identity.version;
  const pending = retained?.candidate.release;
  const versions = { installedVersion, candidateVersion: release.version };
  const log = (outcome: string, level: "info" | "warn" = "info") =>
    logUpdateEvent("check.version.decision", { outcome, ...versions, pendingVersion: pending?.version }, level);
  // Tested before the downgrade check, so that an equal version ends the check normally and isn't
  // thrown as a rejection. With 2.1.0 installed and offered, a ready 2.2.0 is kept.
  if (release.version === installedVersion) {
    log(pending ? "retainedCandidatePreserved" : "upToDate");
    return pending ? "keep" : "upToDate";
  }
  // With 2.1.0 installed, an offered 2.0.9 throws here, whether or not an update is ready.
  if (!isNewerVersion(release.version, installedVersion)) {
    log("downgradeRejected", "warn");
    throw createUpdateError("UPDATE_VERSION_REJECTED", versions);
  }
  // The version alone isn't enough: the digest of the release manifest must match as well for the
  // offer to count as the update that is already ready.
  if (pending && release.version === pending.version && release.sha256 === pending.rawSha256) {
    log("retainedCandidateUnchanged");
    return "keep";
  }
  // If 2.2.0 is ready, an offered 2.1.5 is rejected even though it is newer than an installed
  // 2.1.0. A 2.2.0 with another digest also ends here, since it passed the check above without a
  // match.
  if (pending && !isNewerVersion(release.version, pending.version)) {
    log("pendingCandidateNewer", "warn");
    throw createUpdateError("UPDATE_VERSION_REJECTED", { ...versions, pendingVersion: pending.version });
  }
  return "take";
}

/**
 * Fetches the release manifest that the channel manifest points to and verifies it against that
 * manifest. The candidate then comes from checking the pair, together with their cache entries and
 * the installed version.
 */
async function fetchCandidate(
  { adapters: { metadata }, updater }: UpdateStepContext,
  context: ManifestContext,
  channel: Offer,
  signal?: AbortSignal,
): Promise<UpdateCandidate> {
  const event = "release.manifest.completed";
  const fields = { role: "target" };
  const release = await fetchManifest(
    metadata,
    metadata.fetchRelease(channel.manifest.release, signal),
    (bytes) => verifyReleaseManifest(bytes, channel.manifest, context),
    { unavailable: "RELEASE_METADATA_UNAVAILABLE", rejected: "RELEASE_MANIFEST_REJECTED" },
    { event, fields },
  );
  const { version, artifact, rawSha256: sha256 } = release.manifest;
  logUpdateEvent(event, { ...fields, outcome: "verified", version, artifactBytes: artifact.size, sha256 });
  return logAndUnwrap(
    checkManifestPair(channel.manifest, release.manifest, channel.entry, release.entry, updater.identity.version),
    { as: "CANDIDATE_INVALID", event: "check.candidate.completed", outcome: "rejected" },
  );
}

/**
 * Also runs for a replacement of a ready update, which `saveCandidate` lets through without asking
 * the store.
 */
async function isSuppressed(
  scenario: UpdateStepContext,
  candidate: UpdateCandidate,
  { retriesQuarantined }: CheckOptions,
) {
  // A check started by the user skips the inspection, and `saveCandidate` then calls
  // `retryCandidate` in place of the normal save.
  if (retriesQuarantined) return false;
  const inspected = scenario.adapters.state.inspectCandidateQuarantine(identityOf(candidate));
  const { isSuppressed, state } = await logAndUnwrap(inspected, {
    as: "CANDIDATE_STATE_FAILED",
    context: { action: "inspectQuarantine" },
  });
  // The inspection returns a state along with its answer. It becomes the current one in both
  // cases, suppressed or not.
  await scenario.keep(state);
  return isSuppressed;
}

/**
 * Stores the candidate, so that a restart can continue its download. A candidate that would replace a ready update
 * isn't stored. Returns `false` if the release is quarantined.
 */
async function saveCandidate(
  scenario: UpdateStepContext,
  candidate: UpdateCandidate,
  { retained, retriesQuarantined }: CheckOptions,
): Promise<boolean> {
  // The ready update stays the stored one while its replacement downloads. `makeReady` swaps them
  // with `replaceReady`.
  if (retained) return true;
  const { state } = scenario.adapters;
  const event = "check.candidate.completed";
  const saved = await (retriesQuarantined ? state.retryCandidate(candidate) : state.saveCandidate(candidate));
  // Just this conflict means "quarantined". Any other failure, including a conflict of another
  // scope, goes on to `logAndUnwrap` and is thrown.
  if (!saved.ok && saved.error.code === "STATE_CONFLICT" && saved.error.context.scope === "quarantine") return false;
  await scenario.keep(await logAndUnwrap(saved, { as: "CANDIDATE_STATE_FAILED", event, outcome: "persistenceFailed" }));
  return true;
}

async function makeReady(
  scenario: UpdateStepContext,
  context: ManifestContext,
  candidate: UpdateCandidate,
  { retained, signal }: CheckOptions,
): Promise<ReadyUpdate> {
  const { adapters, transition } = scenario;
  scenario.showProgress(null);
  // Comes before the download and outside the `try`: without a way back, no installer of the new
  // version is fetched, and the failure isn't logged as one of the download.
  const rollback = await findRollback(scenario, context, signal);
  let update: ReadyUpdate;
  try {
    update = await downloadUpdate(scenario, candidate, rollback, signal);
  } catch (error) {
    const code = error instanceof UpdateError ? error.code : undefined;
    logUpdateEvent("check.ready.completed", { outcome: "downloadOrVerificationFailed", code }, "warn", error);
    // The cast holds because `code` is set only for an `UpdateError`. Other failures, such as a
    // cancelled download, say nothing about the release itself, so it stays available for the next
    // check.
    if (code === "TARGET_BYTES_INVALID") await quarantine(scenario, candidate, error as UpdateError);
    throw error;
  }
  // `markReady` follows an earlier `saveCandidate`. A replacement was never saved as a candidate,
  // so it takes the place of the ready update in one call.
  const stored = retained ? adapters.state.replaceReady(update) : adapters.state.markReady(update);
  const event = "check.ready.completed";
  // Must succeed before `ARTIFACTS_VERIFIED`, or the application would offer an update that the
  // stored state doesn't know.
  await scenario.keep(await logAndUnwrap(stored, { as: "READY_STATE_FAILED", event, outcome: "persistenceFailed" }));
  transition({ type: "ARTIFACTS_VERIFIED", update });
  scenario.showProgress(null);
  const targetVersion = candidate.release.version;
  const sizes = { targetBytes: update.targetArtifact.size, rollbackBytes: update.rollback.artifact.size };
  logUpdateEvent(event, { outcome: "success", version: targetVersion, ...sizes });
  logFunnelStage("ready", { offerId: offerIdOf(candidate), targetVersion, ...sizes });
  return update;
}

/** Blocks a release for a day if its installer doesn't match the signed manifest. */
async function quarantine(
  scenario: UpdateStepContext,
  candidate: UpdateCandidate,
  { code, phase }: UpdateError,
): Promise<void> {
  // One timestamp serves the quarantine, the outcome id and the logged event, so the three agree.
  const completedAt = Date.now();
  const { version: targetVersion, rawSha256: offerId } = candidate.release;
  const quarantined = scenario.adapters.state.quarantineCandidate(identityOf(candidate), code, completedAt);
  await scenario.keep(
    await logAndUnwrap(quarantined, { as: "CANDIDATE_STATE_FAILED", context: { action: "quarantine" } }),
  );
  const outcome = "securityRejected";
  // The release failed before any installation was started, so there is no operation to name. The
  // nulls also go into the outcome id.
  const operation = { operationId: null, requestDigest: null };
  logFunnelTerminal(outcome, {
    offerId,
    outcomeId: funnelOutcomeId({ offerId, ...operation, outcome, completedAt, reasonCode: code }),
    targetVersion,
    coordinatorStatus: null,
    completedAt,
    failureCode: code,
    failurePhase: phase,
    source: "candidateQuarantine",
  });
}
