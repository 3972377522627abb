/*
 * Decides, when the web page goes offline, whether it stays editable. Pages of the same document
 * take turns under a browser lock and compare the records in the shared storage; the chosen one
 * marks its own record before the next one looks. Going online withdraws both the decision and the
 * mark. The page learns the result through `setOfflineEditor`, where `undefined` means that
 * nothing is decided, and `false` is final once the storage is lost.
 */
import { devTraceStyled, Initable, logger, reaction, when } from "@zorvy/signals";
import type { OfflineDb } from "./OfflineDb.ts";
import type { OfflinePageState } from "./OfflinePageState.ts";
import type { OfflineQueueDumper } from "./OfflineQueueDumper.ts";
import type { OfflineRecord } from "./OfflineRecord.ts";
import type { StableTabIdService } from "./StableTabIdService.ts";
import type { TabLivenessService } from "./TabLivenessService.ts";

/** Chooses the only web page of a document that can be edited offline: the one that was used last. */
export class OfflineCoordinator extends Initable {
  constructor(
    private readonly page: OfflinePageState,
    private readonly db: OfflineDb,
    private readonly dumper: OfflineQueueDumper,
    private readonly tab: StableTabIdService,
    private readonly liveness: TabLivenessService,
  ) {
    super();
  }

  override init(): void {
    super.init();
    when(
      () => this.page.session !== undefined,
      () => {
        devTraceStyled("offlineCoordinator", "onOpen");
        void this.#writeSelf();
      },
    );
    when(
      () => this.db.isStorageLost,
      () => this.page.setOfflineEditor(false),
    );
    reaction(
      () => this.page.isOnline,
      (isOnline) => void (isOnline ? this.#goOnline() : this.#goOffline()),
    );
  }

  async #goOnline(): Promise<void> {
    devTraceStyled("offlineCoordinator", "onOnline");
    // Read before the reset below. A former editor must store its record again, or its old mark
    // would win the next election even if another tab was used later.
    const wasEditor = this.page.isOfflineEditor;
    this.page.setOfflineEditor(this.db.isStorageLost ? false : undefined);
    if (wasEditor) await this.#writeSelf();
  }

  async #goOffline(): Promise<void> {
    devTraceStyled("offlineCoordinator", "onOffline");
    const documentId = this.page.session?.resourceUrl;
    if (!documentId) return this.page.setOfflineEditor(false);
    const lockName = `offline-election-${documentId}`;
    await this.tab.ready;
    if (!navigator.locks) {
      logger.error("navigator.locks unavailable — offline election skipped", "offline");
      return this.page.setOfflineEditor(false);
    }
    try {
      // The chosen web page stores its record while it holds the lock, so that the next one finds it.
      await navigator.locks.request(lockName, async () => {
        const isEditor = await this.#canEdit(documentId);
        // The connection may return during the wait for the lock. `#goOnline` has then already
        // reset the state, which a late result mustn't overwrite.
        if (this.page.isOnline) return;
        this.page.setOfflineEditor(isEditor);
        if (isEditor) await this.#writeSelf();
      });
    } catch (error) {
      logger.error("offline election failed", "offline", { error, additional: { lockName } });
      this.page.setOfflineEditor(false);
    }
  }

  async #canEdit(documentId: string): Promise<boolean> {
    const { stableTabId } = this.tab;
    const records = await this.db.getDocumentsByDocId(documentId);
    const alive = await this.liveness.getAliveTabIds();
    // A marked record wins even if its tab is closed. Otherwise the latest `ts` among open tabs
    // counts: with 10 for this tab, 20 for another open one and 30 for a closed one, 20 wins. On a
    // tie, the record read first stays.
    const winner =
      records.find(({ offlineEditor }) => offlineEditor) ??
      records
        .filter((record) => record.stableTabId === stableTabId || alive.has(record.stableTabId))
        .reduce<OfflineRecord | undefined>((last, record) => (last && last.ts >= record.ts ? last : record), undefined);
    // The state may have changed while the other tabs were checked.
    if (this.page.isViewMode || this.db.isStorageLost) return false;
    // Without a winner this page may edit, and the record it then stores decides for those still
    // waiting for the lock.
    return !winner || winner.stableTabId === stableTabId;
  }

  async #writeSelf(): Promise<void> {
    await this.tab.ready;
    if (this.page.isViewMode) this.page.setOfflineEditor(false);
    else await this.dumper.flush();
  }
}
