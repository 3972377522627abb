/*
 * Writes a diagnostic archive to a place the user chooses, and tells renderers while that is going
 * on. save asks for the path, collects the logs, dumps and updater entries into the archive, then
 * reports success or failure in a dialog. The count of running collections links both halves:
 * #collect changes it, snapshot turns it into a state, and serve passes that state on.
 */
import { type EditorWindowChannels, registerHandlers, type SupportReport } from "@zorvy/desktop-ipc";
import { app, type Window } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { logger, observable, reaction, service } from "@zorvy/signals";
import { mainLogPath } from "../logging/mainLogPath.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import type { ReportEntry } from "./writeDiagnosticZip.ts";

const { t } = createMessages({
  archives: { ru: "ZIP-архивы", en: "ZIP archives", tr: "ZIP arşivleri", kk: "ZIP мұрағаттары" },
  save_report: { ru: "Сохранить отчёт", en: "Save report", tr: "Raporu kaydet", kk: "Есепті сақтау" },
  saved: {
    ru: "Диагностический отчёт успешно сохранён:",
    en: "The diagnostic report was saved:",
    tr: "Tanılama raporu kaydedildi:",
    kk: "Диагностикалық есеп сақталды:",
  },
  failed_title: {
    ru: "Сохранение не удалось",
    en: "Saving failed",
    tr: "Kaydedilemedi",
    kk: "Сақтау мүмкін болмады",
  },
  failed_description: {
    ru: "Не удалось сохранить отчёт, обратитесь к администратору",
    en: "The report couldn’t be saved. Ask your administrator for help.",
    tr: "Rapor kaydedilemedi. Yöneticinize başvurun",
    kk: "Есепті сақтау мүмкін болмады, әкімшіге хабарласыңыз",
  },
});

/**
 * Saves the information that support needs to analyse a failure: the logs and, after a crash, its dumps. Nothing is
 * sent.
 */
export class SupportReports {
  /**
   * A count instead of a flag, because saves may overlap: when one of two ends, the count falls
   * from 2 to 1 and the state stays "collecting".
   */
  @observable.ref accessor #activeCollections = 0;

  get snapshot(): SupportReport {
    return { kind: this.#activeCollections ? "collecting" : "idle" };
  }

  /** Asks the user where to save the report, and shows the result. */
  async save(window?: Window, dumps: readonly string[] = []): Promise<void> {
    const filters = [{ name: t("archives"), extensions: ["zip"] }];
    const dialog = new ZorvyDialog(window);
    const target = await dialog.getPathForLocalFile({ filters, defaultExt: ".zip" }, reportName(), t("save_report"));
    // Cancelling returns before the count is raised, so renderers never see "collecting" for it or
    // while the path is being chosen.
    if (!target) return logger.info("User cancelled saving the report.", "desktop");
    try {
      await this.#collect(target, dumps);
    } catch (error) {
      logger.error("Failed to create or save the report archive:", "desktop", { error });
      const description = t("failed_description");
      return void (await dialog.show({ severity: "CRITICAL", title: t("failed_title"), description }));
    }
    logger.info(`Successfully saved report archive to: ${target}`, "desktop");
    // Outside the try block, so a failure to show this dialog isn't reported as a failed save.
    await dialog.show({ severity: "INFO", title: t("saved"), description: target });
  }

  /** Notifies a renderer while reports are being collected, until the current owner is destroyed. */
  serve(api: Pick<EditorWindowChannels, "GetSupportReportSnapshot" | "SupportReportChanged">): void {
    registerHandlers(api, { GetSupportReportSnapshot: (_, ok) => ok(this.snapshot) });
    // Tracks the kind and not the count, since a second overlapping collection doesn't change what
    // renderers show. A rejected notification is dropped; the renderer can still request the
    // snapshot.
    reaction(
      () => this.snapshot.kind,
      () => api.SupportReportChanged.ask(this.snapshot).catch(() => {}),
    );
  }

  async #collect(target: string, dumps: readonly string[]): Promise<void> {
    this.#activeCollections++;
    try {
      const { writeDiagnosticZip } = await import("./writeDiagnosticZip.ts");
      // The updater's entries are awaited before writing begins. Errors of the writer pass through
      // to save, while the finally block still lowers the count, without which the state would
      // remain "collecting".
      await writeDiagnosticZip(target, mainLogPath(), dumps, await this.#updaterEntries());
    } finally {
      this.#activeCollections--;
    }
  }

  /**
   * Never rejects on a failed collection: it logs a warning and returns an empty list, so the logs
   * and dumps are still saved.
   */
  async #updaterEntries(): Promise<ReportEntry[]> {
    try {
      const { collectUpdaterDiagnostics } = await import("./updaterDiagnostics.ts");
      const entries = await collectUpdaterDiagnostics(app.path("userData"), mainLogPath());
      logger.info("Added updater diagnostics to the report.", "desktop", {
        additional: { entryCount: entries.length },
      });
      return entries;
    } catch (error) {
      logger.warn("Failed to collect updater diagnostics for the report.", "desktop", { error });
      return [];
    }
  }
}

export const supportReports = service(SupportReports);

/** Contains the local time. */
function reportName(): string {
  const now = new Date();
  // toISOString prints UTC, so the time is shifted first. At UTC+3 the offset is -180 minutes;
  // subtracting it adds three hours, and 12:04:05 UTC prints as 15:04:05.
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString();
  // The first 19 characters end at the seconds, which drops the milliseconds and a "Z" that would
  // be untrue for local time. Colons become dashes because Windows forbids them in file names:
  // 15:04:05 gives 15-04-05.
  return `${app.name}-${app.version}-logs-${local.slice(0, 19).replace("T", "_").replaceAll(":", "-")}.zip`;
}
