import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { Initable, logger, observable, service } from "@zorvy/signals";
import { browserStorage, sleep } from "@zorvy/utils";
import { ServerRefusal } from "../outside/ServerRefusal.ts";
import { FormulaServer } from "./FormulaServer.ts";

/** The session storage key for the id of recovered edits that a server is adding to the workbook. */
export const RECOVERY_RECORD_KEY = "zrv-recovery-import";

const NOT_FOUND = 404;

const { t } = createMessages({
  failed: {
    ru: "Не удалось вернуть несохранённые изменения",
    en: "Unsaved changes couldn’t be restored",
    tr: "Kaydedilmemiş değişiklikler geri getirilemedi",
    kk: "Сақталмаған өзгерістерді қайтару мүмкін болмады",
  },
});

export interface RecoveryRequester {
  /** Returns whether the recovered edits are in the workbook, or `undefined` as long as that isn't known. */
  recoveryOutcome(record: string): Promise<boolean | undefined>;
}

/**
 * Polls the server until recovered edits are in the workbook. For a local file there are none, so no requests are sent.
 */
export class RecoveryImport extends Initable {
  @observable.ref accessor status: "ready" | "failed" | undefined;
  protected readonly requester: RecoveryRequester = new FormulaServer();
  protected readonly intervalMs: number = 2000;
  protected readonly timeoutMs: number = 180_000;

  override init(): void {
    super.init();
    const record = browserStorage("sessionStorage")?.getItem(RECOVERY_RECORD_KEY);
    if (record) void this.#follow(record);
  }

  async #follow(record: string): Promise<void> {
    const end = performance.now() + this.timeoutMs;
    let outcome = await this.#ask(record);
    while (outcome === undefined && this.initialized) {
      if (performance.now() + this.intervalMs > end) outcome = false;
      else await sleep(this.intervalMs).then(async () => (outcome = await this.#ask(record)));
    }
    if (outcome === undefined) return;
    sessionStorage.removeItem(RECOVERY_RECORD_KEY);
    this.status = outcome ? "ready" : "failed";
    if (!outcome) toastStore.create({ id: "recovery-failed", feedback: "danger", title: t("failed") });
  }

  /** Returns `undefined` if the server is temporarily unavailable, and `false` if it doesn't know the record. */
  async #ask(record: string): Promise<boolean | undefined> {
    try {
      return await this.requester.recoveryOutcome(record);
    } catch (error) {
      if (error instanceof ServerRefusal && error.status === NOT_FOUND) return false;
      logger.warn("Unable to ask for recovered edits", "service", { error });
      return undefined;
    }
  }
}

export const recoveryImport = service(RecoveryImport);
