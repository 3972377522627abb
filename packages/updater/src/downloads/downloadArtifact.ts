/*
 * Brings one installer into the cache, making a single attempt per call; retrying is left to the
 * caller. `downloadArtifact` returns a cached copy at once or looks for a partial file, lets
 * `beginTransfer` settle on a file and a response, lets `receive` write and digest the file, and
 * lets `promote` compare the result with the manifest. The open `IncomingFile` passes through
 * these steps, and the step that fails has to give it up: released if its bytes may still be
 * useful, discarded if they are wrong.
 */
import type { CacheEntry } from "../CacheEntry.ts";
import type { ArtifactStore } from "../cache/ArtifactStore.ts";
import { digestFile } from "../cache/digestFile.ts";
import type { IncomingFile } from "../cache/IncomingFile.ts";
import type { PartialDownload } from "../cache/IncomingFiles.ts";
import { type ArtifactRole, belongsToArtifact, isStrongEtag, type ResumeMetadata } from "../cache/ResumeMetadata.ts";
import type { DownloadProgress } from "../flow/deriveUpdateStatus.ts";
import { logUpdateEvent, logUpdateWarning, measureDuration, redactUrl } from "../log/logUpdateEvent.ts";
import type { ArtifactDescriptor } from "../manifests/ReleaseManifest.ts";
import { discardBody, requestFromOrigins, type UpdateNetwork, type UpdateResponse } from "./requestFromOrigins.ts";
import { TransferError } from "./TransferError.ts";

export interface ArtifactDownload {
  artifact: ArtifactDescriptor;
  role: ArtifactRole;
  onProgress: (progress: DownloadProgress) => void;
  signal: AbortSignal;
  /** Whether to resume an earlier attempt instead of starting again. */
  mayResume: boolean;
}

/** A file, and the response that will be written to it. Without a response, the file is already complete. */
interface Transfer {
  file: IncomingFile;
  answer?: UpdateResponse;
}

/**
 * The least number of new bytes between two progress reports, except for the last one.
 */
const PROGRESS_STEP = 1024 * 1024;
const LOGGED_PERCENT = 25;
const UNREAD_BODY = "artifact.responseBody.cancel.failed";

/**
 * Downloads an installer into the cache. Resumes an earlier attempt if the file on the server is still the same. Throws
 * a `TransferError`, or an error of the network or the cache.
 */
export async function downloadArtifact(
  store: ArtifactStore,
  network: UpdateNetwork,
  download: ArtifactDownload,
): Promise<CacheEntry<"artifact">> {
  const { artifact, role, signal, mayResume } = download;
  // A hit returns before anything is logged or measured, so request events stand for real
  // transfers or recovered files.
  const cached = await store.findArtifact(artifact, signal);
  if (cached) return cached;
  const measured = measureDuration();
  const partial = mayResume ? findPartial(await store.listResumableIncoming(), artifact, role) : undefined;
  const described = { item: role, url: redactUrl(artifact.url) };
  logUpdateEvent("artifact.request.started", {
    ...described,
    expectedBytes: artifact.size,
    expectedSha256: artifact.sha256,
    resumeBytes: partial?.metadata.localSize ?? 0,
  });
  let file: IncomingFile;
  let entry: CacheEntry<"artifact">;
  try {
    const transfer = await beginTransfer(store, network, download, partial);
    file = transfer.file;
    // Has to be determined before `receive`, because writing makes `file.size` grow and a new
    // download would then look resumed.
    const outcome = !transfer.answer ? "recovered" : file.size ? "resumed" : "downloaded";
    entry = await receive(transfer, download);
    const { size: bytes, sha256 } = entry;
    const received = { ...described, outcome, bytes, sha256, ...describeResponse(transfer.answer), ...measured() };
    logUpdateEvent("artifact.request.completed", received);
  } catch (error) {
    const failure = { ...described, outcome: outcomeOf(error), ...measured() };
    const details = error instanceof TransferError ? error.failure : {};
    logUpdateEvent("artifact.request.completed", { ...failure, ...details }, "warn", error);
    throw error;
  }
  // Stays outside the `try`: the request has already been logged as completed, and `promote` logs
  // its own outcome. Inside, a wrong digest would be logged as a failed request too.
  return promote(store, file, entry, artifact, measured);
}

/** Returns the log fields of a response. */
export function describeResponse(answer: UpdateResponse | undefined): Record<string, unknown> {
  if (!answer) return {};
  const { response, finalUrl, redirectCount } = answer;
  return {
    httpStatus: response.status,
    finalUrl: redactUrl(finalUrl),
    redirected: redirectCount > 0,
    redirectCount,
  };
}

/**
 * A body that ended early isn't named by its kind but falls through to `networkOrStream`, like
 * other connection errors. `TimeoutError` is what `AbortSignal.timeout` raises; `AbortError` is
 * the default of an ordinary abort.
 */
function outcomeOf(error: unknown): string {
  if (error instanceof TransferError && error.failure.failureKind !== "network") return error.failure.failureKind;
  const name = error instanceof Error ? error.name : "";
  return name === "TimeoutError" ? "timeout" : name === "AbortError" ? "cancelled" : "networkOrStream";
}

async function beginTransfer(
  store: ArtifactStore,
  network: UpdateNetwork,
  { artifact, role, signal }: ArtifactDownload,
  partial: PartialDownload | undefined,
): Promise<Transfer> {
  const request = (headers: Record<string, string>) => {
    // A compressed response would have another tag and other ranges than the file.
    const init = { signal, headers: { "Accept-Encoding": "identity", ...headers } };
    return requestFromOrigins(artifact.url, network, init);
  };
  const begin = async (answer: UpdateResponse) => {
    return { file: await createFile(store, answer.response, artifact, role), answer };
  };

  // The store may not return a file for the partial download; then the download starts from the
  // beginning.
  const file = partial && (await store.openResumableIncoming(partial));
  if (!file) return begin(await request({}));
  // All bytes are there, for example after a failed promotion. A range that starts at the end of
  // the file couldn't be satisfied, so no request is made, but `receive` still checks the digest.
  if (file.size === artifact.size) return { file };
  const { metadata } = partial;
  try {
    // `If-Match` makes the server refuse if its file has changed, so that bytes of two versions
    // aren't joined. With 300 bytes on disk, the range is `bytes=300-`.
    const answer = await request({ "If-Match": metadata.etag, Range: `bytes=${file.size}-` });
    const { response } = answer;
    const reason = await whyNotResumed(response, metadata);
    if (!reason) return { file, answer };
    const rejection = { item: role, url: redactUrl(artifact.url), reason, httpStatus: response.status };
    logUpdateEvent("artifact.resume.rejected", rejection, "warn");
    // The old bytes can't be continued, so they go before a new file is created.
    await file.discard();
    // The server has sent the whole file instead of the requested range.
    if (response.status === 200) return await begin(answer);
    // Other rejected responses hold nothing usable. The installer is requested again below,
    // without a range.
    await discardBody(response, UNREAD_BODY);
  } catch (error) {
    // An error such as a 503 or a lost connection says nothing about the stored bytes, so they are
    // kept for a later attempt.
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
    // Stricter than `response.ok`: a new file has to start at byte 0, which a 206 doesn't promise.
    if (response.status !== 200) throw new TransferError({ failureKind: "httpStatus", httpStatus: response.status });
    const etag = response.headers.get("etag");
    // `If-Match` compares tags strongly, so a weak or missing tag is no use for resuming. The file
    // is then created without metadata.
    return await store.createIncoming(
      isStrongEtag(etag) ? { role, url, kind, fileName, size, sha256, etag } : undefined,
    );
  } catch (error) {
    await discardBody(response, UNREAD_BODY);
    throw error;
  }
}

/** Only logs an error of the clean-up, so that the original failure is reported. */
async function giveUp(file: IncomingFile, way: "release" | "discard"): Promise<void> {
  await file[way]().catch((error) => logUpdateWarning(`artifact.incoming.${way}.failed`, error));
}

/** Writes the response to the file and returns its digests. After a failure, keeps a file that can be resumed. */
async function receive({ file, answer }: Transfer, download: ArtifactDownload): Promise<CacheEntry<"artifact">> {
  const { artifact, role, signal, onProgress } = download;
  try {
    if (answer) await writeBody(answer.response, file, download);
    else onProgress({ item: role, transferredBytes: file.size, totalBytes: artifact.size });
    // Closes the file before it is read again by its path. The digest covers the whole file,
    // including bytes from earlier attempts.
    await file.close();
    return await digestFile(file.path, "artifact", signal);
  } catch (error) {
    // Too many bytes can't become right by continuing. After a lost connection, a timeout or a
    // cancellation, the bytes so far remain useful.
    const isWorthless = error instanceof TransferError && error.failure.failureKind !== "network";
    await giveUp(file, isWorthless ? "discard" : "release");
    throw error;
  }
}

/** Moves a file into the cache if it has the expected size and digest. */
async function promote(
  store: ArtifactStore,
  file: IncomingFile,
  entry: CacheEntry<"artifact">,
  artifact: ArtifactDescriptor,
  measured: () => { durationMs: number },
): Promise<CacheEntry<"artifact">> {
  const event = "artifact.verification.completed";
  // Throws in every case, so the code after a call only runs if the check has passed.
  const refuse = async (reason: "size" | "sha256", fields: Record<string, unknown>) => {
    await giveUp(file, "discard");
    logUpdateEvent(event, { outcome: `${reason}Mismatch`, ...fields, ...measured() }, "warn");
    throw new TransferError({ failureKind: "integrity", reason });
  };
  const { size: bytes, sha256, cacheKey } = entry;
  // Comes first because a file of the wrong length has the wrong digest too, and the size explains
  // more.
  if (bytes !== artifact.size) await refuse("size", { expectedBytes: artifact.size, observedBytes: bytes });
  if (sha256 !== artifact.sha256) {
    await refuse("sha256", { expectedSha256: artifact.sha256, observedSha256: sha256 });
  }
  try {
    await store.promoteArtifact(file, entry);
  } catch (error) {
    // The bytes have been verified and only the move failed, so the file is released instead of
    // discarded.
    await giveUp(file, "release");
    logUpdateWarning(event, error, { outcome: "cachePromotionFailed", bytes, ...measured() });
    throw error;
  }
  logUpdateEvent(event, { outcome: "success", bytes, sha256, cacheKey, ...measured() });
  return entry;
}

async function writeBody(
  response: Response,
  file: IncomingFile,
  { artifact, role, onProgress }: ArtifactDownload,
): Promise<void> {
  // Starts one step below zero, so that the first chunk of a new file is reported however small it
  // is.
  let reported = -PROGRESS_STEP;
  const report = () => {
    reported = file.size;
    onProgress({ item: role, transferredBytes: file.size, totalBytes: artifact.size });
  };
  // Counts completed quarters: 620 of 1000 bytes give floor(0.62 × 4) = 2, which is logged as 50
  // percent.
  const quarter = () => Math.floor((file.size / artifact.size) * (100 / LOGGED_PERCENT));
  // Starts at the quarter already reached, so a resumed download doesn't log earlier ones again.
  let logged = quarter();
  // Shows resumed bytes at once, without waiting for the first chunk.
  if (file.size) report();
  try {
    for await (const chunk of response.body?.values({ preventCancel: true }) ?? []) {
      const observedBytes = file.size + chunk.length;
      // Checked before writing, so the file never grows beyond the expected size.
      if (observedBytes > artifact.size) {
        throw new TransferError({ failureKind: "tooLarge", maxBytes: artifact.size, observedBytes });
      }
      await file.write(chunk);
      // The second condition makes sure that completion is reported even if the last step is
      // smaller than 1 MiB.
      if (file.size - reported >= PROGRESS_STEP || file.size === artifact.size) report();
      if (quarter() === logged) continue;
      logged = quarter();
      const progress = { transferredBytes: file.size, totalBytes: artifact.size, percent: logged * LOGGED_PERCENT };
      logUpdateEvent("artifact.transfer.progress", { item: role, ...progress });
    }
  } catch (error) {
    await discardBody(response, "artifact.reader.cancel.failed", error);
    throw error;
  }
  // Reported as `network`, so that `receive` keeps the bytes for resuming. A 200 response that
  // ends early isn't caught here; `promote` refuses it for its size.
  if (response.status === 206 && file.size < artifact.size) {
    throw new TransferError({ failureKind: "network", expectedBytes: artifact.size, observedBytes: file.size });
  }
}

/** Returns the largest partial download of this file. */
export function findPartial(
  partials: readonly PartialDownload[],
  artifact: ArtifactDescriptor,
  role: ArtifactRole,
): PartialDownload | undefined {
  // Sorts a copy, since the list is read-only. Without a match, the first element is `undefined`.
  return partials
    .filter(({ metadata }) => belongsToArtifact(metadata, artifact, role))
    .toSorted((a, b) => b.metadata.localSize - a.metadata.localSize)[0];
}

/**
 * Returns why a download can't be resumed, or `undefined` if it can. Throws if the request failed for reasons unrelated
 * to the file.
 */
async function whyNotResumed(
  response: Response,
  { etag, localSize, size }: ResumeMetadata,
): Promise<string | undefined> {
  const { status, headers, ok } = response;
  if (status === 206) {
    if (headers.get("etag") !== etag) return "etag";
    // The range must start where the file ends and reach the last byte: for 300 of 1000 bytes,
    // `bytes 300-999/1000`. The request used `file.size`, so `localSize` has to agree with it or
    // the response is rejected.
    return headers.get("content-range") === `bytes ${localSize}-${size - 1}/${size}` ? undefined : "contentRange";
  }
  // `beginTransfer` uses this response for a new file, so its body must stay unread here.
  if (status === 200) return "rangeIgnored";
  if (status === 412) return "preconditionFailed";
  if (status === 416) return "rangeUnsatisfied";
  // Any other success status, such as 204, can't be appended to the file.
  if (ok) return "unexpectedStatus";
  // The remaining statuses don't show that the file has changed, so this throws instead of
  // returning a reason, which would discard the partial file.
  await discardBody(response);
  throw new TransferError({ failureKind: "httpStatus", httpStatus: status });
}
