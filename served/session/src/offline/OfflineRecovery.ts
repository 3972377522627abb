import {
  ClientNetworkError,
  countOfflineEdits,
  handleStatus,
  type NetworkError,
  OfflineBaseUnrecoverableError,
  type OfflineDb,
  type OfflineDocument,
  type OfflineQueueDumper,
  type OfflineRecord,
  RequestErrorCode,
  type ServerSession,
  type SessionInfo,
  type StableTabIdService,
  SyncClient,
  type SyncCursor,
  type TabLivenessService,
  TransientNetworkError,
} from "@zorvy/session-client";
import { Initable, logger, observable } from "@zorvy/signals";
import { sleep, withResolvers } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { limitServerHistory } from "./limitServerHistory.ts";
import { offerLostText } from "./offerLostText.ts";

const MAX_RETRY_DELAY_MS = 16_000;
/** The maximum number of attempts if the failure isn't caused by the network or the server. */
const ATTEMPTS = 5;

/** Restores unsent edits of closed web pages: those of this tab before it was reloaded, and those of other tabs. */
export class OfflineRecovery extends Initable {
  /** Whether the document may still lack edits that the user has made earlier. */
  @observable.ref accessor isPending = true;
  readonly #records = withResolvers<OfflineRecord[]>();
  readonly #end = withResolvers();

  constructor(
    private readonly db: OfflineDb,
    private readonly tab: StableTabIdService,
    private readonly liveness: TabLivenessService,
    private readonly dumper: OfflineQueueDumper,
  ) {
    super();
  }

  override init(): void {
    super.init();
    this.dumper.suspendDumps();
    this.onDestroy(() => this.#end.resolve());
  }

  /** Finds the unsent edits of a document, and claims them so that no other web page restores them. */
  async claim(documentId: string): Promise<void> {
    const claimed: OfflineRecord[] = [];
    try {
      const ownId = await this.tab.ready;
      for (const { stableTabId } of await this.db.getDocumentsByDocId(documentId)) {
        if (stableTabId !== ownId && !(await this.liveness.replaceTab(stableTabId, this.#end.promise))) continue;
        // Read it again, because another web page may have changed it before it was claimed.
        const record = await this.db.getDocument(stableTabId, documentId);
        const count = record ? countOfflineEdits(record.queue) : 0;
        if (record?.sessionId && count) {
          claimed.push(record);
          if (stableTabId === ownId) continue;
          logger.info("offline idb record claimed from a closed editor tab", "offline", { additional: { count } });
        } else if (record) await this.db.deleteDocument(stableTabId, documentId);
      }
    } catch (error) {
      logger.warn("offline recovery: closed pages can't be looked for", "offline", { error });
    } finally {
      // Opening the document waits for the claimed records.
      this.#records.resolve(claimed);
    }
  }

  /**
   * Unsent edits can only be restored in the version that they are based on. Returns an older snapshot if the latest
   * one is newer than that version.
   */
  async findOlderSnapshot(latest: SessionInfo): Promise<SessionInfo | undefined> {
    const { client, requestPath } = editingSession;
    const { currentSnapshotSessionId: sessionId, currentSnapshotIndex: index, currentSnapshotBundleId = 0 } = latest;
    const isBefore = (record: OfflineRecord) =>
      !record.isSetAside &&
      (record.snapshotSessionId !== sessionId || record.snapshotIndex !== index) &&
      (record.sessionId !== sessionId || baseOf(record).lastBundleId < currentSnapshotBundleId);
    const [oldest] = (await this.#records.promise).filter(isBefore).sort((a, b) => a.snapshotIndex - b.snapshotIndex);
    if (!oldest) return undefined;
    const { snapshotSessionId, snapshotIndex, snapshotBundleId } = oldest;
    const request = { sessionId: snapshotSessionId ?? oldest.sessionId, snapshotIndex, fileName: "chunks.json" };
    const download = () => client.session.downloadSnapshotFilePost(requestPath, request).catch(undefinedIfGone);
    // If the server doesn't provide it, the latest snapshot is used.
    const names = await this.#insist(download, ATTEMPTS).catch(() => undefined);
    return (
      names && {
        ...latest,
        currentSnapshotSessionId: request.sessionId,
        currentSnapshotIndex: snapshotIndex,
        currentSnapshotBundleId: snapshotBundleId,
        files: { "chunks.json": names },
      }
    );
  }

  /**
   * Restores unsent edits in a document that includes all edits up to `cursor`. Returns the document's new cursor. The
   * restored edits are then stored in this web page's own record. Retries until the network is back.
   */
  async restore(document: OfflineDocument, cursor: SyncCursor): Promise<SyncCursor> {
    const claimed = await this.#records.promise;
    const lost = claimed.filter(({ isSetAside }) => isSetAside);
    const records = claimed.filter(({ isSetAside }) => !isSetAside);
    // Keep the edits of a user who can only view the document now, since the right to edit may come back.
    if (!editingSession.hasRight("edit")) for (const record of records.splice(0)) await this.#moveAway(record);
    const restored: OfflineRecord[] = [];
    const sessions = records.length ? await this.#insist(() => listSessions(cursor)) : [];
    for (const record of sortByBase(records, sessions)) {
      try {
        cursor = await this.#replay(document, sessions, cursor, baseOf(record));
        await document.restore(record.queue);
        restored.push(record);
      } catch (error) {
        const additional = { count: countOfflineEdits(record.queue) };
        logger.error("offline recovery: old base unrecoverable", "offline", { error, additional });
        lost.push(await this.setAside(record));
      }
    }
    if (restored.length) await this.#store(document, cursor, restored);
    if (lost.length) this.#offer(lost, document);
    this.dumper.resumeDumps();
    this.#end.resolve();
    this.isPending = false;
    return cursor;
  }

  /** Marks edits as impossible to restore. Whenever the document is opened, the user can copy their text. */
  setAside(record: OfflineRecord): Promise<OfflineRecord> {
    return this.#moveAway({ ...record, isSetAside: true });
  }

  /** Updates the document from `from` to `to`, the version in which a record's edits were made. */
  #replay(
    document: OfflineDocument,
    sessions: readonly ServerSession[],
    from: SyncCursor,
    to: SyncCursor,
  ): Promise<SyncCursor> {
    const session = sessions.find(({ sessionId }) => sessionId === to.sessionId);
    const isNewer = from.sessionId === to.sessionId && from.lastBundleId > to.lastBundleId;
    // Documents with an event history can merge edits that are based on an older version.
    if (isNewer && !document.isNumbered) return Promise.resolve(from);
    if (!session || session.lastBundleId < to.lastBundleId || isNewer) {
      throw new OfflineBaseUnrecoverableError("The server no longer has what the edits rest on");
    }
    let isLost = false;
    const page = {
      canApplyBundles: true,
      canSendBundles: false,
      finishActualize() {},
      refuse() {},
      deadlock: () => {
        isLost = true;
      },
    };
    const sync = new SyncClient(document, page, limitServerHistory(editingSession.requester, sessions, to));
    return this.#insist(async () => {
      await sync.start(from);
      const { cursor, lastFailure } = sync;
      sync.stop();
      if (isLost) throw new OfflineBaseUnrecoverableError("The document has gone on from another file");
      from = cursor!;
      if (lastFailure) throw lastFailure;
      return from;
    }, ATTEMPTS);
  }

  /** Replaces the restored records with a single record. */
  async #store(document: OfflineDocument, cursor: SyncCursor, restored: readonly OfflineRecord[]): Promise<void> {
    const queue = document.captureQueue();
    const record = {
      ...restored[0]!,
      ...cursor,
      stableTabId: this.tab.stableTabId,
      offlineEditor: false,
      ts: Date.now(),
    };
    const replacedTabIds = restored.map(({ stableTabId }) => stableTabId);
    logger.info("offline recovery: unsent edits are back", "offline", {
      additional: { count: countOfflineEdits(queue) },
    });
    try {
      (await this.dumper.persistPreparedQueue(queue, record, replacedTabIds))();
    } catch (error) {
      logger.error("offline recovery: the edits are only in this page now", "offline", { error });
    }
  }

  /** Stores a record under a new tab id, so that no web page overwrites it. */
  async #moveAway(record: OfflineRecord): Promise<OfflineRecord> {
    const moved = { ...record, stableTabId: crypto.randomUUID() };
    await this.db.commitQueue(moved, [record.stableTabId]);
    return moved;
  }

  #offer(lost: readonly OfflineRecord[], document: OfflineDocument): void {
    const forget = () => {
      for (const { stableTabId, documentId } of lost) void this.db.deleteDocument(stableTabId, documentId);
    };
    const text = lost.map(({ queue }) => document.textOf(queue)).join("\n");
    if (text.trim()) offerLostText(text, forget);
    else forget();
  }

  /** Retries until `work` succeeds. `limit` applies only to failures that waiting can't resolve. */
  async #insist<T>(work: () => Promise<T>, limit = Number.POSITIVE_INFINITY): Promise<T> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await work();
      } catch (error) {
        const isHopeless = attempt >= limit && !isTemporary(error);
        if (error instanceof OfflineBaseUnrecoverableError || isHopeless || !this.active) throw error;
        logger.warn("offline recovery: unsent edits have to wait", "offline", { error });
        await sleep(Math.min(500 * 2 ** attempt, MAX_RETRY_DELAY_MS));
      }
    }
  }
}

/**
 * Returns an empty array if the server has no history. Then no edits can be restored, and the exchange of edits reports
 * the problem itself.
 */
async function listSessions({ sessionId, timeline, lastBundleId }: SyncCursor): Promise<ServerSession[]> {
  const request = { startingSessionId: sessionId, startingTimeline: timeline, includeStartingSession: true };
  const sessions = editingSession.requester.getSessions({ ...request, lastBundleId, count: 100 });
  return (await sessions.catch(undefinedIfGone)) ?? [];
}

/** Whether the cause is the network, the server or a lost session rather than the request itself. */
function isTemporary(error: unknown): boolean {
  const { e401, e429 } = RequestErrorCode;
  const { status } = error as NetworkError;
  if (status === e401 || status === e429) return true;
  return error instanceof TransientNetworkError && !(error instanceof ClientNetworkError);
}

const undefinedIfGone = handleStatus(RequestErrorCode.e404, () => undefined);

/** Sorts the records by the version that their edits are based on, oldest first. */
function sortByBase(records: readonly OfflineRecord[], sessions: readonly ServerSession[]): OfflineRecord[] {
  const orderOf = (record: OfflineRecord) => sessions.findIndex(({ sessionId }) => sessionId === record.sessionId);
  return [...records].sort((a, b) => orderOf(a) - orderOf(b) || baseOf(a).lastBundleId - baseOf(b).lastBundleId);
}

function baseOf({ sessionId, timeline, lastBundleId = 0 }: OfflineRecord): SyncCursor {
  return { sessionId, timeline, lastBundleId };
}
