import { err, joinSignals, ok, type Result, sleep } from "@zorvy/utils";
import type { CacheEntry } from "../CacheEntry.ts";
import type { ArtifactStore } from "../cache/ArtifactStore.ts";
import { createUpdateError, type UpdateError, type UpdateErrorCode, wrapUpdateError } from "../errors/UpdateError.ts";
import { logUpdateEvent, redactUrl } from "../log/logUpdateEvent.ts";
import { MAX_CHANNEL_MANIFEST_BYTES, MAX_RELEASE_MANIFEST_BYTES } from "../manifests/manifestFields.ts";
import { sha256 } from "../manifests/SignedEnvelope.ts";
import { dropBody, requestFromOrigins, type UpdateNetwork } from "./requestFromOrigins.ts";
import { TransferError } from "./TransferError.ts";
import { toTransferUpdateError, whyRetry } from "./transferFailures.ts";

type ManifestKind = "channelManifest" | "releaseManifest";
type Outcome<T = undefined> = Promise<Result<T, UpdateError>>;

/** A manifest as it came, in the cache but not yet verified. */
export interface FetchedManifest<Kind extends ManifestKind> {
  kind: Kind;
  cacheKey: string;
  bytes: Uint8Array;
}

const MAX_BYTES = { channelManifest: MAX_CHANNEL_MANIFEST_BYTES, releaseManifest: MAX_RELEASE_MANIFEST_BYTES };
const TIME_LIMIT_MS = 30_000;
/** The waits between the attempts. */
const RETRY_DELAYS_MS = [100, 250];

/** Fetches manifests, and keeps them for the next start. */
export class MetadataRepository {
  constructor(
    private readonly store: ArtifactStore,
    private readonly network: UpdateNetwork,
  ) {}

  fetchChannel(url: string, signal?: AbortSignal): Outcome<FetchedManifest<"channelManifest">> {
    return this.#fetch(url, "channelManifest", "CHANNEL_METADATA_UNAVAILABLE", signal);
  }

  /** The manifest of the release that a channel offers. */
  fetchRelease({ url }: { url: string }, signal?: AbortSignal): Outcome<FetchedManifest<"releaseManifest">> {
    return this.#fetch(url, "releaseManifest", "RELEASE_METADATA_UNAVAILABLE", signal);
  }

  /** The manifest of the installed release. */
  fetchInstalledRelease(url: string, signal?: AbortSignal): Outcome<FetchedManifest<"releaseManifest">> {
    return this.#fetch(url, "releaseManifest", "ROLLBACK_UNAVAILABLE", signal);
  }

  /** The bytes of a cached manifest, if they are still what they were. */
  async revalidate(entry: CacheEntry<ManifestKind>): Outcome<Uint8Array> {
    const { kind } = entry;
    const event = "metadata.cache.revalidation.completed";
    const refuse = (cacheOperation: "verifyBytes" | "read", cause?: unknown) => {
      const context = { failureKind: "cache", cacheKind: kind, cacheOperation };
      const outcome = cacheOperation === "read" ? "readFailed" : "bytesMismatch";
      logUpdateEvent(event, { kind, outcome }, "warn", cause);
      return err(createUpdateError("CACHE_REVALIDATION_FAILED", context, cause));
    };
    try {
      const bytes = await this.store.readCompleted(entry, MAX_BYTES[entry.kind]);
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
    const signal = joinSignals(callerSignal, AbortSignal.timeout(TIME_LIMIT_MS));
    const described = { kind, url: redactUrl(url) };
    logUpdateEvent("metadata.request.started", { ...described, maxBytes: MAX_BYTES[kind] });
    let bytes: Uint8Array;
    try {
      bytes = await this.#download(url, MAX_BYTES[kind], signal);
    } catch (error) {
      const failure = toTransferUpdateError(code, error, signal);
      logUpdateEvent("metadata.request.completed", { ...described, ...failure.context }, "warn", error);
      return err(failure);
    }
    try {
      const { cacheKey } = await this.store.storeCompleted(kind, bytes);
      logUpdateEvent("metadata.request.completed", { ...described, outcome: "success", bytes: bytes.length });
      return ok({ kind, cacheKey, bytes });
    } catch (error) {
      const context = { failureKind: "cache", cacheKind: kind, cacheOperation: "write" };
      logUpdateEvent("metadata.request.completed", { ...described, ...context }, "warn", error);
      return err(wrapUpdateError(code, createUpdateError("CACHE_IO_FAILED", context, error), context));
    }
  }

  async #download(url: string, maxBytes: number, signal: AbortSignal): Promise<Uint8Array> {
    for (let attempt = 0; ; attempt++) {
      try {
        return await this.#request(url, maxBytes, signal);
      } catch (error) {
        const delay = RETRY_DELAYS_MS[attempt];
        if (delay === undefined || signal.aborted || !whyRetry(error)) throw error;
        await sleep(delay, signal);
      }
    }
  }

  async #request(url: string, maxBytes: number, signal: AbortSignal): Promise<Uint8Array> {
    const { response } = await requestFromOrigins(url, this.network, { signal });
    if (!response.ok) {
      await dropBody(response, "metadata.responseBody.cancel.failed");
      throw new TransferError({ failureKind: "httpStatus", httpStatus: response.status });
    }
    const chunks: Uint8Array[] = [];
    let observedBytes = 0;
    for await (const chunk of response.body ?? []) {
      observedBytes += chunk.length;
      if (observedBytes > maxBytes) throw new TransferError({ failureKind: "tooLarge", maxBytes, observedBytes });
      chunks.push(chunk);
    }
    return Buffer.concat(chunks);
  }
}
