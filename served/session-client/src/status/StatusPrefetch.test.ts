/*
 * Places a prefetch record on the global object, as the inline script would, and checks what
 * becomes of it. The helper returns the status, the time until it was settled and the number of
 * aborts, so a row such as `[undefined, 4000, 1]` means that the wait was given up after four
 * seconds. It also checks that a second pickup yields nothing and that the global record is gone.
 * The abort mock is shared, so its count has to be cleared between pickups within a test once it
 * was called.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type PrefetchRecord, StatusPrefetch } from "./StatusPrefetch.ts";

const HOUR = 3_600_000;
const session = { token: "secret", tokenTtl: 0, requestPath: "docs/a" };
const abort = vi.fn();
const notice = { opening: Symbol("opening"), reportPending: vi.fn() };

beforeEach(() => {
  vi.useFakeTimers();
  session.tokenTtl = Date.now() + 2 * HOUR;
  vi.stubGlobal("location", { origin: "https://office.example" });
});
afterEach(() => {
  delete globalThis.__zorvyStatusPrefetch;
  vi.clearAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Prefetches a response that arrives after `delay` for a request that was sent a second ago. Returns the consumed
 * status, the elapsed time and the number of aborted requests.
 */
async function pickUp(response: Response | Error, { delay = 0, signal, ...more }: PickUp = {}) {
  const start = Date.now();
  globalThis.__zorvyStatusPrefetch = {
    token: "secret",
    requestPath: "docs/a",
    startedAt: performance.now() - 1000,
    response: new Promise((resolve, reject) => {
      setTimeout(() => (response instanceof Response ? resolve(response) : reject(response)), delay);
    }),
    abort,
    ...more,
  };
  const prefetch = new StatusPrefetch(session, notice);
  // The time is read when the status settles, so timers that run later don't add to it.
  const picked = prefetch
    .consume(signal ?? new AbortController().signal)
    .then((status) => [status, Date.now() - start, abort.mock.calls.length]);
  await vi.runAllTimersAsync();
  expect(await prefetch.consume(new AbortController().signal)).toBeUndefined();
  expect(globalThis.__zorvyStatusPrefetch).toBeUndefined();
  return picked;
}
type PickUp = Partial<PrefetchRecord> & { delay?: number; signal?: AbortSignal };

const status = { info: { timeline: 1 } };
const date = (at: number) => ({ headers: { date: new Date(at).toUTCString() } });

it("a prefetched status is consumed once", async () => {
  // The request is a second old, so the answer comes 4900 ms after it, just within the limit of
  // 5000.
  expect(await pickUp(Response.json(status), { delay: 3900 })).toEqual([status, 3900, 0]);
});

it("a prefetched response is awaited for at most five seconds after the request, or until the poll is aborted", async () => {
  // Of the 5000 ms, 1000 have passed before the pickup, which leaves 4000.
  expect(await pickUp(Response.json(status), { delay: 5000 })).toEqual([undefined, 4000, 1]);
  const signal = AbortSignal.timeout(1);
  // The signal has to be aborted before the pickup, so that giving up takes 0 ms.
  await vi.waitUntil(() => signal.aborted);
  abort.mockClear();
  expect((await pickUp(Response.json(status), { delay: 5000, signal })).slice(1)).toEqual([0, 1]);
});

it("an unusable prefetched response is ignored, so that the status is requested again", async () => {
  expect(await pickUp(Response.json(status), { token: "older" })).toEqual([undefined, 0, 1]);
  abort.mockClear();
  expect(await pickUp(new Error("Offline"))).toEqual([undefined, 0, 0]);
  // The elapsed 0 shows that the nine seconds of `retry-after` aren't waited for, as the client
  // may not retry.
  expect(await pickUp(Response.json({}, { status: 503, headers: { "retry-after": "9" } }))).toEqual([undefined, 0, 0]);
  expect(await pickUp(Response.json(status, date(Date.now() + 1.5 * HOUR)))).toEqual([undefined, 0, 0]);
  expect(await pickUp(Response.json(status), { skipped: "error" })).toEqual([undefined, 0, 0]);
  expect(notice.reportPending).not.toHaveBeenCalled();
  // Unlike the failures above, this is a valid answer without `info`, so the user is told that the
  // document is still being prepared.
  expect(await pickUp(Response.json({ users: [] }))).toEqual([undefined, 0, 0]);
  expect(notice.reportPending).toHaveBeenCalledExactlyOnceWith(notice.opening);
});
