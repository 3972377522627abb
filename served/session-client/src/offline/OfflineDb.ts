import { Initable, type LogLevel, logger, observable, runInAction } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { IDBPObjectStore } from "idb";
import { countOfflineEdits, type OfflineRecord } from "./OfflineRecord.ts";
import { type OfflineConnection, type OfflineSchema, openOfflineDb } from "./openOfflineDb.ts";
import { joinRecords, keyRangeOf, RecordStore, type StoredRecord, type WrittenRecord } from "./RecordStore.ts";

const OPEN_TIMEOUT_MS = 10_000;
/** Unsent edits that are older than this are deleted. */
export const RETENTION_MS = 19 * 24 * 60 * 60 * 1000;

export class OfflineStorageLostError extends VError {
  override name = "OfflineStorageLostError";
}

/**
 * Stores the unsent edits of all documents that are open in this browser, so that they aren't lost when their web page
 * is closed.
 *
 * Its methods never reject. After the first failure the storage is disabled until the web page is reloaded: reading
 * then finds no records, and writes are ignored.
 */
export class OfflineDb extends Initable {
  @observable accessor isStorageLost = false;
  #connection: Promise<OfflineConnection> | undefined;
  readonly #written = new Map<string, WrittenRecord>();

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
      const [record] = joinRecords(
        await read(connection, (store) => store.getAll(keyRangeOf(stableTabId, documentId))),
      );
      return record;
    });
  }

  /** Returns the records of all web pages that have or had the document open. */
  getDocumentsByDocId(documentId: string): Promise<OfflineRecord[]> {
    return this.#attempt("read", [], async (connection) =>
      joinRecords(await read(connection, (store) => store.index("byDocumentId").getAll(documentId))),
    );
  }

  /**
   * Writes a record, and returns whether it was stored. Deletes the records of `replacedTabIds` in the same
   * transaction. If several writes overlap, the last one is kept.
   */
  async commitQueue(record: OfflineRecord, replacedTabIds: readonly string[] = []): Promise<boolean> {
    const { stableTabId, documentId } = record;
    const write = (work: (records: RecordStore) => Promise<boolean>) =>
      this.#attempt("transaction", undefined, (connection) => this.#write(connection, work));
    let isWhole = await write((records) => {
      for (const id of replacedTabIds) if (id !== stableTabId) records.deleteDocument(id, documentId);
      return records.putDocument(record);
    });
    // Another web page has deleted the record, including the parts that weren't written again because they hadn't
    // changed.
    if (isWhole === false) isWhole = await write((records) => records.putAgain(stableTabId));
    return isWhole === true;
  }

  async deleteDocument(stableTabId: string, documentId: string): Promise<void> {
    await this.#attempt("delete", undefined, (connection) =>
      this.#write(connection, (records) => records.deleteDocument(stableTabId, documentId)),
    );
  }

  /** Deletes records that are older than `RETENTION_MS`. */
  async runTtlCleanup(): Promise<void> {
    await this.#attempt("TTL cleanup", undefined, async (connection) => {
      const expired = IDBKeyRange.upperBound(Date.now() - RETENTION_MS, true);
      const records = (await read(connection, (store) => store.index("byTs").getAll(expired))) as StoredRecord[];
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

  /** `work` must start all its requests synchronously. */
  async #write<T>(connection: OfflineConnection, work: (records: RecordStore) => T): Promise<Awaited<T>> {
    const transaction = connection.transaction("documents", "readwrite");
    try {
      const result = work(new RecordStore(transaction.store, this.#written));
      transaction.commit();
      await transaction.done;
      return await result;
    } catch (error) {
      transaction.done.catch(() => {});
      try {
        transaction.abort();
      } catch {
        // The transaction has already ended.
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
      await this.#write(connection, checkWriting);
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

/** In a private window, some browsers open the storage but reject writes. */
function checkWriting(records: RecordStore): void {
  const key = `__zorvy-idb-write-check-${crypto.randomUUID()}`;
  void records.putDocument({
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
  records.deleteDocument(key, key);
}

type ReadableStore = IDBPObjectStore<OfflineSchema, ["documents"], "documents">;

/** Commits explicitly. Otherwise the browser blocks all writes until this web page has processed the result. */
function read<T>(connection: OfflineConnection, ask: (store: ReadableStore) => Promise<T>): Promise<T> {
  const transaction = connection.transaction("documents");
  const answer = ask(transaction.store);
  transaction.commit();
  return answer;
}

/** Starting a transaction is the only way to find out whether a connection is closed. */
function isClosed(connection: OfflineConnection): boolean {
  try {
    connection.transaction("documents");
    return false;
  } catch (error) {
    return error instanceof DOMException && error.name === "InvalidStateError";
  }
}
