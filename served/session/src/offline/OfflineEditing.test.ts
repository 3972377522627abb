/*
 * Tests how a web page takes over unsent edits from the browser's storage, and when it asks before
 * closing. The storage is an in-memory IndexedDB, while the document, the server and the editing
 * session are fakes. Most of the work is in `open`, which stores a record as a closed page would
 * have left it, starts `OfflineEditing`, joins the session and returns the records that remain.
 * The tests then look at those records, or send closing events to the page.
 */
import "fake-indexeddb/auto";
import { toastStore } from "@zorvy/design-system/core";
import { appStore } from "@zorvy/editor-shared";
import {
  ClientNetworkError,
  OfflineDb,
  type OfflineDocument,
  type OfflineQueue,
  type OfflineRecord,
  type SessionInfo,
} from "@zorvy/session-client";
import { createTabGlobals } from "@zorvy/session-client/testing";
import { logger, observable, service } from "@zorvy/signals";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { SessionAppStore, sessionAppStore } from "../session/SessionAppStore.ts";
import { OfflineEditing } from "./OfflineEditing.ts";

const QUEUE: OfflineQueue = [[null, ["written"]]];
/**
 * The same snapshot that `LEFT` is based on. A test that needs an outdated one overrides
 * `snapshotIndex`.
 */
const LATEST = {
  currentSnapshotSessionId: "session",
  currentSnapshotIndex: 2,
  currentSnapshotBundleId: 3,
  timeline: 1,
} as SessionInfo;

/** The record of a web page that was closed before its edit was sent. */
const LEFT: OfflineRecord = {
  stableTabId: "closed",
  documentId: "contract",
  origin: "offline",
  sessionId: "session",
  timeline: 1,
  lastBundleId: 5,
  snapshotSessionId: "session",
  snapshotIndex: 2,
  snapshotBundleId: 3,
  ts: Date.now(),
  offlineEditor: false,
  queue: QUEUE,
};

/**
 * A minimal document whose only state is `unconfirmedSize`: restoring sets it to 1, and while it
 * isn't 0, the captured queue is `QUEUE`. All tests share the object, so the size is reset before
 * each.
 */
const document = {
  isNumbered: true,
  unconfirmedSize: 0,
  restore: () => Object.assign(document, { unconfirmedSize: 1 }),
  captureQueue: () => (document.unconfirmedSize ? QUEUE : []),
  textOf: String,
  isUnconfirmed: () => false,
  isValidBundle: () => true,
  receiveBundles: (_: unknown, onApplied: () => void) => onApplied(),
} as unknown as OfflineDocument;
const server = { bundles: vi.fn(), downloadSnapshotFilePost: vi.fn() };
let db: OfflineDb;
let page: OfflineEditing;
let tab: EventTarget;
/** Lets the web page join the session. */
let join: () => void;

beforeEach(() => {
  // A new factory gives each test an empty database.
  globalThis.indexedDB = new IDBFactory();
  for (const [name, value] of Object.entries(createTabGlobals())) vi.stubGlobal(name, value);
  tab = new EventTarget();
  // Sends the page's global listeners to `tab`, where the tests can dispatch `beforeunload` and
  // `pagehide`.
  for (const name of ["addEventListener", "removeEventListener"] as const) vi.stubGlobal(name, tab[name].bind(tab));
  // Only these two are faked. `setImmediate` has to stay real, because `open` waits for it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(logger, level).mockReturnValue();
  Object.assign(document, { unconfirmedSize: 0 });
  // Answers with exactly the bundles asked for: `first` 4 and `count` 2 give the ids 4 and 5.
  server.bundles.mockImplementation(async (_, first: number, count: number) =>
    Array.from({ length: count }, (_, index) => ({ id: first + index, bundle: [] })),
  );
  service.override(appStore, SessionAppStore);
  const store = observable({ isSessionInitialized: false });
  join = () => {
    store.isSessionInitialized = true;
  };
  service.mock(editingSession, {
    store,
    get unsentKey() {
      return store.isSessionInitialized ? "contract" : "";
    },
    hasRight: () => true,
    requestPath: "contract",
    client: { session: server },
    requester: {
      getSessions: async () => [{ sessionId: "session", lastBundleId: 9 }],
      getTimelineHistory: async () => [],
      bundles: server.bundles,
    },
  } as object);
  db = new OfflineDb();
  page = new OfflineEditing();
});
afterEach(() => {
  page.destroy();
  db.destroy();
  service.destroy();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Opens the document in a new web page, and advances the timers until it is open. Returns the offline records of the
 * document.
 */
async function open(left: Partial<OfflineRecord>) {
  let isOpen = false;
  const opening = (async () => {
    // Stored before the page starts, so that the page finds it as left by another.
    await db.commitQueue({ ...LEFT, ...left });
    page.runInit();
    join();
    const { currentSnapshotBundleId = 0 } = await page.chooseSnapshot(LATEST);
    await page.join(document, { sessionId: "session", timeline: 1, lastBundleId: currentSnapshotBundleId });
    // `finally` also runs after a failure, so the loop below ends and the caller gets the error.
    return db.getDocumentsByDocId("contract");
  })().finally(() => (isOpen = true));
  // Simply awaiting `opening` could hang, since the faked timers move only when advanced. Each
  // round advances them by 100 ms and then gives the real event loop a turn.
  while (!isOpen) {
    await vi.advanceTimersByTimeAsync(100);
    await new Promise(setImmediate);
  }
  return opening;
}

it("a document with unsent edits that can't be restored is opened, and their text is offered to the user", async () => {
  server.downloadSnapshotFilePost.mockRejectedValue(new ClientNetworkError("Bad Request", { status: 400 }));
  // Index 1 instead of 2 makes the record older than the latest snapshot.
  const [refused] = await open({ snapshotIndex: 1, lastBundleId: 1 });
  // Setting the record aside keeps its queue, so the edits aren't lost.
  expect([refused?.isSetAside, refused?.queue, toastStore.toasts.length]).toEqual([true, QUEUE, 1]);
});

it("a document is opened even if the server has lost some of its bundles", async () => {
  server.bundles.mockResolvedValue([]);
  const [lost] = await open({});
  expect([lost?.isSetAside, lost?.queue]).toEqual([true, QUEUE]);
});

it("the unsent edits of closed web pages are adopted, even if the document is open for viewing", async () => {
  sessionAppStore.appMode = "View";
  const records = await open({});
  // The one record left has the same queue but another tab id: the edits have moved to the new
  // page instead of being copied.
  expect(records.map(({ stableTabId, queue }) => [stableTabId === "closed", queue])).toEqual([[false, QUEUE]]);
});

it.each([true, false])(
  "closing a web page with unsent edits needs a confirmation unless they are stored in the browser (stored: %s)",
  async (isStored) => {
    const refuse = () => {
      throw new DOMException("A private window");
    };
    if (!isStored) globalThis.indexedDB = { open: refuse } as unknown as IDBFactory;
    await open({ queue: [] });
    // `dispatchEvent` returns `false` if a listener has prevented the default, which is how a page
    // asks for confirmation. That works only for a cancelable event.
    const isAsked = () => !tab.dispatchEvent(new Event("beforeunload", { cancelable: true }));
    const before = isAsked();
    Object.assign(document, { unconfirmedSize: 1 });
    // Without edits there is no question in either case; with one, only if it couldn't be stored.
    expect([before, isAsked()]).toEqual([false, !isStored]);
  },
);

it("closing a web page needs a confirmation while its last edits are being stored or sent", async () => {
  await open({ queue: [] });
  const isAsked = () => !tab.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const cursor = { sessionId: "session", timeline: 1, lastBundleId: 5 };
  const sync = { cursor, onUnsentChange: () => () => {}, hurry: vi.fn(), isRefused: false };
  Object.assign(editingSession, { sync });
  Object.assign(document, { unconfirmedSize: 1 });
  // Not awaited yet, so that the check below runs while the edits are still being written.
  const storing = page.keepUnsent();
  await Promise.resolve();
  expect(isAsked()).toBe(true);
  await storing;
  expect(isAsked()).toBe(false);
  // Once online, stored edits that are still unsent bring the question back, until the server
  // refuses them.
  sessionAppStore.lifecyclePhase = "online";
  expect(isAsked()).toBe(true);
  sync.isRefused = true;
  expect(isAsked()).toBe(false);
  // Drops the calls made so far, so that the count below is that of `pagehide` alone.
  sync.hurry.mockClear();
  tab.dispatchEvent(new Event("pagehide"));
  expect(sync.hurry).toHaveBeenCalledOnce();
});
