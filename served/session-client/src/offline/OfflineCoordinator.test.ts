/*
 * Runs several web pages in one process and checks which of them may be edited offline and what
 * each has stored. The pages have their own services but share one fake IndexedDB, through which
 * they find each other's records. The tests type into pages and switch their online state, then
 * poll, because the coordinator reacts asynchronously. A page must be opened before it is used,
 * and closing ends its services in reverse order.
 */
import "fake-indexeddb/auto";
import { observable, runInAction } from "@zorvy/signals";
import { IDBFactory } from "fake-indexeddb";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createTabGlobals } from "../testing/createTabGlobals.ts";
import { OfflineCoordinator } from "./OfflineCoordinator.ts";
import { OfflineDb } from "./OfflineDb.ts";
import type { OfflinePageState, UnsentEdits } from "./OfflinePageState.ts";
import { OfflineQueueDumper } from "./OfflineQueueDumper.ts";
import { StableTabIdService } from "./StableTabIdService.ts";
import { TabLivenessService } from "./TabLivenessService.ts";

beforeEach(() => {
  // A new factory gives each test an empty storage.
  globalThis.indexedDB = new IDBFactory();
  for (const [name, value] of Object.entries(createTabGlobals())) vi.stubGlobal(name, value);
});

afterEach(() => vi.unstubAllGlobals());

/** A web page with a document, in a separate tab. */
class TestPage implements OfflinePageState, UnsentEdits {
  readonly session = { resourceUrl: "contract", sessionId: "session", timeline: 1 };
  readonly snapshot = { sessionId: "session", index: 1, bundleId: 2 };
  readonly lastBundleId = 5;
  @observable accessor isOnline = true;
  @observable accessor isViewMode = false;
  @observable accessor isOfflineEditor: boolean | undefined;
  readonly db = new OfflineDb();
  readonly tab = new StableTabIdService();
  readonly dumper = new OfflineQueueDumper(this, this, this.db, this.tab);
  readonly coordinator = new OfflineCoordinator(this, this.db, this.dumper, this.tab, new TabLivenessService());
  #edits: unknown[] = [];
  #listener = () => {};

  setOfflineEditor(isOfflineEditor: boolean | undefined): void {
    runInAction(() => {
      this.isOfflineEditor = isOfflineEditor;
    });
  }

  captureQueue = () => (this.#edits.length ? ([[null, this.#edits]] as const) : []);

  onChange(listener: () => void) {
    this.#listener = listener;
    return () => {};
  }

  async open(): Promise<this> {
    sessionStorage.setItem("zrv-stable-tab-id", "");
    for (const service of [this.tab, this.db, this.dumper, this.coordinator]) service.runInit();
    await this.tab.ready;
    // The session is set from the start, so the coordinator stores a record once it is
    // initialized; finding that record shows that the page is ready.
    await expect.poll(() => this.read()).toBeDefined();
    return this;
  }

  async type(text: string): Promise<void> {
    // A new array, because `captureQueue` hands out the current one; appending to it would also
    // change a queue that was captured earlier.
    this.#edits = [...this.#edits, text];
    this.#listener();
    await this.dumper.flush();
    // Lets the clock advance, because the election compares the `ts` of records, and two edits in
    // the same millisecond would be a tie.
    await new Promise((resolve) => setTimeout(resolve, 5));
  }

  read = () => this.db.getDocument(this.tab.stableTabId, "contract");

  close(): void {
    for (const service of [this.coordinator, this.dumper, this.db, this.tab]) service.destroy();
  }
}

function setOnline(isOnline: boolean, ...pages: TestPage[]): void {
  runInAction(() => {
    for (const page of pages) page.isOnline = isOnline;
  });
}

it("offline, only the web page that was used last can be edited", async () => {
  const [first, second, viewer] = [
    await new TestPage().open(),
    await new TestPage().open(),
    await new TestPage().open(),
  ];
  runInAction(() => {
    viewer.isViewMode = true;
  });
  await second.type("a");
  await first.type("b");
  // This is the latest edit, but a web page in view mode mustn't win, so `first` with its `b` is
  // still expected to be chosen.
  await viewer.type("c");
  const editors = () => [first, second].map((page) => page.isOfflineEditor);

  setOnline(false, first, second);
  await expect.poll(editors).toEqual([true, false]);
  await expect.poll(async () => (await first.read())?.offlineEditor).toBe(true);
  await first.type("d");
  expect((await first.read())?.queue).toEqual([[null, ["b", "d"]]]);

  setOnline(true, first, second);
  // A record that is still marked as offline editor wins regardless of its time, so the mark must
  // be gone from the storage before `second` can win with its later edit.
  await expect.poll(async () => (await first.read())?.offlineEditor).toBe(false);
  await second.type("e");
  setOnline(false, first, second);
  await expect.poll(editors).toEqual([false, true]);
  for (const page of [first, second, viewer]) page.close();
});

it("a stored queue isn't overwritten until its edits are restored, or while another queue is being stored", async () => {
  const page = await new TestPage().open();
  const { dumper } = page;
  const edits = async () => (await page.read())?.queue[0]?.[1];
  await page.type("a");

  dumper.suspendDumps();
  await page.type("b");
  expect(await edits()).toEqual(["a"]);
  // Even an empty queue is refused while dumps are suspended, as it would replace the stored `a`.
  await expect(dumper.persistPreparedQueue([])).rejects.toThrow("Cannot overwrite an unrestored offline queue");
  dumper.resumeDumps();
  await expect.poll(edits).toEqual(["a", "b"]);

  const release = await dumper.persistPreparedQueue([[null, ["prepared"]]]);
  await page.type("c");
  // `c` isn't stored while the prepared queue is held; after `release`, the page's own edits
  // replace that queue.
  expect(await edits()).toEqual(["prepared"]);
  release();
  await expect.poll(edits).toEqual(["a", "b", "c"]);
  page.close();
});

it("each edit is passed to the browser's storage immediately, even if the previous one hasn't been confirmed yet", async () => {
  const page = await new TestPage().open();
  await page.type("a");
  const put = vi.spyOn(IDBObjectStore.prototype, "put");
  const commit = vi.spyOn(IDBTransaction.prototype, "commit");
  const typing = ["b", "c"].map((text) => page.type(text));
  // Wait for microtasks only, so that the storage can't respond in between.
  for (let step = 0; step < 20; step++) await Promise.resolve();
  expect(JSON.stringify(put.mock.calls)).toContain('["a","b","c"]');
  // One commit each for `b` and `c`; `a` was stored before the spies were set up.
  expect(commit).toHaveBeenCalledTimes(2);
  await Promise.all(typing);
  expect((await page.read())?.queue).toEqual([[null, ["a", "b", "c"]]]);
  vi.restoreAllMocks();
  page.close();
});
