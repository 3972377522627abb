import type { CacheEntry } from "../CacheEntry.ts";
import type { ArtifactStore } from "../cache/ArtifactStore.ts";
import { digestFile } from "../cache/digestFile.ts";
import type { IncomingFile } from "../cache/IncomingFile.ts";
import type { PartialDownload } from "../cache/IncomingFiles.ts";
import { type ArtifactRole, isDownloadOf, isStrongEtag, type ResumeMetadata } from "../cache/ResumeMetadata.ts";
import type { DownloadProgress } from "../flow/deriveUpdateStatus.ts";
import { logUpdateEvent, logUpdateWarning, redactUrl } from "../log/logUpdateEvent.ts";
import type { ArtifactDescriptor } from "../manifests/ReleaseManifest.ts";
import { dropBody, requestFromOrigins, type UpdateNetwork } from "./requestFromOrigins.ts";
import { TransferError } from "./TransferError.ts";

export interface ArtifactDownload {
  artifact: ArtifactDescriptor;
  role: ArtifactRole;
  onProgress: (progress: DownloadProgress) => void;
  signal: AbortSignal;
  /** False begins from the first byte, whatever an earlier attempt has left. */
  mayResume: boolean;
}

/** A file that is about to receive an answer. Without one it is complete already. */
interface Transfer {
  file: IncomingFile;
  response?: Response;
}

const PROGRESS_STEP = 1024 * 1024;
const LOGGED_PERCENT = 25;
const UNREAD_BODY = "artifact.responseBody.cancel.failed";

/**
 * Brings an installer into the cache. What an earlier attempt has left is used, as long as the server still has the same
 * file. Throws a `TransferError`, or what the network or the cache throws.
 */
export async function downloadArtifact(
  store: ArtifactStore,
  network: UpdateNetwork,
  download: ArtifactDownload,
): Promise<CacheEntry<"artifact">> {
  const { artifact, role, signal } = download;
  const described = { item: role, url: redactUrl(artifact.url), expectedBytes: artifact.size };
  const started = performance.now();
  const cached = await store.findArtifact(artifact, signal);
  if (cached) return cached;
  logUpdateEvent("artifact.request.started", described);
  try {
    const transfer = await beginTransfer(store, network, download);
    const resumedBytes = transfer.file.size;
    const entry = await finishTransfer(store, transfer, download);
    const durationMs = Math.round(performance.now() - started);
    const outcome = !transfer.response ? "recovered" : resumedBytes ? "resumed" : "downloaded";
    logUpdateEvent("artifact.request.completed", { ...described, outcome, resumedBytes, durationMs });
    return entry;
  } catch (error) {
    const failure = error instanceof TransferError ? error.failure : { failureKind: "exception" };
    logUpdateEvent("artifact.request.completed", { ...described, ...failure }, "warn", error);
    throw error;
  }
}

async function beginTransfer(
  store: ArtifactStore,
  network: UpdateNetwork,
  { artifact, role, signal, mayResume }: ArtifactDownload,
): Promise<Transfer> {
  const request = async (headers: Record<string, string>) => {
    // A packed answer would have another tag and other ranges than the file.
    const init = { signal, headers: { "Accept-Encoding": "identity", ...headers } };
    return (await requestFromOrigins(artifact.url, network, init)).response;
  };
  const begin = async (response: Response) => ({ file: await createFile(store, response, artifact, role), response });

  const partial = mayResume ? findPartial(await store.listResumableIncoming(), artifact, role) : undefined;
  const file = partial && (await store.openResumableIncoming(partial));
  if (!file) return begin(await request({}));
  if (file.size === artifact.size) return { file };
  const { metadata } = partial;
  try {
    const response = await request({ "If-Match": metadata.etag, Range: `bytes=${file.size}-` });
    const refusal = await whyNotResumed(response, metadata);
    if (!refusal) return { file, response };
    logUpdateEvent("artifact.resume.rejected", { item: role, reason: refusal, httpStatus: response.status }, "warn");
    await file.discard();
    // The server has sent the whole file instead.
    if (response.status === 200) return await begin(response);
    await dropBody(response, UNREAD_BODY);
  } catch (error) {
    await giveUp(file, "release");
    throw error;
  }
  return begin(await request({}));
}

async function createFile(
  store: ArtifactStore,
  response: Response,
  { url, kind, fileName, size, sha256 }: ArtifactDescriptor,
  role: ArtifactRole,
): Promise<IncomingFile> {
  try {
    if (response.status !== 200) throw new TransferError({ failureKind: "httpStatus", httpStatus: response.status });
    const etag = response.headers.get("etag");
    return await store.createIncoming(
      isStrongEtag(etag) ? { role, url, kind, fileName, size, sha256, etag } : undefined,
    );
  } catch (error) {
    await dropBody(response, UNREAD_BODY);
    throw error;
  }
}

/** Whatever goes wrong with that, the failure before it is the one to tell. */
async function giveUp(file: IncomingFile, way: "release" | "discard"): Promise<void> {
  await file[way]().catch((error) => logUpdateWarning(`artifact.incoming.${way}.failed`, error));
}

/** Writes the answer into the file, and takes that into the cache if it is what was asked for. */
async function finishTransfer(
  store: ArtifactStore,
  { file, response }: Transfer,
  download: ArtifactDownload,
): Promise<CacheEntry<"artifact">> {
  const { artifact, signal } = download;
  try {
    if (response) await writeBody(response, file, download);
    await file.close();
    const entry = await digestFile(file.path, "artifact", signal);
    const event = "artifact.verification.completed";
    for (const reason of ["size", "sha256"] as const) {
      if (entry[reason] === artifact[reason]) continue;
      logUpdateEvent(
        event,
        { outcome: `${reason}Mismatch`, expected: artifact[reason], observed: entry[reason] },
        "warn",
      );
      throw new TransferError({ failureKind: "integrity", reason });
    }
    await store.promoteArtifact(file, entry);
    logUpdateEvent(event, { outcome: "success", bytes: entry.size, sha256: entry.sha256, cacheKey: entry.cacheKey });
    return entry;
  } catch (error) {
    const isWorthless = error instanceof TransferError && error.failure.failureKind !== "network";
    await giveUp(file, isWorthless ? "discard" : "release");
    throw error;
  }
}

async function writeBody(
  response: Response,
  file: IncomingFile,
  { artifact, role, onProgress }: ArtifactDownload,
): Promise<void> {
  let reported = -PROGRESS_STEP;
  const report = () => {
    reported = file.size;
    onProgress({ item: role, transferredBytes: file.size, totalBytes: artifact.size });
  };
  const quarter = () => Math.floor((file.size / artifact.size) * (100 / LOGGED_PERCENT));
  let logged = quarter();
  if (file.size) report();
  try {
    for await (const chunk of response.body?.values({ preventCancel: true }) ?? []) {
      const observedBytes = file.size + chunk.length;
      if (observedBytes > artifact.size) {
        throw new TransferError({ failureKind: "tooLarge", maxBytes: artifact.size, observedBytes });
      }
      await file.write(chunk);
      if (file.size - reported >= PROGRESS_STEP || file.size === artifact.size) report();
      if (quarter() === logged) continue;
      logged = quarter();
      const progress = { transferredBytes: file.size, totalBytes: artifact.size, percent: logged * LOGGED_PERCENT };
      logUpdateEvent("artifact.transfer.progress", { item: role, ...progress });
    }
  } catch (error) {
    // A connection that has broken can only say so again.
    await response.body?.cancel().catch((again) => {
      if (again !== error) logUpdateWarning("artifact.reader.cancel.failed", again);
    });
    throw error;
  }
  if (response.status === 206 && file.size < artifact.size) {
    throw new TransferError({ failureKind: "network", expectedBytes: artifact.size, observedBytes: file.size });
  }
}

/** The download of this file that has come the furthest. */
export function findPartial(
  partials: readonly PartialDownload[],
  artifact: ArtifactDescriptor,
  role: ArtifactRole,
): PartialDownload | undefined {
  return partials
    .filter(({ metadata }) => isDownloadOf(metadata, artifact, role))
    .toSorted((a, b) => b.metadata.localSize - a.metadata.localSize)[0];
}

/** Throws when the answer is a failure that says nothing about the file. */
async function whyNotResumed(
  response: Response,
  { etag, localSize, size }: ResumeMetadata,
): Promise<string | undefined> {
  const { status, headers, ok } = response;
  if (status === 206) {
    if (headers.get("etag") !== etag) return "etag";
    return headers.get("content-range") === `bytes ${localSize}-${size - 1}/${size}` ? undefined : "contentRange";
  }
  if (status === 200) return "rangeIgnored";
  if (status === 412) return "preconditionFailed";
  if (status === 416) return "rangeUnsatisfied";
  if (ok) return "unexpectedStatus";
  await dropBody(response);
  throw new TransferError({ failureKind: "httpStatus", httpStatus: status });
}
