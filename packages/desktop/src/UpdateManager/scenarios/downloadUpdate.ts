/*
 * Brings both installers into the cache, then checks them against their manifests as one update.
 * Either both are present and `DOWNLOAD_COMPLETED` is sent, or the step throws.
 */
import {
  checkCachedArtifacts,
  logFunnelStage,
  offerIdOf,
  type ReadyUpdate,
  type UpdateCandidate,
} from "@zorvy/updater";
import { combineAbortSignals, ok } from "@zorvy/utils";
import type { RollbackSource } from "./findRollback.ts";
import { logAndUnwrap, type UpdateStepContext } from "./UpdateStepContext.ts";

/**
 * Downloads the installer of the new version into the cache, and that of the installed version unless it is already
 * there.
 */
export async function downloadUpdate(
  { adapters: { artifacts }, transition, showProgress, updater }: UpdateStepContext,
  candidate: UpdateCandidate,
  { manifest, releaseManifest, artifact: cached }: RollbackSource,
  signal?: AbortSignal,
): Promise<ReadyUpdate> {
  const target = candidate.release.artifact;
  // The flag tells whether the rollback installer is cached already and needs no download. Without
  // an `as` code, failures of this call and of the downloads keep their own codes, which
  // `makeReady` relies on to detect `TARGET_BYTES_INVALID`.
  await logAndUnwrap(artifacts.ensureDownloadCapacity(target, manifest.artifact, !!cached, signal));
  const [targetArtifact, artifact] = await together(
    signal,
    (both) => logAndUnwrap(artifacts.downloadTarget(target, showProgress, both)),
    (both) => logAndUnwrap(cached ? ok(cached) : artifacts.downloadRollback(manifest.artifact, showProgress, both)),
  );
  const { version } = manifest;
  const update = await logAndUnwrap(
    checkCachedArtifacts(
      candidate,
      targetArtifact,
      { version, manifest, releaseManifest, artifact },
      updater.identity.version,
    ),
    { as: "CANDIDATE_INVALID" },
  );
  transition({ type: "DOWNLOAD_COMPLETED" });
  logFunnelStage("downloaded", {
    offerId: offerIdOf(candidate),
    targetVersion: candidate.release.version,
    targetBytes: targetArtifact.size,
    rollbackBytes: artifact.size,
  });
  return update;
}

/** Runs two tasks in parallel. If one fails, the other is cancelled and the first failure is thrown. */
async function together<A, B>(
  signal: AbortSignal | undefined,
  first: (signal: AbortSignal) => Promise<A>,
  second: (signal: AbortSignal) => Promise<B>,
): Promise<[A, B]> {
  const stop = new AbortController();
  const both = combineAbortSignals(signal, stop.signal);
  const stopping = (error: unknown): never => {
    // Only the first abort sets the reason. The cancelled task also lands here with its own error,
    // but that call changes nothing.
    stop.abort(error);
    throw error;
  };
  const tasks = [first(both).catch(stopping), second(both).catch(stopping)] as const;
  // Waits until both tasks have ended, so neither is still running when the caller handles the
  // failure.
  await Promise.allSettled(tasks);
  // Throws the first failure in time. `Promise.all` would now pick the first in order: if the
  // rollback fails and the target is cancelled for it, that would be the cancellation.
  stop.signal.throwIfAborted();
  return Promise.all(tasks);
}
