/*
 * Connects an editor window's print requests to the print helper. The request handlers pass their
 * work to one PrintJobs object, whose callback checks permission, obtains a PDF, waits for a pause
 * in typing and prints. The result of a job goes two ways: to the renderer as success or a failure
 * code, and to the user as returned focus and, after a failure, a dialog.
 */
import { registerHandlers } from "@zorvy/desktop-ipc";
import type { Window } from "@zorvy/desktop-shell";
import { printers } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { ok, platformFlags } from "@zorvy/utils";
import { desktopConfig } from "../config/desktopConfig.ts";
import { systemInfo } from "../system/SystemInfoService.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { type PrintResult, printFailure } from "./PrintFailure.ts";
import { PrintJobs } from "./PrintJobs.ts";
import { type PrintOwner, PrintPreparation } from "./PrintPreparation.ts";
import { printPdf } from "./printPdf.ts";

/**
 * Compared with the major number only: "14.4.1" parses to 14 and is refused, while "15.0" parses
 * to 15 and passes.
 */
const OLDEST_MAC_OS = 15;

/** Whether this build can print on this system. */
async function printAvailability(): Promise<boolean> {
  if (!desktopConfig().printHelperEntry) return false;
  // A missing or empty version parses to NaN, and NaN >= 15 is false, so a macOS whose version
  // couldn't be read counts as unsupported.
  return !platformFlags.isMacOS || Number.parseInt((await systemInfo.getInfo()).version ?? "", 10) >= OLDEST_MAC_OS;
}

/** Whether there is also a printer. Checked for each job, because printers can be added and removed. */
async function canPrintNow(): Promise<boolean> {
  return (await printAvailability()) && (await printers.list()).length > 0;
}

/**
 * reportPrintOutcome builds these keys from a kind plus "Title" or "Description", so a renamed key
 * must be changed there too.
 */
const { t } = createMessages({
  printErrorTitle: {
    ru: "Не удалось напечатать документ",
    en: "The document couldn’t be printed",
    tr: "Belge yazdırılamadı",
    kk: "Құжатты басып шығару мүмкін болмады",
  },
  printErrorDescription: {
    ru: "Проверьте принтер и попробуйте ещё раз. Можно также сохранить документ в PDF и напечатать его из другой программы.",
    en: "Check the printer and try again. You can also save the document as a PDF and print it from another program.",
    tr: "Yazıcıyı denetleyip yeniden deneyin. Belgeyi PDF olarak kaydedip başka bir programdan da yazdırabilirsiniz.",
    kk: "Принтерді тексеріп, қайталап көріңіз. Құжатты PDF ретінде сақтап, басқа бағдарламадан басып шығаруға да болады.",
  },
  printUncertainTitle: {
    ru: "Не удалось подтвердить отправку на печать",
    en: "The print job couldn’t be confirmed",
    tr: "Yazdırma işi doğrulanamadı",
    kk: "Басып шығаруға жіберілгенін растау мүмкін болмады",
  },
  printUncertainDescription: {
    ru: "Возможно, принтер уже получил документ. Проверьте очередь печати, прежде чем печатать ещё раз.",
    en: "The printer may have received the document. Check the print queue before you print again.",
    tr: "Yazıcı belgeyi almış olabilir. Yeniden yazdırmadan önce yazdırma kuyruğunu denetleyin.",
    kk: "Принтер құжатты алған болуы мүмкін. Қайта басып шығармас бұрын басып шығару кезегін тексеріңіз.",
  },
});

/**
 * Handles the print requests of an editor's renderer while `mayPrint` returns `true`. The returned jobs must be closed
 * with the window.
 */
export function servePrinting(owner: PrintOwner, mayPrint: () => boolean): PrintJobs {
  const jobs = new PrintJobs(async (pdf, signal) => {
    // Asked when the job runs, not when the handlers are registered, so a changed permission
    // applies to the next job. A refusal counts as a cancellation and leaves without touching
    // focus or showing a dialog.
    if (!mayPrint()) return ok("cancelled");
    const result = await print(owner, pdf, signal);
    reportPrintOutcome(result, owner.window, signal);
    return result;
  });
  // Without its renderer the window can't receive an answer, so its jobs are cancelled. Nothing
  // waits for that here.
  owner.window.page.on("process-lost", () => void jobs.cancel());
  registerHandlers(owner.api, {
    PrintAvailability: (_, ok) => canPrintNow().then(ok),
    PrintDocument: async (_, __, fail) => {
      // Called without a PDF, which makes print() prepare one from the document.
      const result = await jobs.print();
      return result.ok ? result : fail(result.error.code);
    },
    PrintPDF: async (pdf, ok, fail) => {
      const result = await jobs.print(pdf);
      return result.ok ? ok() : fail(result.error.code);
    },
    CancelPrint: (_, ok) => jobs.cancel().then(ok),
    // Part of the same API, but meant for the window that prepares a PDF, so an editor window
    // refuses it.
    PrintRendererReady: (_, __, fail) => fail("Not a print preparation window"),
  });
  return jobs;
}

async function print(owner: PrintOwner, given: Uint8Array | undefined, signal: AbortSignal): Promise<PrintResult> {
  // Repeated here because a renderer can request a job without asking for availability first.
  // Printers aren't listed again at this point.
  if (!(await printAvailability())) return printFailure("helper-unavailable");
  const pdf = given ? ok(given) : await new PrintPreparation(owner).run(signal);
  if (!pdf.ok) return pdf;
  // Preparation can succeed without yielding a PDF. That ends the job as cancelled, so no error
  // dialog appears.
  if (!pdf.payload) return ok("cancelled");
  // Rendering may take so long that the user is typing again. Waits for a pause, so that the next key doesn't press
  // "Print".
  await owner.window.typing.pause();
  return printPdf(pdf.payload, owner, signal);
}

/** Returns the focus to the document, and reports a failure. */
function reportPrintOutcome(result: PrintResult, window: Window, signal: AbortSignal): void {
  // Logged before the checks below, so a failure leaves a trace even when the job was aborted or
  // the window is gone.
  if (!result.ok) logger.error("Native print failed", "desktop", { additional: { ...result.error } });
  if (signal.aborted || window.isDestroyed()) return;
  window.focus();
  if (result.ok) return;
  // After an uncertain submission the document may already be in the queue. The text then asks the
  // user to look there first, as simply trying again could print it twice.
  const kind = result.error.submissionUncertain ? "printUncertain" : "printError";
  new ZorvyDialog(window)
    .show({ severity: "ERROR", title: t(`${kind}Title`), description: t(`${kind}Description`) })
    .catch((error) => logger.warn("Failed to restore print owner", "desktop", { error }));
}
