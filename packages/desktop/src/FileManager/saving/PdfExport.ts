import { basename, dirname, join } from "node:path";
import { type Answer, registerHandlers } from "@zorvy/desktop-ipc";
import { system, userFiles } from "@zorvy/desktop-shell";
import { FileOperationError } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { type DialogEntry, err, ok, sleep, splitExtension, toError } from "@zorvy/utils";
import type { SaveFilters } from "../../ZorvyDialog.ts";
import type { DocumentWindow } from "../DocumentWindow.ts";
import type { State } from "../State.ts";
import { proposeSavePath, type SaveOutcome } from "./saveDocument.ts";

const { t } = createMessages({
  title: { ru: "Сохранить в PDF", en: "Export to PDF", tr: "PDF olarak kaydet", kk: "PDF ретінде сақтау" },
  files: { ru: "Документ PDF", en: "PDF document", tr: "PDF belgesi", kk: "PDF құжаты" },
  failed: {
    ru: "Не удалось сохранить PDF",
    en: "The PDF couldn’t be saved",
    tr: "PDF kaydedilemedi",
    kk: "PDF сақталмады",
  },
  try_again: { ru: "Попробуйте ещё раз", en: "Please try again.", tr: "Lütfen tekrar deneyin", kk: "Қайталап көріңіз" },
  other_place: {
    ru: "Выбрать другое место",
    en: "Choose another location",
    tr: "Başka yer seç",
    kk: "Басқа орын таңдау",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  still_saving: {
    ru: "PDF ещё сохраняется",
    en: "The PDF is still being saved",
    tr: "PDF hâlâ kaydediliyor",
    kk: "PDF әлі сақталып жатыр",
  },
  closing_loses_it: {
    ru: "Если закрыть окно сейчас, файл не сохранится",
    en: "If you close the window now, the file won’t be saved.",
    tr: "Pencereyi şimdi kapatırsanız dosya oluşturulmaz",
    kk: "Терезені қазір жапсаңыз, файл сақталмайды",
  },
  wait: { ru: "Дождаться и закрыть", en: "Wait and close", tr: "Bekle ve kapat", kk: "Күтіп, содан кейін жабу" },
  close: { ru: "Закрыть без PDF", en: "Close without PDF", tr: "PDF olmadan kapat", kk: "PDF-сіз жабу" },
});

const pdfFiles = (): SaveFilters => ({ filters: [{ name: t("files"), extensions: ["pdf"] }], defaultExt: ".pdf" });
/**
 * How long closing a window waits for its export before asking the user. The window shows the progress, and most
 * exports are complete after this time.
 */
const CLOSE_DELAY_MS = 10_000;

/** Exports the document of a window as a PDF file, which its renderer creates. */
export class PdfExport {
  readonly #window: DocumentWindow;
  #running: Promise<Answer<string | null>> | undefined;
  #latest: string | undefined;

  constructor(window: DocumentWindow) {
    this.#window = window;
  }

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** Registers the handlers for the renderer's requests, until the current owner is destroyed. */
  serve(): void {
    registerHandlers(this.#window.api, {
      ExportPDF: () => this.#run(),
      ShowExportedPDF: async (_, ok) => {
        if (this.#latest) await system.showInFolder(this.#latest);
        return ok();
      },
    });
  }

  /**
   * Lets a closing window complete its export, and asks the user if that takes long. Returns whether the window may
   * close.
   */
  async prepareClose(): Promise<boolean> {
    const running = this.#running;
    if (!running) return true;
    const early = await Promise.race([running, sleep(CLOSE_DELAY_MS)]);
    if (early) return early.ok;
    const { options, dialog } = this.#window;
    options.window.show();
    const answer = await dialog.show(closingQuestion());
    return answer === "PLAIN" ? (await running).ok : answer === "DESTRUCTIVE";
  }

  /** Requests during an export get the file of that export. */
  #run(): Promise<Answer<string | null>> {
    this.#running ??= this.#export().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  async #export(): Promise<Answer<string | null>> {
    const { options, state, api, dialog } = this.#window;
    const path = await this.#choosePath(proposePdf(state));
    if (!path) return ok(null);
    try {
      const rendered = await api.RenderPDF.ask();
      return rendered.ok ? await this.#write(path, rendered.payload) : rendered;
    } catch (error) {
      // Normally, the renderer reports its failures, but it is gone. If its window was closed, no message is needed.
      if (!options.window.isDestroyed()) {
        state.logger.error("The page was lost that made a PDF file", "desktop", { error: toError(error) });
        void dialog.show(lostPageNotice());
      }
      return err("The page was lost");
    }
  }

  async #write(path: string, pdf: Uint8Array): Promise<Answer<string | null>> {
    const { options } = this.#window;
    const outcome = await options.guardSaveTarget(path, () => writePdf(path, pdf));
    if (outcome.type === "saved") {
      this.#latest = path;
      return ok(basename(path));
    }
    const other = outcome.type === "failed" && (await this.#chooseAnother(path, outcome.error));
    return other ? this.#write(other, pdf) : ok(null);
  }

  /** Checks the path first, so that the user doesn't wait for a file that can't be written. */
  async #choosePath(proposed: string): Promise<string | undefined> {
    const path = await this.#window.dialog.getPathForLocalFile(pdfFiles(), proposed, t("title"));
    if (!path) return;
    const possible = await userFiles.ask("checkTarget", path);
    return possible.ok ? path : this.#chooseAnother(path, possible.error);
  }

  /** Reports a failure, and lets the user choose another path. */
  async #chooseAnother(path: string, error: FileOperationError): Promise<string | undefined> {
    const { options, state, dialog } = this.#window;
    state.logger.error("Failed to save a PDF file", "desktop", { error });
    if (options.window.isDestroyed()) return;
    const buttons = [
      { role: "SAVE_AS", text: t("other_place") },
      { role: "CANCEL", text: t("cancel") },
    ] as const;
    const answer = await dialog.show({ ...error.getErrorEntry(), buttons });
    return answer === "SAVE_AS" ? this.#choosePath(path) : undefined;
  }
}

/** Proposes a file next to the document, with the same name. */
function proposePdf(state: State): string {
  const source = state.isBlank ? proposeSavePath(state) : state.path;
  return join(dirname(source), `${splitExtension(basename(source)).stem}.pdf`);
}

async function writePdf(path: string, pdf: Uint8Array): Promise<SaveOutcome> {
  const written = await userFiles.ask("write", path, pdf);
  if (written.ok) return { type: "saved", bytesWritten: written.payload.bytesWritten };
  const { code, context } = written.error;
  // The PDF file is new, so the missing item is its folder.
  const error = code === "FILE_NOT_FOUND" ? new FileOperationError("INVALID_PATH", context) : written.error;
  return { type: "failed", error };
}

function lostPageNotice(): DialogEntry {
  return { severity: "ERROR", title: t("failed"), description: t("try_again") };
}

function closingQuestion(): DialogEntry {
  return {
    severity: "QUESTION",
    title: t("still_saving"),
    description: t("closing_loses_it"),
    buttons: [
      { role: "PLAIN", text: t("wait") },
      { role: "DESTRUCTIVE", text: t("close") },
      { role: "CANCEL", text: t("cancel") },
    ],
  };
}
