import { toastStore } from "@zorvy/design-system/core";
import { exportService, printExecutor, sessionMessages, showPreparingNotice } from "@zorvy/editor-shared";
import type { ExportFormat } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { waitUntil } from "../session/waitUntil.ts";
import { ExportMode, ExportNotReadyError, exportExecutor } from "./ExportExecutor.ts";
import { fileNameOf } from "./fileNameOf.ts";
import { type DocumentCopy, uploadRecoveryCopy } from "./uploadRecoveryCopy.ts";

/** Lets the user save the document as a PDF file that the server creates. Returns whether the file was created. */
export async function exportPdf(options: object): Promise<boolean> {
  return offerFile("PDF", (signal) => makeFile("PDF", options, signal));
}

/**
 * Lets the user save the document in its own file format. If the server can't create the file from its own version, or
 * the web page has lost its session, the server creates it from a copy of the document in this web page.
 */
export async function downloadDocument(copy: () => Promise<DocumentCopy>): Promise<boolean> {
  return offerFile("OOXML", async (signal) => {
    try {
      if (!sessionAppStore.isDeadlocked) return await makeFile("OOXML", {}, signal);
    } catch (error) {
      if (!(error instanceof ExportNotReadyError)) throw error;
      logger.warn("Export is unavailable, falling back to recovery copy", "network", { error });
    }
    const { client, requestPath, store } = editingSession;
    const uploadToken = await uploadRecoveryCopy(client, requestPath, await copy(), store.resourceType);
    return client.session.downloadSnapshotRecovery(requestPath, { uploadToken }, { signal });
  });
}

/** Prints the pages that the server lays out. */
export async function printDocument(options: object): Promise<void> {
  if (!checkDownloadRight()) return;
  await printExecutor.execute(async () => {
    const endNotice = showPreparingNotice();
    const file = await makeFile("PDF", options, new AbortController().signal, ExportMode.Inline).finally(endNotice);
    // The browser would save a file with another media type instead of showing it.
    return file?.slice(0, file.size, "application/pdf");
  });
}

/**
 * Lets the server create a file of the document. Returns `undefined` if the web page loses its session before the file
 * is ready; the user is notified of that elsewhere.
 */
async function makeFile(
  format: ExportFormat,
  options: object,
  signal: AbortSignal,
  mode: ExportMode = ExportMode.Attachment,
): Promise<Blob | undefined> {
  if (sessionAppStore.restrictions) throw new VError("The server is out of reach");
  const ending = new AbortController();
  const ended = AbortSignal.any([signal, ending.signal]);
  const stopped = waitUntil(() => sessionAppStore.isDeadlocked, ended).then(() => undefined);
  try {
    return await Promise.race([stopped, exportExecutor.execute(format, options, ended, mode)]);
  } finally {
    ending.abort();
  }
}

async function offerFile(
  format: ExportFormat,
  make: (signal: AbortSignal) => Promise<Blob | undefined>,
): Promise<boolean> {
  return checkDownloadRight() && exportService.execute(fileNameOf(format), make);
}

function checkDownloadRight(): boolean {
  if (editingSession.hasRight("download")) return true;
  toastStore.create({ id: "print-forbidden", feedback: "warning", title: sessionMessages.t("printForbidden") });
  return false;
}
