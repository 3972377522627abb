/*
 * Checks the offline storage against a fake IndexedDB: what is read back after overlapping,
 * partial and failed writes, how long records are kept, and how connections are upgraded, lost and
 * replaced. Each test starts with an empty database and an `OfflineDb` that connects on its first
 * operation. Further instances act as other web pages or as a reloaded one, because an instance
 * stays disabled after a failure. Spies on the IndexedDB prototypes make writes fail or show what
 * reached the browser.
 */
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { deleteDB, openDB } from "idb";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { OfflineDb } from "./OfflineDb.ts";
import type { OfflineQueue, OfflineRecord } from "./OfflineRecord.ts";

/**
 * Has to be the name that `OfflineDb` uses, because some tests open the same database directly
 * with an older or newer version.
 */
const NAME = "zorvy-offline-4";
const DAY = 24 * 60 * 60 * 1000;

let reload: () => void;
let db: OfflineDb;

beforeEach(() => {
  globalThis.indexedDB = new IDBFactory();
  reload = vi.fn();
  db = new OfflineDb(reload);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  db.destroy();
});

function recordOf(stableTabId: string, queue: OfflineQueue = [], more: Partial<OfflineRecord> = {}): OfflineRecord {
  const session = { sessionId: "session", timeline: 1, snapshotIndex: 0, snapshotBundleId: 0, lastBundleId: 7 };
  return {
    stableTabId,
    documentId: "contract",
    origin: "offline",
    ...session,
    ts: Date.now(),
    offlineEditor: false,
    queue,
    ...more,
  };
}

/**
 * Numbers the edits starting at `from`, so `editsOf(5000)` followed by `editsOf(1, 5000)` equals
 * `editsOf(5001)`.
 */
const editsOf = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => ({ ops: ["insertText", from + index] }));

describe("unsent edits in the offline storage", () => {
  it("are read as they were last written, whatever has changed in between", async () => {
    const edits = editsOf(200);
    // The steps append an edit, add an empty group and one with the key `null`, drop the leading
    // groups, replace the first edit of a group, and finally empty the queue.
    const queues: OfflineQueue[] = [
      [["first", edits.slice(0, 130)]],
      [["first", edits.slice(0, 131)]],
      [
        ["first", edits.slice(0, 131)],
        ["second", []],
        [null, edits.slice(131)],
      ],
      [[null, edits.slice(131)]],
      [[null, [{ ops: ["rebased"] }, ...edits.slice(132)]]],
      [],
    ];
    for (const queue of queues) {
      const record = recordOf("tab", queue);
      // Overlapping writes are possible.
      const writings = [
        db.commitQueue(recordOf("tab", [["old", editsOf(70)]])),
        db.commitQueue(record),
        db.commitQueue(record),
      ];
      expect(await Promise.all(writings)).toEqual([true, true, true]);
      expect((await db.getDocument("tab", "contract"))?.queue).toEqual(queue);
    }
    await db.commitQueue(recordOf("other", queues[0]));
    expect((await db.getDocumentsByDocId("contract")).map(({ stableTabId, queue }) => [stableTabId, queue])).toEqual([
      ["other", queues[0]],
      ["tab", []],
    ]);
    await db.deleteDocument("other", "contract");
    expect(await db.getDocument("other", "contract")).toBeUndefined();
  });

  it("are written without the thousands of edits before them", async () => {
    const edits = editsOf(5000);
    await db.commitQueue(recordOf("tab", [["one", edits]]));
    const put = vi.spyOn(IDBObjectStore.prototype, "put");
    await db.commitQueue(recordOf("tab", [["one", [...edits, ...editsOf(1, 5000)]]]));
    // An edit takes at least 24 characters as JSON, so all 5000 would need 120,000 or more. The
    // limit proves that most of them weren't written again.
    expect(JSON.stringify(put.mock.calls.map(([value]) => value)).length).toBeLessThan(5000);
    expect((await db.getDocument("tab", "contract"))?.queue).toEqual([["one", editsOf(5001)]]);
  });

  it("are written completely again after another web page has deleted them", async () => {
    const edits = editsOf(200);
    await db.commitQueue(recordOf("tab", [["one", edits.slice(0, 190)]]));
    const another = new OfflineDb(reload);
    await another.deleteDocument("tab", "contract");
    // `db` still remembers the first 190 edits as written. Neither of the overlapping writes may
    // store only the edits that are new to it.
    const writings = [195, 200].map((count) => db.commitQueue(recordOf("tab", [["one", edits.slice(0, count)]])));
    expect(await Promise.all(writings)).toEqual([true, true]);
    expect((await another.getDocument("tab", "contract"))?.queue).toEqual([["one", edits]]);
    another.destroy();
  });

  it("replace those of closed tabs in a single transaction", async () => {
    await db.commitQueue(recordOf("closed", [["one", editsOf(100)]]));
    await db.commitQueue(recordOf("open", [["two", editsOf(1)]]));
    // Fails after the deletion of `closed` has been requested, so only an abort of the whole
    // transaction keeps that record.
    const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
      throw new Error("The disk is full");
    });
    const joined = recordOf("own", [["one", editsOf(100)]]);
    expect(await db.commitQueue(joined, ["closed", "own"])).toBe(false);
    // Must come before the new instance connects, because opening includes a trial write that
    // would fail too.
    put.mockRestore();
    db.destroy();
    db = new OfflineDb(reload);
    expect(await db.getDocumentsByDocId("contract")).toHaveLength(2);
    expect(await db.commitQueue(joined, ["closed", "own"])).toBe(true);
    expect((await db.getDocumentsByDocId("contract")).map(({ stableTabId }) => stableTabId)).toEqual(["open", "own"]);
  });

  it("are kept for 19 days after the last change", async () => {
    const now = Date.now();
    await db.commitQueue(recordOf("old", [["one", editsOf(100)]], { ts: now - 20 * DAY }));
    await db.commitQueue(recordOf("recent", [["one", editsOf(100)]], { ts: now - 18 * DAY }));
    // Neither writing the same edits again nor removing 50 of them counts as a change, so `ts`
    // stays at 18 days ago.
    await db.commitQueue(recordOf("recent", [["one", editsOf(100)]], { ts: now }));
    await db.commitQueue(recordOf("recent", [["one", editsOf(50)]], { ts: now }));
    await db.runTtlCleanup();
    expect((await db.getDocumentsByDocId("contract")).map(({ stableTabId, ts }) => [stableTabId, ts])).toEqual([
      ["recent", now - 18 * DAY],
    ]);
  });
});

describe("the offline storage", () => {
  it.each([
    [1, 0],
    [2, 0],
    [3, 1],
  ])("of version %i keeps %i records after an upgrade", async (version, count) => {
    // The old record has no `origin`. The upgrade from version 3 is expected to add it, while
    // records of versions 1 and 2 are dropped.
    const { origin: _, ...record } = recordOf("tab", [["one", editsOf(2)]]);
    const old = await openDB(NAME, version, {
      upgrade: (database) =>
        void database.createObjectStore("documents", { keyPath: ["stableTabId", "documentId"] }).put(record),
    });
    // An open connection of the old version would block the upgrade.
    old.close();
    expect(await db.getDocumentsByDocId("contract")).toEqual(count ? [{ ...record, origin: "offline" }] : []);
  });

  it("reopens a closed connection, and closes its own for a newer version", async () => {
    const transaction = vi.spyOn(IDBDatabase.prototype, "transaction");
    await db.commitQueue(recordOf("tab", [["one", editsOf(1)]]));
    // The first recorded transaction ran on the connection of `db`. Closing that directly makes
    // the next write fail, reconnect and run again.
    (transaction.mock.contexts[0] as IDBDatabase).close();
    expect(await db.commitQueue(recordOf("tab", [["one", editsOf(2)]]))).toBe(true);
    expect(db.isStorageLost).toBe(false);

    // Resolves only once `db` has given up its connection, as a version change waits for all older
    // connections to close.
    const newer = await openDB(NAME, 5);
    expect(reload).toHaveBeenCalledOnce();
    newer.close();
    await deleteDB(NAME);
  });

  it("is disabled after a failed write, which leaves no partial changes", async () => {
    await db.commitQueue(recordOf("tab", [["one", editsOf(1)]]));
    const isFull = () => {
      throw new Error("no room");
    };
    vi.spyOn(IDBObjectStore.prototype, "put").mockImplementationOnce(isFull);
    expect(await db.commitQueue(recordOf("other", [["one", editsOf(1)]]), ["tab"])).toBe(false);
    expect(db.isStorageLost).toBe(true);
    expect(await db.commitQueue(recordOf("tab"))).toBe(false);
    expect(await db.getDocumentsByDocId("contract")).toEqual([]);
    // The failed instance reports no records, but a new one still finds `tab`, whose deletion was
    // undone along with the failed write.
    expect(await new OfflineDb().getDocument("tab", "contract")).toBeDefined();
  });

  it("is disabled if it doesn't open in time, and closes a connection that opens later", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const blocking = await openDB(NAME, 3, { upgrade: (database) => void database.createObjectStore("documents") });
    const reading = db.getDocumentsByDocId("contract");
    // Equals `OPEN_TIMEOUT_MS`; until then, the open connection of version 3 blocks the upgrade.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await reading).toEqual([]);
    expect(db.isStorageLost).toBe(true);
    const close = vi.spyOn(IDBDatabase.prototype, "close");
    blocking.close();
    // One call closes `blocking`, the other the connection that opened too late.
    await vi.waitFor(() => expect(close).toHaveBeenCalledTimes(2));
  });
});
