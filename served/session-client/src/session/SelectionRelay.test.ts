/*
 * Runs the selection relays of several users against one simulated server. `open` joins a user and
 * connects the push channel, through which the selections of the others reach `known`. The tests
 * change the `page` object and call `share`, because the relay reads the page's state anew each
 * time. Timers are fake and advance only in `wait`, so a test has to await it before it checks
 * what was delivered.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { defaultSendPace, SendScheduler } from "../pacing/SendScheduler.ts";
import { PushSocket } from "../push/PushSocket.ts";
import { TestErrorResponse } from "../testing/TestErrorResponse.ts";
import { TestSessionServer } from "../testing/TestSessionServer.ts";
import { SelectionRelay, type SharedSelection } from "./SelectionRelay.ts";

const DOCUMENT = "a.docx";
let server: TestSessionServer;
let ends: (() => void)[];

beforeEach(() => {
  vi.useFakeTimers();
  server = new TestSessionServer();
  server.addDocument(DOCUMENT);
  ends = [];
});
afterEach(() => {
  for (const end of ends) end();
  vi.useRealTimers();
});

const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/**
 * Counts the requests of all users, so tests with several users compare it with an earlier count.
 */
const relays = () => server.asked.filter((name) => name === "relay").length;

/** Opens the document for a user. `known` has the selections that the user has received. */
async function open(id: number, path: unknown) {
  const { token, session } = server.join(DOCUMENT, { id, name: `user ${id}`, canEdit: true });
  const client = server.clientOf(token);
  const scheduler = new SendScheduler(
    () => defaultSendPace,
    () => 1,
  );
  const page = {
    isEditMode: true,
    sessionId: "s1",
    requestPath: DOCUMENT,
    selection: { path } as SharedSelection,
    isShared: true,
  };
  const relay = new SelectionRelay(page, client, scheduler);
  const known: Record<number, unknown> = {};
  relay.onSelection(({ userId, selection }) => (known[userId] = selection.path));
  const source = { subscribe: () => session.pellix!, cursor: { sessionId: session.sessionId, lastBundleId: 0 } };
  const push = new PushSocket(source, server.openSocket);
  push.onContent((content) => relay.receive(content));
  push.connect();
  ends.push(() => push.destroy());
  // The push channel has to be connected before the user is announced, because the others' replies
  // arrive through it.
  await wait(1);
  void relay.share();
  await wait(1);
  const select = (path: unknown, more?: object) => {
    page.selection = { path, ...more };
    void relay.share();
  };
  return { page, relay, known, select };
}

it("selections are sent to all users, including those who join later", async () => {
  const anna = await open(1, "a");
  const boris = await open(2, "b");
  expect([anna.known, boris.known]).toEqual([{ 2: "b" }, { 1: "a" }]);
  const count = relays();
  // "c" is sent at once. The others wait for the scheduler, which then sends only the latest, "e",
  // so there are two requests.
  for (const path of ["c", "d", "e", "e"]) anna.select(path);
  await wait(1000);
  expect([boris.known, relays() - count]).toEqual([{ 1: "e" }, 2]);
  // `scroll` isn't among the compared fields, so this sends nothing. `editing` is, and causes the
  // third request.
  anna.select("e", { scroll: 5 });
  anna.select("e", { editing: true });
  await wait(1000);
  expect(relays() - count).toBe(3);
  expect((await open(3, "f")).known).toEqual({ 1: "e", 2: "b" });
});

it("a user announces their presence again after 30 seconds or in another session, but only while editing", async () => {
  const { page, relay } = await open(1, "a");
  await relay.announcePresence();
  expect(relays()).toBe(1);
  // The announcement belongs to "s1", so the new session needs its own, even within the 30
  // seconds.
  page.sessionId = "s2";
  await relay.announcePresence();
  await wait(30_000);
  await relay.announcePresence();
  expect(relays()).toBe(3);
  page.isEditMode = false;
  await wait(30_000);
  await relay.announcePresence();
  await relay.share();
  expect(relays()).toBe(3);
});

it("a selection in unsent edits is sent together with them", async () => {
  const { page, relay, select } = await open(1, "a");
  const boris = await open(2, "b");
  for (const path of ["c", "d"]) select(path);
  // "d" is still waiting for the scheduler. When its turn comes, the page has unsent edits, so
  // nothing is sent and Boris keeps "c".
  page.isShared = false;
  select("e");
  await wait(1000);
  expect(boris.known).toEqual({ 1: "c" });
  // The first call marks "e" as sent, so the second has nothing to return.
  expect([relay.takeMessage(), relay.takeMessage()]).toEqual([
    { type: "relay", relay: { path: { path: "e" } } },
    undefined,
  ]);
  // With unsent edits, `share` only forgets what was sent. That makes "e" due again, although it
  // is unchanged and was already taken.
  void relay.share();
  page.isShared = true;
  void relay.share();
  await wait(1000);
  expect(boris.known).toEqual({ 1: "e" });
  page.isShared = false;
  // After `forget`, `share` announces the user again. Because of the unsent edits the announcement
  // doesn't count as sending the selection, so it is still due for the next edit.
  relay.forget();
  void relay.share();
  await wait(1000);
  expect(relay.takeMessage()).toBeDefined();
});

it("a lost selection is sent again, and only selections are accepted", async () => {
  const anna = await open(1, "a");
  const boris = await open(2, "b");
  const { relay } = server.handlers;
  server.handlers.relay = () => {
    throw new TestErrorResponse(500);
  };
  anna.select("c");
  await wait(1000);
  server.handlers.relay = relay!;
  // The selection is the same as before. It is sent only because the failure cleared the record of
  // what was sent.
  anna.select("c");
  await wait(1000);
  expect(boris.known).toEqual({ 1: "c" });
  // The first message is an edit, and in the second `path` is a string instead of an object. Both
  // fail validation and leave the known selection alone.
  boris.relay.receive({ type: "relay", userId: 1, message: { bundle: [{ t: "delete" }] } });
  boris.relay.receive({ type: "relay", userId: 1, message: { type: "relay", relay: { path: "d" } } });
  expect(boris.known).toEqual({ 1: "c" });
});
