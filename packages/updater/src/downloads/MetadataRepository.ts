/*
 * Downloads channel and release manifests, stores them in the cache and reads them back with a
 * check of size and digest. The public fetch methods only choose the kind and the error code;
 * `#fetch` adds the time limit, logging and caching around `#download`, which retries, and
 * `readBody`, which enforces the size limit. A fetch succeeds only if the manifest was also
 * cached. Nothing here checks a fetched manifest's content, so callers have to verify the bytes
 * before relying on them.
 */
import { combineAbortSignals, err, ok, type Result, sleep } from "@zorvy/utils";
import { type CacheEntry, isCacheEntry } from "../CacheEntry.ts";
import type { ArtifactStore } from "../cache/ArtifactStore.ts";
import { createUpdateError, type UpdateError, type UpdateErrorCode, wrapUpdateError } from "../errors/UpdateError.ts";
import { logUpdateEvent, redactUrl } from "../log/logUpdateEvent.ts";
import { MAX_CHANNEL_MANIFEST_BYTES, MAX_RELEASE_MANIFEST_BYTES } from "../manifests/manifestFields.ts";
import { sha256 } from "../manifests/SignedEnvelope.ts";
import { describeResponse } from "./downloadArtifact.ts";
import { discardBody, requestFromOrigins, type UpdateNetwork, type UpdateResponse } from "./requestFromOrigins.ts";
import { TransferError } from "./TransferError.ts";
import { retryReasonOf, toTransferUpdateError } from "./transferFailures.ts";

type ManifestKind = "channelManifest" | "releaseManifest";
type Outcome<T = undefined> = Promise<Result<T, UpdateError>>;

/** A downloaded manifest in the cache that isn't verified yet. */
export interface FetchedManifest<Kind extends ManifestKind> {
  kind: Kind;
  /**
   * Together with `kind`, this is what `invalidate` needs, so a manifest that fails verification
   * can be passed to it as it is.
   */
  cacheKey: string;
  bytes: Uint8Array;
}

/**
 * Applies to downloads and to cached files alike.
 */
const MAX_BYTES = { channelManifest: MAX_CHANNEL_MANIFEST_BYTES, releaseManifest: MAX_RELEASE_MANIFEST_BYTES };
/** The names of the failures in the log. */
const REVALIDATION_OUTCOMES = {
  validateReference: "rejectedReference",
  verifyBytes: "bytesMismatch",
  read: "readFailed",
};
/**
 * Limits all attempts and pauses of one fetch together, not each request.
 */
const TIME_LIMIT_MS = 30_000;
/** Delays between the attempts. */
const RETRY_DELAYS_MS = [100, 250];

/** Downloads manifests and caches them for the next start. */
export class MetadataRepository {
  constructor(
    private readonly store: ArtifactStore,
    private readonly network: UpdateNetwork,
  ) {}

  fetchChannel(url: string, signal?: AbortSignal): Outcome<FetchedManifest<"channelManifest">> {
    return this.#fetch(url, "channelManifest", "CHANNEL_METADATA_UNAVAILABLE", signal);
  }

  /** Downloads the manifest of the release that a channel offers. */
  fetchRelease({ url }: { url: string }, signal?: AbortSignal): Outcome<FetchedManifest<"releaseManifest">> {
    return this.#fetch(url, "releaseManifest", "RELEASE_METADATA_UNAVAILABLE", signal);
  }

  /** Downloads the manifest of the installed release. */
  fetchInstalledRelease(url: string, signal?: AbortSignal): Outcome<FetchedManifest<"releaseManifest">> {
    // The same request as in `fetchRelease`. Only the error code differs, because without this
    // manifest there is no release to go back to.
    return this.#fetch(url, "releaseManifest", "ROLLBACK_UNAVAILABLE", signal);
  }

  /** Returns the bytes of a cached manifest if they are unchanged. */
  async revalidate(entry: CacheEntry<ManifestKind>): Outcome<Uint8Array> {
    const { kind } = entry;
    const event = "metadata.cache.revalidation.completed";
    // Logs and returns in one step, so that no refusal goes unlogged.
    const refuse = (cacheOperation: keyof typeof REVALIDATION_OUTCOMES, cause?: unknown) => {
      const context = { failureKind: "cache", cacheKind: kind, cacheOperation };
      logUpdateEvent(event, { kind, outcome: REVALIDATION_OUTCOMES[cacheOperation] }, "warn", cause);
      return err(createUpdateError("CACHE_REVALIDATION_FAILED", context, cause));
    };
    // An entry that claims more than the limit is refused without reading the file.
    if (!isCacheEntry(entry) || entry.size > MAX_BYTES[kind]) return refuse("validateReference");
    try {
      // The limit is passed again, since the file on disk may be larger than its entry says.
      const bytes = await this.store.readCompleted(entry, MAX_BYTES[entry.kind]);
      // Without bytes, the length is `undefined` and never equals the size, so a missing file is
      // refused as `verifyBytes`. The digest is only calculated if the length is right.
      const isIntact = bytes?.length === entry.size && sha256(bytes) === entry.sha256;
      if (!isIntact) return refuse("verifyBytes");
      logUpdateEvent(event, { kind, outcome: "success", bytes: bytes.length });
      return ok(bytes);
    } catch (error) {
      return refuse("read", error);
    }
  }

  async invalidate({ kind, cacheKey }: { kind: ManifestKind; cacheKey: string }): Outcome {
    try {
      await this.store.removeCompleted({ kind, cacheKey });
      return ok();
    } catch (error) {
      const context = { failureKind: "cache", cacheKind: kind, cacheOperation: "remove" };
      return err(createUpdateError("CACHE_IO_FAILED", context, error));
    }
  }

  async #fetch<Kind extends ManifestKind>(
    url: string,
    kind: Kind,
    code: UpdateErrorCode,
    callerSignal?: AbortSignal,
  ): Outcome<FetchedManifest<Kind>> {
    // The clock starts before the first request. Storing the manifest doesn't get this signal, so
    // the time limit doesn't interrupt a write.
    const signal = combineAbortSignals(callerSignal, AbortSignal.timeout(TIME_LIMIT_MS));
    const described = { kind, url: redactUrl(url) };
    logUpdateEvent("metadata.request.started", { ...described, maxBytes: MAX_BYTES[kind] });
    let bytes: Uint8Array;
    let answer: UpdateResponse | undefined;
    // Remembers the latest response for the final log event, even if the download then throws. If
    // a retry gets no response at all, the one from the attempt before is logged.
    const onAnswer = (given: UpdateResponse) => {
      answer = given;
    };
    // Called once for each fetch, whichever way it ends. The presence of an error decides the log
    // level.
    const logEnd = (outcome: unknown, fields: Record<string, unknown>, error?: unknown) => {
      const end = { ...described, outcome, ...fields, ...describeResponse(answer) };
      logUpdateEvent("metadata.request.completed", end, error ? "warn" : "info", error);
    };
    try {
      bytes = await this.#download(url, MAX_BYTES[kind], signal, onAnswer);
    } catch (error) {
      const failure = toTransferUpdateError(code, error, signal);
      logEnd(failure.context.failureKind, failure.context, error);
      return err(failure);
    }
    try {
      // Stores the bytes before returning them. If that fails, the whole fetch fails, although the
      // download succeeded.
      const { cacheKey } = await this.store.storeCompleted(kind, bytes);
      logEnd("success", { bytes: bytes.length });
      return ok({ kind, cacheKey, bytes });
    } catch (error) {
      const context = { failureKind: "cache", cacheKind: kind, cacheOperation: "write" };
      logEnd("cacheWriteFailed", context, error);
      // Passes the code of the fetch here as well, with the cache error inside, so that callers
      // can handle both steps alike.
      return err(wrapUpdateError(code, createUpdateError("CACHE_IO_FAILED", context, error), context));
    }
  }

  /** `onAnswer` is called for each response, even an invalid one. */
  async #download(
    url: string,
    maxBytes: number,
    signal: AbortSignal,
    onAnswer: (answer: UpdateResponse) => void,
  ): Promise<Uint8Array> {
    // The attempt number is also the index of the next delay. Failures 0 and 1 wait 100 and 250
    // ms; failure 2 finds no delay and is thrown, which makes three attempts.
    for (let attempt = 0; ; attempt++) {
      try {
        const answer = await requestFromOrigins(url, this.network, { signal });
        // Has to come before the body is read, or rejected responses would be missing from the
        // log.
        onAnswer(answer);
        // Needs the `await`, so that a failure in the middle of the body is retried too.
        return await readBody(answer.response, maxBytes, signal);
      } catch (error) {
        const delay = RETRY_DELAYS_MS[attempt];
        if (delay === undefined || signal.aborted || !retryReasonOf(error)) throw error;
        await sleep(delay, signal);
      }
    }
  }
}

/**
 * Returns the whole body or throws; a partial manifest is never returned.
 */
async function readBody(response: Response, maxBytes: number, signal: AbortSignal): Promise<Uint8Array> {
  if (!response.ok) {
    // An unread body can keep its connection occupied.
    await discardBody(response, "metadata.responseBody.cancel.failed");
    throw new TransferError({ failureKind: "httpStatus", httpStatus: response.status });
  }
  const chunks: Uint8Array[] = [];
  let observedBytes = 0;
  try {
    // `preventCancel` leaves the stream open when the loop throws, so that `discardBody` below can
    // cancel it and log a failure to do so. A response without a body gives zero bytes.
    for await (const chunk of response.body?.values({ preventCancel: true }) ?? []) {
      observedBytes += chunk.length;
      // Counts what really arrives instead of trusting a header. The chunk that crosses the limit
      // isn't kept, while a body of exactly `maxBytes` is accepted.
      if (observedBytes > maxBytes) throw new TransferError({ failureKind: "tooLarge", maxBytes, observedBytes });
      chunks.push(chunk);
    }
  } catch (error) {
    await discardBody(response, `metadata.reader.${signal.aborted ? "abort" : "cancel"}.failed`, error);
    throw error;
  }
  return Buffer.concat(chunks);
}
