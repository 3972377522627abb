import {
  checkCachedArtifacts,
  logFunnelStage,
  offerIdOf,
  type ReadyUpdate,
  type UpdateCandidate,
} from "@zorvy/updater";
import { joinSignals, ok } from "@zorvy/utils";
import type { RollbackSource } from "./findRollback.ts";
import { type Scenario, take } from "./Scenario.ts";

/** Puts the installers of the new version and of the installed one into the cache, unless the latter is there. */
export async function downloadUpdate(
  { adapters: { artifacts }, transition, showProgress, updater }: Scenario,
  candidate: UpdateCandidate,
  { manifest, releaseManifest, artifact: cached }: RollbackSource,
  signal?: AbortSignal,
): Promise<ReadyUpdate> {
  const target = candidate.release.artifact;
  await take(artifacts.ensureDownloadCapacity(target, manifest.artifact, !!cached, signal));
  const [targetArtifact, artifact] = await together(
    signal,
    (both) => take(artifacts.downloadTarget(target, showProgress, both)),
    (both) => take(cached ? ok(cached) : artifacts.downloadRollback(manifest.artifact, showProgress, both)),
  );
  const { version } = manifest;
  const update = await take(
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

/** Runs two tasks at once. The first that fails stops the other, and is the one that is told. */
async function together<A, B>(
  signal: AbortSignal | undefined,
  first: (signal: AbortSignal) => Promise<A>,
  second: (signal: AbortSignal) => Promise<B>,
): Promise<[A, B]> {
  const stop = new AbortController();
  const both = joinSignals(signal, stop.signal);
  const stopping = (error: unknown): never => {
    stop.abort(error);
    throw error;
  };
  const tasks = [first(both).catch(stopping), second(both).catch(stopping)] as const;
  await Promise.allSettled(tasks);
  stop.signal.throwIfAborted();
  return Promise.all(tasks);
}
