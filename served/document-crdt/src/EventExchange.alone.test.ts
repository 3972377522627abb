/*
 * Checks that edits made by several users reach every copy of a document exactly once, and that
 * snapshots and undo limits work with events. Each author has separate editor services, so calls
 * on a manager or exchange go through the author's `run`. In the first test, a fake server and
 * fake timers carry events between pages through a sync client. The second passes event arrays
 * directly from one manager to another exchange, and the third uses a single editor.
 */
import "@zorvy/mapper/testing";
import { commandManager } from "@zorvy/document-editor/editing";
import { TestEditor, typeText } from "@zorvy/document-editor/testing";
import type { EditEvent } from "@zorvy/egwalker";
import { type OfflineQueue, SessionRequester, type SharedDocument, SyncClient } from "@zorvy/session-client";
import { TestErrorResponse, TestSessionServer } from "@zorvy/session-client/testing";
import { type Chunk, writeChunk } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { afterEach, expect, it, vi } from "vitest";
import { EventCommandManager } from "./EventCommandManager.ts";
import { EventExchange } from "./EventExchange.ts";
import { enableEventHistory } from "./index.ts";
import { Author } from "./testing/Author.ts";

enableEventHistory();
// Runs even when an assertion fails halfway, so that fake timers don't leak into the tests that
// follow.
afterEach(() => {
  vi.useRealTimers();
});

const DOCUMENT = "contract.docx";

/** Connects an author's document with the session. All calls run among the author's own services. */
function join(author: Author, server: TestSessionServer, id: number, left: OfflineQueue = []) {
  const { token, session } = server.join(DOCUMENT, { id, name: `user ${id}`, canEdit: true });
  const client = server.clientOf(token);
  const manager = author.run(() => commandManager.as(EventCommandManager));
  // The callback reads `sync`, which is assigned further down, so nothing may report a change
  // before then.
  const exchange = author.run(() => new EventExchange(manager, () => sync.scheduleSending()));
  const document: SharedDocument = {
    isNumbered: false,
    // A getter, because the count changes with each edit and confirmation; a copied value would
    // stay at its initial 0.
    get unconfirmedSize() {
      return exchange.unconfirmedSize;
    },
    takeTransmission: () => author.run(() => exchange.takeTransmission()),
    takeEverything: () => author.run(() => exchange.takeEverything()),
    // Runs outside the author's services, because it only searches the exchange's own queue.
    isUnconfirmed: (transmissionId) => exchange.isUnconfirmed(transmissionId),
    confirm: (transmissionId) => exchange.confirm(transmissionId),
    isValidBundle: (edit) => exchange.isValidBundle(edit),
    receiveBundles: (edits, onApplied) => author.run(() => exchange.receiveBundles(edits, onApplied)),
  };
  const page = {
    canApplyBundles: true,
    canSendBundles: true,
    finishActualize() {},
    deadlock: () => expect.unreachable(),
    refuse: () => expect.unreachable(),
  };
  const sync = new SyncClient(document, page, new SessionRequester(client, () => DOCUMENT));
  // Comes after `sync` exists, because merging the restored events can create a repair, which
  // calls the callback above. It precedes the start, so that the old events are already queued
  // when the session begins.
  author.run(() => exchange.restore(left));
  void sync.start({ sessionId: session.sessionId, timeline: 1, lastBundleId: 0 });
  return { sync, exchange };
}

// A page stops after its edits A and B, without having received any confirmation. If it was
// killed, the server has only A; if it was left, B has arrived as well. Reopening it must add what
// is missing and repeat nothing.
it.each([
  { end: "killed", seen: "ConeA two¶" },
  { end: "left", seen: "ConeA twoB¶" },
])("edits of a page that was $end arrive exactly once, even if they were being sent", async ({ end, seen }) => {
  const source = await documentPackage("<w:p><w:r><w:t>one two</w:t></w:r></w:p>");
  vi.useFakeTimers();
  const server = new TestSessionServer();
  const stored = server.addDocument(DOCUMENT);
  // Kept as a string and parsed for each page, so that the pages start equal but share no objects.
  const chunk = JSON.stringify(writeChunk(new TestEditor(source).document, { isShared: true }));
  const open = (id: number, left?: OfflineQueue) => {
    const author = new Author(source, JSON.parse(chunk), () => {});
    const write = (at: string, typed: string) => {
      author.run(() => {
        author.editor.select(at);
        typeText(typed);
      });
      // Holds right after typing, because an edit that isn't an event yet already counts as one.
      expect(exchange.unconfirmedSize).toBeGreaterThan(0);
    };
    const { sync, exchange } = join(author, server, id, left);
    const capture = () => author.run(() => JSON.stringify(exchange.captureQueue()));
    return { sync, write, capture, text: () => author.run(() => author.editor.plainText) };
  };
  const [first, other] = [open(1), open(2)];
  const { updateNonConflict } = server.handlers;
  // Stores the edit and then reports a failure, so the server has it while the page must still
  // treat it as unconfirmed.
  server.handlers.updateNonConflict = async (call) => {
    await updateNonConflict!(call);
    throw new TestErrorResponse(504);
  };
  first.write("one|", "A");
  await vi.advanceTimersByTimeAsync(200);
  first.write("two|", "B");
  await vi.advanceTimersByTimeAsync(200);
  if (end === "left") first.sync.hurry();
  await vi.advanceTimersByTimeAsync(0);
  first.sync.stop();
  const left = JSON.parse(first.capture());
  // A's transmission got its id when it was taken, which closed it to further events, so B went
  // into a second entry.
  expect(left).toHaveLength(2);
  server.handlers.updateNonConflict = updateNonConflict!;
  other.write("|one", "C");
  await vi.advanceTimersByTimeAsync(200);
  await other.sync.catchUp();
  expect(other.text()).toBe(seen);

  const again = open(1, left);
  await vi.advanceTimersByTimeAsync(5000);
  await other.sync.catchUp();
  expect([again.text(), other.text(), again.capture()]).toEqual(["ConeA twoB¶", "ConeA twoB¶", "[]"]);
  // One bundle for A, one that brings B and one for C. A repeated A or B would make it more.
  expect(stored.bundles).toHaveLength(3);
  for (const { sync } of [again, other]) sync.destroy();
});

it("a document can be opened from a snapshot and the events after it", async () => {
  const source = await documentPackage("<w:p><w:r><w:t>one two</w:t></w:r></w:p>");
  const events: EditEvent[] = [];
  const open = (chunk: Chunk) => {
    const author = new Author(source, chunk, () => {});
    const manager = author.run(() => commandManager.as(EventCommandManager));
    const exchange = author.run(() => new EventExchange(manager, () => {}));
    const isIncomplete = () => author.run(() => exchange.isIncomplete);
    return { author, manager, exchange, isIncomplete, text: () => author.run(() => author.editor.plainText) };
  };
  const first = open(writeChunk(new TestEditor(source).document, { isShared: true }));
  first.author.run(() => first.manager.onEvent((event) => events.push(event)));
  const write = (at: string, typed: string) =>
    first.author.run(() => {
      first.author.editor.select(at);
      typeText(typed);
      first.manager.finishEvent();
    });
  write("one|", "A");
  // Taken between the two edits, so it contains A but not B.
  const snapshot = first.author.run(() => writeChunk(first.author.editor.document, { isShared: true }));
  write("two|", "B");
  const late = open(JSON.parse(JSON.stringify(snapshot)));
  // A is already in the snapshot and becomes permanent; only B is merged.
  late.author.run(() => late.exchange.begin([events[0]!.id], events.slice(1)));
  expect(late.text()).toBe("oneA twoB¶");
  write("oneA|", "C");
  first.author.run(() => commandManager.undo());
  first.author.run(() => commandManager.undo());
  const receive = (bundle: unknown[]) =>
    late.author.run(() => {
      const edit = { bundle, sessionId: "", bundleId: 1, userId: 1, timeline: 1 };
      // `captureQueue` completes the merge through `finishEvent`. The promise is still returned,
      // so that the caller waits until the events are settled.
      const received = late.exchange.receiveBundles([edit], () => {});
      // Completes the merge here: its slices would run among the services of another user.
      late.exchange.captureQueue();
      return received;
    });
  // These are C, its undo and the undo of B, copied as if they had been sent.
  await receive(JSON.parse(JSON.stringify(events.slice(2))));
  expect([first.text(), late.text(), late.isIncomplete()]).toEqual(["oneA two¶", "oneA two¶", false]);
  // Follows an event that never arrives, so it has to stay pending.
  await receive([{ ...events.at(-1), id: "99.x", frontier: ["98.y"] }]);
  expect(late.isIncomplete()).toBe(true);
});

it("a user can undo as many steps as the server allows", async () => {
  const editor = new TestEditor(await documentPackage("<w:p><w:r><w:t>.</w:t></w:r></w:p>"));
  const manager = commandManager.as(EventCommandManager);
  new EventExchange(manager, () => {}).begin([], [], 2);
  // Selecting before each letter keeps the three as separate steps. With a limit of 2, the step
  // for "a" is dropped, so undoing turns "abc." into "a.".
  for (const letter of "abc") editor.select("|.").run(() => typeText(letter));
  while (manager.canUndo) manager.undo();
  expect(editor.plainText).toBe("a.¶");
});
