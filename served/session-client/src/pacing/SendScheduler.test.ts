/*
 * Checks at which moment the scheduler lets each request through, using a fake clock that starts
 * at a fixed time. `start` puts the pace and session into a shared observable state and builds a
 * scheduler on it; admitted requests then add their name and the milliseconds since the start to
 * `sent`. Running all timers plays the whole schedule through.
 */
import { observable, runInAction } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { defaultSendPace, SendOverflowError, type SendPace, SendScheduler } from "./SendScheduler.ts";

let scheduler: SendScheduler;
class State {
  @observable.ref accessor pace = defaultSendPace;
  @observable.ref accessor session = "1";
}
const state = new State();
let sent: string[];

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  sent = [];
});
afterEach(() => {
  scheduler.destroy();
  vi.useRealTimers();
});

function start(pace: Partial<SendPace>): void {
  // The state outlives the tests, so both values are set again here, before the constructor reads
  // `burst` from the pace.
  runInAction(() => Object.assign(state, { pace: { ...defaultSendPace, ...pace }, session: "1" }));
  scheduler = new SendScheduler(
    () => state.pace,
    () => state.session,
  );
  scheduler.runInit();
}

const note = (name: string) => sent.push(`${name} ${Date.now() - 1_000_000}`);
/**
 * Refusals become ordinary results, so calls whose promise is ignored can't cause unhandled
 * rejections.
 */
const acquire = (kind: "update" | "event", name: string = kind) =>
  scheduler.acquire(kind).then(
    () => note(name),
    (error: Error) => error,
  );
/**
 * `push` returns the new length, which is at least 1, so the result is the name.
 */
const point = (name: string) => scheduler.scheduleCursor(async () => note(name) && name);

it("a burst is sent immediately, and later requests at the configured rate", async () => {
  start({ burst: 2, requestsPerSecond: 10 });
  for (const name of ["a", "b", "c", "d"]) void acquire("update", name);
  await vi.runAllTimersAsync();
  expect(sent).toEqual(["a 0", "b 0", "c 100", "d 200"]);
  expect(vi.getTimerCount()).toBe(0);
});

it("only the latest cursor position is sent, after all other requests but within the guaranteed time", async () => {
  start({ burst: 1, requestsPerSecond: 10, cursorIntervalMs: 50, cursorGuaranteeMs: 350 });
  await point("first");
  const positions = ["x", "y", "z"].map(point);
  for (const name of ["a", "b", "c", "d", "e"]) void acquire("update", name);
  await vi.runAllTimersAsync();
  expect(await Promise.all(positions)).toEqual(["z", "z", "z"]);
  // One token arrives every 100 ms. At 100, 200 and 300 the updates go first, because less than
  // 350 ms have passed since the cursor sent at 0. At 400 the cursor is overdue and overtakes "d".
  expect(sent).toEqual(["first 0", "a 100", "b 200", "c 300", "z 400", "d 500", "e 600"]);
  const failure = scheduler.scheduleCursor(() => {
    throw new Error("Closed");
  });
  // The expectation is attached before the timers run, so the rejection is already handled when it
  // occurs.
  const refused = expect(failure).rejects.toThrow("Closed");
  await vi.runAllTimersAsync();
  await refused;
});

it("after the server has refused a request for its rate, only that channel pauses, for longer each time", async () => {
  start({ rateLimitBackoffMs: 1000, rateLimitBackoffMaxMs: 3000 });
  expect([1, 2, 3, 4].map(() => scheduler.reportRateLimited("update"))).toEqual([1000, 2000, 3000, 3000]);
  scheduler.reportSuccess("update");
  // Success resets the doubling but not the pause in progress. The new pause of 1000 ms ends
  // before the existing one, so the update still waits until 3000.
  expect(scheduler.reportRateLimited("update")).toBe(1000);
  void acquire("update");
  void acquire("event");
  await vi.runAllTimersAsync();
  expect(sent).toEqual(["event 0", "update 3000"]);
});

it("messages beyond the limit are refused, but never bundles", async () => {
  start({ burst: 1, maxQueuedEvents: 2 });
  void acquire("update");
  const results = [1, 2, 3].map(() => acquire("event"));
  void acquire("update");
  expect(await results[2]).toBeInstanceOf(SendOverflowError);
  await vi.runAllTimersAsync();
  expect(sent.map((line) => line.split(" ")[0])).toEqual(["update", "event", "event", "update"]);
});

it("a new session resets the scheduler, and a new rate applies immediately", async () => {
  // At this rate a new token takes 1,000,000 ms, so whatever follows "old" stays queued until the
  // reset.
  start({ burst: 1, requestsPerSecond: 0.001 });
  const outcomes: string[] = [];
  void acquire("update", "old");
  const waiting = [acquire("update"), point("x").catch((error: Error) => error)];
  scheduler.onObservation(({ kind, outcome }) => outcomes.push(`${kind} ${outcome}`));
  runInAction(() => (state.session = "2"));
  expect((await Promise.all(waiting)).map(String)).toEqual(Array(2).fill("VError: Send scheduler reset"));
  expect(outcomes).toEqual(["update reset", "cursor reset"]);
  void acquire("update", "new");
  void acquire("update", "later");
  // The new pace must replace the timer already set for "later". It then needs 100 ms for a token
  // instead of 1,000,000.
  runInAction(() => (state.pace = { ...state.pace, requestsPerSecond: 10 }));
  await vi.runAllTimersAsync();
  expect(sent).toEqual(["old 0", "new 0", "later 100"]);
});
