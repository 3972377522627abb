/*
 * Prepares disk space for an update's installers, downloads them with retries and looks after the
 * cached copies. `downloadTarget` and `downloadRollback` both go through `#download`, which sets
 * the overall time limit and turns exceptions into `UpdateError` results, and then through
 * `#attempt`, which repeats `downloadArtifact` until it succeeds or a retry is pointless. No
 * download method checks the free space itself, so the caller has to run `ensureDownloadCapacity`
 * first. Installers, partial files and pins all live in the shared `ArtifactStore`; the class
 * keeps no state between calls.
 */
import { combineAbortSignals, err, ok, type Result, sleep } from "@zorvy/utils";
import { type CacheEntry, isCacheEntry } from "../CacheEntry.ts";
import type { ArtifactStore } from "../cache/ArtifactStore.ts";
import type { ArtifactRole } from "../cache/ResumeMetadata.ts";
import { createUpdateError, type UpdateError } from "../errors/UpdateError.ts";
import type { DownloadProgress } from "../flow/deriveUpdateStatus.ts";
import { logUpdateEvent } from "../log/logUpdateEvent.ts";
import type { ArtifactDescriptor } from "../manifests/ReleaseManifest.ts";
import type { InstallState } from "../state/InstallState.ts";
import { downloadArtifact, findPartial } from "./downloadArtifact.ts";
import type { UpdateNetwork } from "./requestFromOrigins.ts";
import { TransferError } from "./TransferError.ts";
import { findFullDisk, retryReasonOf, toTransferUpdateError } from "./transferFailures.ts";

type Outcome<T = undefined> = Promise<Result<T, UpdateError>>;
type OnProgress = (progress: DownloadProgress) => void;

/**
 * Includes the first attempt, so there are at most three waits.
 */
const MAX_ATTEMPTS = 4;
const ATTEMPT_MS = 10 * 60_000;
/**
 * Covers all attempts and the waits between them. Three attempts that use their full ten minutes
 * already exhaust it, so a fourth needs earlier ones to fail sooner.
 */
const ALL_ATTEMPTS_MS = 30 * 60_000;

/** Downloads and verifies the installers of an update. */
export class ArtifactDownloads {
  constructor(
    private readonly store: ArtifactStore,
    private readonly network: UpdateNetwork,
    private readonly wait: (milliseconds: number, signal: AbortSignal) => PromiseLike<void> = sleep,
  ) {}

  /** Frees disk space for both installers, or returns an error if there isn't enough. */
  async ensureDownloadCapacity(
    target: ArtifactDescriptor,
    rollback: ArtifactDescriptor,
    isRollbackCached: boolean,
    signal?: AbortSignal,
  ): Outcome {
    try {
      // Inside the `try`, so that an abort before the start also becomes an error result instead
      // of an exception.
      signal?.throwIfAborted();
      const partials = await this.store.listResumableIncoming();
      const targetPartial = findPartial(partials, target, "target");
      const rollbackPartial = isRollbackCached ? undefined : findPartial(partials, rollback, "rollback");
      // Only bytes that are still missing count. With 30 MB of a 100 MB installer on disk, 70 MB
      // are required.
      const targetTransferBytes = target.size - (targetPartial?.metadata.localSize ?? 0);
      const rollbackTransferBytes = isRollbackCached ? 0 : rollback.size - (rollbackPartial?.metadata.localSize ?? 0);
      const requiredBytes = targetTransferBytes + rollbackTransferBytes;
      // Above the safe integer range, sums lose precision and the comparison with the free space
      // would mean nothing.
      if (!Number.isSafeInteger(requiredBytes)) {
        return err(createUpdateError("CANDIDATE_INVALID", { reason: "diskBudgetOverflow" }));
      }
      // The bytes of these partial files were subtracted from the requirement, so `requiredBytes`
      // is only right while the files stay on disk.
      const kept = [targetPartial, rollbackPartial].filter((partial) => partial !== undefined);
      const reclaimed = await this.store.reclaimForDownload(requiredBytes, kept);
      const figures = { ...reclaimed, requiredBytes, targetTransferBytes, rollbackTransferBytes };
      const isEnough = reclaimed.availableBytes >= requiredBytes;
      const outcome = isEnough ? "success" : "insufficient";
      logUpdateEvent("artifact.disk.preflight.completed", { outcome, ...figures }, isEnough ? "info" : "warn");
      if (isEnough) return ok();
      const context = { failureKind: "diskSpace", volume: "cache", ...figures };
      return err(createUpdateError("INSUFFICIENT_DISK_SPACE", context));
    } catch (error) {
      // Checked before the error itself, so whatever fails after an abort is reported as
      // cancelled. The code is that of the target even if the rollback installer was being
      // planned.
      if (signal?.aborted) {
        const context = { failureKind: "cancelled", action: "planDisk" };
        return err(createUpdateError("TARGET_DOWNLOAD_FAILED", context, error));
      }
      return err(findFullDisk(error) ?? cacheFailure("reclaimForDownload", error));
    }
  }

  /**
   * The role decides which partial files may be resumed and which error codes `#download` returns.
   */
  downloadTarget(
    artifact: ArtifactDescriptor,
    onProgress: OnProgress,
    signal?: AbortSignal,
  ): Outcome<CacheEntry<"artifact">> {
    return this.#download(artifact, "target", onProgress, signal);
  }

  downloadRollback(
    artifact: ArtifactDescriptor,
    onProgress: OnProgress,
    signal?: AbortSignal,
  ): Outcome<CacheEntry<"artifact">> {
    return this.#download(artifact, "rollback", onProgress, signal);
  }

  /** Whether a cached installer is still unchanged. */
  async revalidate(entry: CacheEntry<"artifact">, signal?: AbortSignal): Outcome {
    // Each refusal has the same error code; `cacheOperation` tells which step failed.
    const refuse = (cacheOperation: string, cause?: unknown) => {
      const context = { failureKind: "cache", cacheKind: "artifact", cacheOperation };
      return err(createUpdateError("CACHE_REVALIDATION_FAILED", context, cause));
    };
    // A malformed reference is refused before it reaches the store.
    if (!isCacheEntry(entry)) return refuse("validateReference");
    try {
      // A `false` from the store means that the check ran and failed, while an exception,
      // including one caused by an abort, is reported as `read`.
      return (await this.store.revalidateCompleted(entry, signal)) ? ok() : refuse("verifyBytes");
    } catch (error) {
      return refuse("read", error);
    }
  }

  async invalidate(entry: CacheEntry<"artifact">): Outcome {
    try {
      await this.store.removeCompleted(entry);
      return ok();
    } catch (error) {
      return err(cacheFailure("remove", error));
    }
  }

  /** Pins the files that the stored state refers to. */
  async syncState({ lastKnownGood, pendingCandidate }: InstallState): Outcome {
    const entries = [
      lastKnownGood.releaseManifest,
      lastKnownGood.artifact,
      pendingCandidate?.channelManifest,
      pendingCandidate?.releaseManifest,
      pendingCandidate?.targetArtifact,
    ];
    try {
      // Entries can share a cache key, for example if the pending release is also the last known
      // good one. The map leaves one entry for each key and so pins it once.
      const byKey = new Map(entries.filter((entry) => !!entry).map((entry) => [entry.cacheKey, entry]));
      await this.store.syncStatePins([...byKey.values()]);
      return ok();
    } catch (error) {
      return err(cacheFailure("syncStatePins", error));
    }
  }

  async #download(
    artifact: ArtifactDescriptor,
    role: ArtifactRole,
    onProgress: OnProgress,
    callerSignal?: AbortSignal,
  ): Outcome<CacheEntry<"artifact">> {
    // Created once, before the first attempt, so that retries can't extend the total time.
    const signal = combineAbortSignals(callerSignal, AbortSignal.timeout(ALL_ATTEMPTS_MS));
    try {
      return ok(await this.#attempt({ artifact, role, onProgress, signal }));
    } catch (error) {
      // These kinds mean that the received bytes contradict the manifest, not that the transfer
      // broke off, so they get a separate code.
      if (error instanceof TransferError && ["tooLarge", "integrity"].includes(error.failure.failureKind)) {
        const code = role === "target" ? "TARGET_BYTES_INVALID" : "ROLLBACK_BYTES_INVALID";
        return err(createUpdateError(code, { ...error.failure, attempts: 1 }, error));
      }
      const code = role === "target" ? "TARGET_DOWNLOAD_FAILED" : "ROLLBACK_UNAVAILABLE";
      return err(toTransferUpdateError(code, error, signal));
    }
  }

  async #attempt(download: {
    artifact: ArtifactDescriptor;
    role: ArtifactRole;
    onProgress: OnProgress;
    signal: AbortSignal;
  }): Promise<CacheEntry<"artifact">> {
    // Once this is false, it stays false for the remaining attempts.
    let mayResume = true;
    for (let attempt = 1; ; attempt++) {
      // Each attempt gets a fresh timeout. When it expires, `download.signal` isn't aborted, which
      // lets the check below tell a slow attempt from the end of the whole download.
      const signal = combineAbortSignals(download.signal, AbortSignal.timeout(ATTEMPT_MS));
      try {
        // `signal` has to follow the spread to replace the overall signal. Without `await`, a
        // rejection would bypass the `catch` and never be retried.
        return await downloadArtifact(this.store, this.network, { ...download, signal, mayResume });
      } catch (error) {
        const reason = retryReasonOf(error);
        if (!reason || attempt === MAX_ATTEMPTS || download.signal.aborted) throw error;
        // After a wrong size or digest, the next attempt must not build on bytes stored earlier.
        if (reason === "integrity") mayResume = false;
        const delayMs = retryDelay(attempt);
        const failure = error instanceof TransferError ? error.failure : undefined;
        logUpdateEvent("artifact.retry.scheduled", {
          item: download.role,
          completedAttempts: attempt,
          nextAttempt: attempt + 1,
          delayMs,
          reason,
          httpStatus: failure && "httpStatus" in failure ? failure.httpStatus : null,
        });
        // Waits on the overall signal, because that of the attempt may have timed out already. If
        // the wait rejects, the error leaves the loop.
        await this.wait(delayMs, download.signal);
      }
    }
  }
}

/**
 * Returns half a second, then twice as long after each attempt. Randomised, so that clients that failed at the same
 * time don't retry together.
 */
function retryDelay(completedAttempts: number): number {
  const longest = Math.min(2000, 500 * 2 ** (completedAttempts - 1));
  // Picks a delay from the upper half: 250 to 499 ms after the first attempt, 500 to 999 ms after
  // the second and 1000 to 1999 ms after the third.
  return Math.floor((longest / 2) * (1 + Math.random()));
}

function cacheFailure(cacheOperation: string, cause: unknown): UpdateError {
  return createUpdateError("CACHE_IO_FAILED", { failureKind: "cache", cacheOperation }, cause);
}
