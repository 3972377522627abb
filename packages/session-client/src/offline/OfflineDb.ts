import { Initable, type LogLevel, logger, observable, runInAction } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { countOfflineEdits, type OfflineRecord } from "./OfflineRecord.ts";
import { type OfflineConnection, openOfflineDb } from "./openOfflineDb.ts";
import { joinRecords, keysOf, RecordStore, type StoredRecord, type WrittenPieces } from "./RecordStore.ts";

const OPEN_TIMEOUT_MS = 10_000;
/** What nobody has come back for by then is deleted. */
export const RETENTION_MS = 19 * 24 * 60 * 60 * 1000;

export class OfflineStorageLostError extends VError {
  override name = "OfflineStorageLostError";
}

/**
 * The unsent edits of all documents that are open in this browser, so that they outlive their pages.
 *
 * No failure reaches a caller. After the first one the storage is lost for as long as the page lives: then nothing is
 * found in it, and what is written is dropped.
 */
export class OfflineDb extends Initable {
  @observable accessor isStorageLost = false;
  #connection: Promise<OfflineConnection> | undefined;
  readonly #written: WrittenPieces = { pieces: [] };

  constructor(private readonly reloadPage = () => location.reload()) {
    super();
  }

  override init(): void {
    super.init();
    void this.runTtlCleanup();
    this.onDestroy(() => void this.#connection?.then((connection) => connection.close()).catch(() => {}));
  }

  getDocument(stableTabId: string, documentId: string): Promise<OfflineRecord | undefined> {
    return this.#attempt("read", undefined, async (connection) => {
      const [record] = joinRecords(await connection.getAll("documents", keysOf(stableTabId, documentId)));
      return record;
    });
  }

  /** Returns the records of all pages that have, or had, the document open. */
  getDocumentsByDocId(documentId: string): Promise<OfflineRecord[]> {
    return this.#attempt("read", [], async (connection) =>
      joinRecords(await connection.getAllFromIndex("documents", "byDocumentId", documentId)),
    );
  }

  async updateDocument(
    stableTabId: string,
    documentId: string,
    update: (record: OfflineRecord) => OfflineRecord,
    create: () => OfflineRecord,
  ): Promise<void> {
    await this.transaction(async (records) => {
      await records.putDocument(update((await records.getDocument(stableTabId, documentId)) ?? create()));
    });
  }

  /**
   * Writes a record, and returns whether it is safe. Its time changes only when there are more edits, as fewer are the server's work.
   * Those of closed tabs, of which it has taken over the edits, are gone with the same change.
   */
  async commitQueue(record: OfflineRecord, replacedTabIds: readonly string[] = []): Promise<boolean> {
    const { stableTabId, documentId } = record;
    const isSafe = await this.transaction(async (records) => {
      const stored = await records.getStored(stableTabId, documentId);
      const hasMore = countOfflineEdits(record.queue) > (stored?.editCount ?? -1);
      for (const id of replacedTabIds) if (id !== stableTabId) await records.deleteDocument(id, documentId);
      await records.putDocument(stored && !hasMore ? { ...record, ts: stored.ts } : record);
      return true;
    });
    return isSafe === true;
  }

  async deleteDocument(stableTabId: string, documentId: string): Promise<void> {
    await this.#attempt("delete", undefined, (connection) =>
      this.#inTransaction(connection, (records) => records.deleteDocument(stableTabId, documentId)),
    );
  }

  /** Returns what the work does, or nothing if any of it has failed; then none of it is stored. */
  transaction<T>(work: (records: RecordStore) => Promise<T>): Promise<T | undefined> {
    return this.#attempt("transaction", undefined, (connection) => this.#inTransaction(connection, work));
  }

  /** Deletes what nobody has come back for. */
  async runTtlCleanup(): Promise<void> {
    await this.#attempt("TTL cleanup", undefined, async (connection) => {
      const expired = IDBKeyRange.upperBound(Date.now() - RETENTION_MS, true);
      const records = (await connection.getAllFromIndex("documents", "byTs", expired)) as StoredRecord[];
      await Promise.all(records.map((record) => this.#deleteExpired(record)));
    });
  }

  async #deleteExpired(record: StoredRecord): Promise<void> {
    await this.deleteDocument(record.stableTabId, record.documentId);
    const count = record.editCount ?? countOfflineEdits(record.queue);
    if (this.isStorageLost || !count) return;
    logger.info("cleanup offline-record by TTL", "offline", {
      additional: { count, isOfflineEditor: record.offlineEditor },
    });
  }

  async #inTransaction<T>(connection: OfflineConnection, work: (records: RecordStore) => Promise<T>): Promise<T> {
    const transaction = connection.transaction("documents", "readwrite");
    try {
      const result = await work(new RecordStore(transaction.store, this.#written));
      await transaction.done;
      return result;
    } catch (error) {
      transaction.done.catch(() => {});
      try {
        transaction.abort();
      } catch {
        // It has ended by itself.
      }
      throw error;
    }
  }

  async #attempt<T>(
    operation: string,
    withoutStorage: T,
    work: (connection: OfflineConnection) => Promise<T>,
  ): Promise<T> {
    if (this.isStorageLost) return withoutStorage;
    try {
      return await this.#withConnection(work);
    } catch (error) {
      this.#loseStorage("warn", `offline storage disabled: IDB ${operation} failed`, error);
      return withoutStorage;
    }
  }

  async #withConnection<T>(work: (connection: OfflineConnection) => Promise<T>): Promise<T> {
    const opening = this.#connect();
    const connection = await opening;
    try {
      return await work(connection);
    } catch (error) {
      if (!isClosed(connection)) throw error;
      if (this.#connection === opening) this.#connection = undefined;
      logger.info("OfflineDB connection closed, cache reset", "offline");
      return work(await this.#connect());
    }
  }

  #connect(): Promise<OfflineConnection> {
    if (this.isStorageLost) return Promise.reject(new OfflineStorageLostError("The offline storage is lost"));
    if (this.#connection) return this.#connection;
    const opening = this.#open(() => {
      if (this.#connection !== opening) return;
      this.#connection = undefined;
      logger.info("OfflineDB connection closed by browser, cache reset", "offline");
    });
    this.#connection = opening;
    return opening;
  }

  async #open(onClosed: () => void): Promise<OfflineConnection> {
    const connection = await openOfflineDb({
      timeout: OPEN_TIMEOUT_MS,
      onOutdated: this.reloadPage,
      onClosed,
    }).catch((error) => {
      const isLate = error instanceof DOMException && error.name === "TimeoutError";
      throw this.#loseStorage(isLate ? "error" : "warn", "offline storage disabled: IDB open failed", error);
    });
    try {
      await this.#inTransaction(connection, checkWriting);
    } catch (error) {
      connection.close();
      throw this.#loseStorage("info", "offline storage disabled: IDB write check failed", error);
    }
    return connection;
  }

  #loseStorage(level: Exclude<LogLevel, "trace">, message: string, error: unknown): unknown {
    if (this.isStorageLost) return error;
    runInAction(() => {
      this.isStorageLost = true;
    });
    this.#connection?.then((connection) => connection.close()).catch(() => {});
    this.#connection = undefined;
    logger[level](message, "offline", { error });
    return error;
  }
}

/** Some browsers open the storage of a private window and refuse what is to be written there. */
async function checkWriting(records: RecordStore): Promise<void> {
  const key = `__zorvy-idb-write-check-${crypto.randomUUID()}`;
  await records.putDocument({
    stableTabId: key,
    documentId: key,
    origin: "offline",
    sessionId: key,
    lastBundleId: 0,
    timeline: 0,
    snapshotIndex: 0,
    snapshotBundleId: 0,
    ts: Date.now(),
    offlineEditor: false,
    queue: [],
  });
  await records.deleteDocument(key, key);
}

/** A closed connection refuses every new transaction, and nothing else tells that it is closed. */
function isClosed(connection: OfflineConnection): boolean {
  try {
    connection.transaction("documents");
    return false;
  } catch (error) {
    return error instanceof DOMException && error.name === "InvalidStateError";
  }
}
