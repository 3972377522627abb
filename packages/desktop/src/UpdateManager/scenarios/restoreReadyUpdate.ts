/*
 * Decides what becomes of the candidate in the stored state: it becomes ready again, is discarded,
 * or disappears with a new baseline. `restoreReadyUpdate` handles the cases that need no look at
 * the files, and `revalidateReadyUpdate` rebuilds the update from the cached ones. A final failure
 * there leads to `discard`, while a retryable one goes to the caller and leaves the candidate in
 * place. The last known good release serves as the rollback, so its cache entries outlive any
 * discarded candidate.
 */
import {
  checkCachedArtifacts,
  checkManifestPair,
  createUpdateError,
  type InstallState,
  type PendingCandidate,
  parseChannelManifest,
  parseInstalledReleaseManifest,
  type ReadyUpdate,
  UpdateError,
  verifyReleaseManifest,
} from "@zorvy/updater";
import type { RecoveredState } from "./RecoveredState.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/** Restores the update that was ready when the application ended, if all its files are unchanged. */
export async function restoreReadyUpdate(scenario: UpdateStepContext, state: InstallState): Promise<RecoveredState> {
  const { state: store } = scenario.adapters;
  const { version } = scenario.updater.identity;
  const channel = await logAndUnwrap(store.loadChannel(), { as: "STATE_UNAVAILABLE" });
  if (state.installedVersion !== version) {
    // The user has installed another version manually.
    return { state: await logAndUnwrap(store.replaceWithBaseline(version), { as: "STATE_UNAVAILABLE" }) };
  }
  const { pendingCandidate: pending } = state;
  if (!pending) return { state };
  // Without an artifact there is nothing to install, and a candidate from "beta" doesn't fit once
  // the stored channel is "stable". No reason is passed, so neither case blocks the version.
  if (!pending.targetArtifact || pending.channel !== channel) return discard(scenario, state, pending);
  try {
    const update = await revalidateReadyUpdate(scenario, state, pending);
    return { state, event: { type: "RESTORE_READY", update } };
  } catch (error) {
    // Only a final updater error costs the candidate. Unexpected errors and retryable ones are
    // rethrown, because they don't prove that the files are bad.
    if (!(error instanceof UpdateError) || error.retryability === "retryable") throw error;
    return discard(scenario, state, pending, error);
  }
}

/** Removes a candidate and its files. If its installer was damaged, it is blocked for a day. */
async function discard(
  { adapters }: UpdateStepContext,
  state: InstallState,
  pending: PendingCandidate,
  reason?: UpdateError,
): Promise<RecoveredState> {
  const { metadata, artifacts, state: store } = adapters;
  // The candidate may share cache entries with the last known good release. If both name the same
  // release manifest, it must stay, or the rollback would lose it. Absent entries give
  // `undefined`, which matches no key.
  const kept = [state.lastKnownGood.releaseManifest?.cacheKey, state.lastKnownGood.artifact?.cacheKey];
  const manifests = [pending.channelManifest, pending.releaseManifest].filter(
    ({ cacheKey }) => !kept.includes(cacheKey),
  );
  // The files go before the stored candidate does, as its entries are what names them. If the
  // application ends in between, the candidate is still stored and can be discarded later.
  await Promise.all(manifests.map((entry) => metadata.invalidate(entry)));
  const { targetArtifact, version, releaseManifest } = pending;
  if (targetArtifact && !kept.includes(targetArtifact.cacheKey)) await artifacts.invalidate(targetArtifact);
  // Only damaged target bytes lead to the block, which applies to the version together with the
  // digest of its manifest. Every other reason, or none, just drops the candidate.
  const changed =
    reason?.code === "TARGET_BYTES_INVALID"
      ? store.quarantineCandidate({ version, releaseManifestSha256: releaseManifest.sha256 }, reason.code)
      : store.discardCandidate();
  return { state: await logAndUnwrap(changed, { as: "STATE_UNAVAILABLE" }) };
}

async function revalidateReadyUpdate(
  { adapters, updater }: UpdateStepContext,
  { lastKnownGood }: InstallState,
  pending: PendingCandidate,
): Promise<ReadyUpdate> {
  const { metadata, artifacts } = adapters;
  const { version, releaseManifest: rollbackManifest, artifact: rollbackArtifact } = lastKnownGood;
  const { targetArtifact, channelManifest, releaseManifest } = pending;
  const refuse = (cacheKind: string) => createUpdateError("CACHE_REVALIDATION_FAILED", { cacheKind });
  // A ready update includes its own rollback, so it isn't restored if the last known good manifest
  // or artifact is absent.
  if (!targetArtifact || !rollbackManifest || !rollbackArtifact) throw refuse("readyState");
  const target = await logAndUnwrap(adapters.target());
  const { product, edition } = updater.identity;
  // The last condition concerns the rollback, not the candidate: if 1.4 runs, a last known good
  // 1.3 is refused.
  const isOurs =
    pending.product === product &&
    pending.edition === edition &&
    pending.platform === target.platform &&
    pending.arch === target.arch &&
    updater.allowedChannels.includes(pending.channel) &&
    version === updater.identity.version;
  if (!isOurs) throw refuse("pendingCandidate");

  // The order matters, as the first three results are taken by position. The two artifacts are
  // only checked, so they come last.
  const [channelBytes, releaseBytes, rollbackBytes] = await Promise.all([
    logAndUnwrap(metadata.revalidate(channelManifest)),
    logAndUnwrap(metadata.revalidate(releaseManifest)),
    logAndUnwrap(metadata.revalidate(rollbackManifest)),
    revalidateTarget(artifacts, targetArtifact),
    logAndUnwrap(artifacts.revalidate(rollbackArtifact)),
  ]);
  const as = "CACHE_REVALIDATION_FAILED";
  const context = { updater, target, channel: pending.channel };
  // The order is fixed by the data: the release is verified against the parsed channel, and the
  // pair check needs both. Only then can the cached artifacts be compared with the candidate and
  // the rollback.
  const channel = await logAndUnwrap(parseChannelManifest(channelBytes, context), { as });
  const release = await logAndUnwrap(verifyReleaseManifest(releaseBytes, channel, context), { as });
  const manifest = await logAndUnwrap(parseInstalledReleaseManifest(rollbackBytes, version, context), { as });
  const candidate = await logAndUnwrap(checkManifestPair(channel, release, channelManifest, releaseManifest, version), {
    as,
  });
  const rollback = { version, manifest, releaseManifest: rollbackManifest, artifact: rollbackArtifact };
  return logAndUnwrap(checkCachedArtifacts(candidate, targetArtifact, rollback, version), { as });
}

async function revalidateTarget(
  artifacts: UpdateStepContext["adapters"]["artifacts"],
  entry: NonNullable<PendingCandidate["targetArtifact"]>,
): Promise<void> {
  const checked = await artifacts.revalidate(entry);
  // Only a failed comparison of the bytes counts as damage. Other failures, such as one while
  // reading, don't get this code, so `discard` won't block the version for them.
  const isDamaged = !checked.ok && checked.error.context.cacheOperation === "verifyBytes";
  await logAndUnwrap(checked, isDamaged ? { as: "TARGET_BYTES_INVALID" } : {});
}
