/*
 * Prints finished PDF bytes through a separate helper process. The bytes are written to a new
 * temporary folder, the helper is started with the path of the file, and the folder is removed
 * once the helper's result is known. A write that fails after an abort counts as a cancelled job,
 * and one that fails otherwise is returned as a `PrintFailure`. If the folder can't be removed
 * after the helper has run, that is only logged, because the print result is already settled.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { ok, type Result, toResult } from "@zorvy/utils";
import { desktopConfig } from "../config/desktopConfig.ts";
import { type PrintFailure, type PrintResult, printFailure } from "./PrintFailure.ts";
import type { PrintOwner } from "./PrintPreparation.ts";
import { type NativePrintCommand, runPrintHelper } from "./runPrintHelper.ts";

const { t } = createMessages({
  scalingTitle: { ru: "Размещение страниц", en: "Page sizing", tr: "Sayfa boyutlandırma", kk: "Беттерді орналастыру" },
  actualSize: { ru: "Исходный масштаб", en: "Original scale", tr: "Özgün ölçek", kk: "Бастапқы масштаб" },
  shrinkToFit: {
    ru: "Уменьшать до области печати",
    en: "Shrink to printable area",
    tr: "Yazdırılabilir alana küçült",
    kk: "Басып шығару аймағына дейін кішірейту",
  },
  scalingNotice: {
    ru: "При исходном масштабе содержимое за краями бумаги обрезается. Уменьшение сохраняет страницу целиком и не увеличивает маленькие страницы.",
    en: "At the original scale, content outside the paper is clipped. Shrinking fits the whole page without enlarging smaller pages.",
    tr: "Özgün ölçekte kâğıdın dışında kalan içerik kırpılır. Küçültme, sayfanın tamamını sığdırır ve küçük sayfaları büyütmez.",
    kk: "Бастапқы масштабта қағаз шетінен шыққан мазмұн қиылады. Кішірейту бетті толық сақтайды және шағын беттерді үлкейтпейді.",
  },
});

const PDF_NAME = "document.pdf";

/** Shows the print dialog of the helper, which then prints the PDF. The temporary file is deleted afterwards. */
export async function printPdf(pdf: Uint8Array, owner: PrintOwner, signal: AbortSignal): Promise<PrintResult> {
  const { printHelperEntry } = desktopConfig();
  if (!printHelperEntry) return printFailure("helper-unavailable");
  const folder = await writeTemporaryPdf(pdf, signal);
  // An abort makes the write fail as well, so the signal tells a cancellation from a real error.
  if (!folder.ok) return signal.aborted ? ok("cancelled") : folder;
  const command = helperCommand(printHelperEntry, join(folder.payload, PDF_NAME), owner.title());
  // `raise` is called when the owner's window gets the focus. Focus on other windows is ignored.
  const result = await runPrintHelper(command, signal, (raise) =>
    app.on("window-focus", (window) => window === owner.window && raise()),
  );
  if (!(await removeFolder(folder.payload))) {
    logger.warn("Failed to remove temporary print document", "desktop", { additional: { code: "cleanup-failed" } });
  }
  return result;
}

function helperCommand(entry: string, path: string, title: string): NativePrintCommand {
  const labels = {
    title: t("scalingTitle"),
    actualSize: t("actualSize"),
    shrinkToFit: t("shrinkToFit"),
    notice: t("scalingNotice"),
  };
  // The browser's windows have no handle that the dialog could be attached to.
  const parentReference = "0";
  // The application's own executable runs the helper's entry. The path, title, handle and labels
  // are told apart by position alone, so their order must not change on one side only.
  return {
    executable: process.execPath,
    arguments: [entry, "--print", path, title, parentReference, JSON.stringify(labels)],
    environment: { ZORVY_APPLICATION: app.name },
  };
}

/** Returns the folder of the file, which only this user can read. */
async function writeTemporaryPdf(pdf: Uint8Array, signal: AbortSignal): Promise<Result<string, PrintFailure>> {
  // Declared outside `try`, so that `catch` can tell whether a folder was created and has to be
  // removed.
  let folder: string | undefined;
  try {
    folder = await mkdtemp(join(app.path("temp"), "zorvy-print-"));
    // The mode lets only the owner of the file read and write it, and "wx" fails if the name
    // already exists instead of overwriting.
    await writeFile(join(folder, PDF_NAME), pdf, { mode: 0o600, flag: "wx", signal });
    return ok(folder);
  } catch {
    const cleanupFailed = folder !== undefined && !(await removeFolder(folder));
    if (cleanupFailed) logger.warn("Failed to remove interrupted print document", "desktop");
    return printFailure("temporary-file", "preparing", { cleanupFailed });
  }
}

/**
 * `force` makes a folder that is already gone count as removed.
 */
async function removeFolder(folder: string): Promise<boolean> {
  return (await toResult(rm(folder, { recursive: true, force: true, maxRetries: 3 }))).ok;
}
