/*
 * Turns the server's version of the open document into a file. `execute` waits until the server
 * has the user's edits, requests an export, learns its result from whichever source answers first,
 * and downloads the file with a token. A change of the timeline discards the export and starts
 * another attempt. `ExportNotReadyError` marks the failures after which `downloadDocument` falls
 * back to a copy from the web page, so throwing another error type here bypasses that fallback.
 * The executor has no fields and reads `editingSession` anew in each method.
 */
import { appStore } from "@zorvy/editor-shared";
import { type ExportFormat, type NetworkError, RequestErrorCode } from "@zorvy/session-client";
import { logger, service } from "@zorvy/signals";
import { sleep, startTimer, VError, withResolvers, withTimeout } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { hasUnsentChanges } from "../session/hasUnsentChanges.ts";
import { waitUntil } from "../session/waitUntil.ts";

/** The server can't create a file from its current version of the document. */
export class ExportNotReadyError extends VError {
  override name = "ExportNotReadyError";
}

/** The server's values for the purpose of a download: to be saved, or to be displayed. */
export const ExportMode = { Attachment: "ATTACHEMENT", Inline: "INLINE" } as const;
export type ExportMode = (typeof ExportMode)[keyof typeof ExportMode];

/**
 * "failed" ends the export with an `ExportNotReadyError`, while "timelineChanged" allows another
 * attempt.
 */
type ExportResult = "ready" | "failed" | "timelineChanged";

const ATTEMPTS = 2;
const POLLING_INTERVAL = 5000;
/**
 * Limits the polling of one attempt. At intervals of 5 seconds that is at most 36 polls.
 */
const MAX_EXPORT_MS = 180_000;
const MAX_SENDING_MS = 30_000;

/** Lets the server create a file of the document that includes all edits of the user, and downloads it. */
export class ExportExecutor {
  /** `options` are passed to the server unchanged. */
  async execute(format: ExportFormat, options: object, signal: AbortSignal, mode: ExportMode): Promise<Blob> {
    const { client, requestPath, store } = editingSession;
    // Has to precede the request, because the server makes the file from the edits it has.
    await this.#sendEdits(signal);
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      // Noted before the request, so that a change during the request counts too: if 4 is noted
      // and the store has 5 when the answer arrives, the attempt is discarded.
      const { timeline } = store;
      const exportId = (await client.session.export(requestPath, { format }, options, { signal }))?.exportId;
      if (!exportId) throw new VError("export id is not defined for {format}", { additional: { format } });
      const result = await this.#waitForResult(exportId, timeline, signal);
      if (result === "failed") {
        throw new ExportNotReadyError("export {exportId} is not ready", { additional: { exportId } });
      }
      if (result === "ready") return this.#download(exportId, mode, signal);
      // Only "timelineChanged" gets this far. Another attempt is pointless once the session is
      // deadlocked.
      if (appStore.isDeadlocked) {
        const additional = { exportId };
        throw new VError("export {exportId} is interrupted by deadlock after timeline change", { additional });
      }
    }
    throw new VError("export attempts are exhausted after timeline changes");
  }

  async #sendEdits(signal: AbortSignal): Promise<void> {
    const makeError = () => new ExportNotReadyError("The server doesn't have all edits");
    // Refused edits stay unsent, so waiting for them would only use up the time limit. As a
    // refusal also ends the wait, the edits are checked again afterwards.
    const isDecided = () => !hasUnsentChanges() || !!editingSession.sync?.isRefused;
    await withTimeout(waitUntil(isDecided, signal), MAX_SENDING_MS, makeError);
    if (hasUnsentChanges()) throw makeError();
  }

  async #waitForResult(exportId: string, timeline: number, signal: AbortSignal): Promise<ExportResult> {
    // Ends the two losers of the race. `waiting` aborts either through the caller's signal or
    // through this one, in the `finally` block, however the race ends.
    const decided = new AbortController();
    const waiting = AbortSignal.any([signal, decided.signal]);
    const hasTimelineChanged = () => editingSession.store.timeline !== timeline;
    try {
      return await Promise.race([
        this.#hearResult(exportId, waiting),
        this.#pollResult(exportId, waiting),
        waitUntil(hasTimelineChanged, waiting).then(() => "timelineChanged" as const),
      ]);
    } finally {
      decided.abort();
    }
  }

  #hearResult(exportId: string, signal: AbortSignal): Promise<ExportResult> {
    const { promise, resolve } = withResolvers<ExportResult>();
    const stopListening = editingSession.push.onNotification((notification) => {
      if (notification.operation !== "WORKER") return;
      const { type, exportId: readyId } = notification.content;
      if (type === "exportReady" && readyId === exportId) resolve("ready");
      if (type === "snapshotException") resolve("failed");
    });
    // Running out of time is only logged here. This promise then stays pending, and `#pollResult`,
    // which has the same limit, decides on the failure.
    const stopTimer = startTimer(() => {
      const additional = { timeout: MAX_EXPORT_MS };
      logger.warn("Waiting for 'exportReady' WS message timed out after {timeout}ms", "network", { additional });
    }, MAX_EXPORT_MS);
    const stop = () => {
      stopListening();
      stopTimer();
    };
    // The abort is the only thing that removes the listener and the timer, so the signal passed in
    // has to abort eventually.
    signal.addEventListener("abort", stop, { once: true });
    return promise;
  }

  /** A fallback in case the message from the push channel is lost. */
  async #pollResult(exportId: string, signal: AbortSignal): Promise<ExportResult> {
    const { client, requestPath } = editingSession;
    for (const start = Date.now(); Date.now() - start < MAX_EXPORT_MS; ) {
      // The pause comes first, so an export that is announced within 5 seconds needs no poll.
      await sleep(POLLING_INTERVAL, signal);
      try {
        const status = (await client.session.pollExport(requestPath, { exportId }, { signal }))?.status;
        if (status === "READY") return "ready";
        // A missing status counts as a failure too, but only an unknown one is logged.
        if (status !== "IN_PROGRESS") {
          if (status && status !== "FAILED") logger.warn(`Unknown export status ${status}`, "network");
          return "failed";
        }
      } catch (error) {
        // An abort isn't a polling error, so it is passed on before anything is logged. Of the
        // other errors only a 404 is final, and the rest are retried after the next pause.
        signal.throwIfAborted();
        const { status } = error as NetworkError;
        logger.warn(`Export status polling failed, status code ${status}`, "network");
        if (status === RequestErrorCode.e404) return "failed";
      }
    }
    const additional = { timeout: MAX_EXPORT_MS };
    logger.warn("Export READY status polling timed out after {timeout}", "network", { additional });
    return "failed";
  }

  async #download(exportId: string, mode: ExportMode, signal: AbortSignal): Promise<Blob> {
    const { client, requestPath } = editingSession;
    const token = (await client.session.downloadExportToken(requestPath, { exportId }, { signal }))?.token;
    if (!token) throw new VError("export token is not defined for {exportId}", { additional: { exportId } });
    return client.session.directDownloadExport(token, requestPath, { mode }, { signal });
  }
}

export const exportExecutor = service(ExportExecutor);
