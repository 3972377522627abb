import { toastStore } from "@zorvy/design-system/core";
import { documentHost, exportService, printExecutor, sessionMessages } from "@zorvy/editor-shared";
import type { ExportFormat } from "@zorvy/session-client";
import { splitExtension } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { until } from "../session/until.ts";
import { exportExecutor } from "./ExportExecutor.ts";

/** Hands the user a file that the server makes of the document. Answers whether it came to that. */
export async function exportDocument(format: ExportFormat, options: object): Promise<boolean> {
  if (!mayTakeAway()) return false;
  const { stem, ext } = splitExtension(documentHost.resourceName);
  const fileName = `${stem || "Document"}${format === "PDF" ? ".pdf" : ext}`;
  return exportService.execute(fileName, (signal) => makeFile(format, options, signal));
}

/** Prints the pages that the server makes of the document. */
export async function printDocument(options: object): Promise<void> {
  if (!mayTakeAway()) return;
  await printExecutor.execute(async () => {
    const file = await makeFile("PDF", options, new AbortController().signal);
    // The browser goes by the type, and would save a file of another one.
    return file?.slice(0, file.size, "application/pdf");
  });
}

/** Nothing when the page can't go on with its session meanwhile, of which the user is told elsewhere. */
async function makeFile(format: ExportFormat, options: object, signal: AbortSignal): Promise<Blob | undefined> {
  const ending = new AbortController();
  const ended = AbortSignal.any([signal, ending.signal]);
  const stopped = until(() => sessionAppStore.isDeadlocked, ended).then(() => undefined);
  try {
    return await Promise.race([stopped, exportExecutor.execute(format, options, ended)]);
  } finally {
    ending.abort();
  }
}

function mayTakeAway(): boolean {
  if (editingSession.may("download")) return true;
  toastStore.create({ id: "print-forbidden", feedback: "warning", title: sessionMessages.t("printForbidden") });
  return false;
}
