/*
 * Checks how decorated calls pass through a real queue while a fake clock and a page state changed
 * by hand decide when they run. Before each test, a new page and queue are set up; `operation`
 * then wraps a test function, and the test compares the names in `started` with what the callers
 * receive. Rejections reach the tests as plain values, so expected failures can stand next to
 * results. Time moves only when a test advances the timers.
 */
import { observable, runInAction } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { PersistentNetworkError, TransientNetworkError } from "../errors/NetworkError.ts";
import { type LifecyclePhase, type PageState, Restriction } from "./PageState.ts";
import { type QueuedRequestOptions, queuedRequest } from "./queuedRequest.ts";
import { RequestQueue } from "./RequestQueue.ts";

let queue: RequestQueue;
let page: { lifecyclePhase: LifecyclePhase; restrictions: number } & PageState;

beforeEach(() => {
  vi.useFakeTimers();
  // A random value of 0 removes the jitter: the factor `1 - 0.2 * 0` is 1, so a timeout of 300
  // gives a delay of exactly 300 ms.
  vi.spyOn(Math, "random").mockReturnValue(0);
  page = observable({ lifecyclePhase: "online", restrictions: 0 });
  queue = new RequestQueue(page);
  queue.runInit();
});
afterEach(() => {
  queue.destroy();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Returns a requester whose calls go through the queue. `started` has the names of its calls, which settle like `run`.
 */
function operation(
  run: (name: string) => Promise<unknown>,
  options: QueuedRequestOptions<[string, AbortSignal?]> = {},
) {
  const started: string[] = [];
  // The decorator takes the value of `queue` when the class is defined. The class is therefore
  // created inside the function, after `beforeEach` has set the queue.
  class Requester {
    @queuedRequest(queue, { signalBy: (_, signal) => signal, ...options })
    async send(name: string, _signal?: AbortSignal): Promise<unknown> {
      started.push(name);
      return run(name);
    }
  }
  const requester = new Requester();
  // An abort reason can be a bare string such as "closed", which has no `message` and is passed on
  // unchanged.
  const send = (name: string, signal?: AbortSignal) =>
    requester.send(name, signal).catch((error: Error) => error.message ?? error);
  return { started, send };
}

/**
 * Both fields must change in one action. If the queue reacted in between, going from "locked" to
 * "actualize" with restrictions would briefly look unrestricted and start every waiting request.
 */
const moveTo = (lifecyclePhase: LifecyclePhase, restrictions = Restriction.None) =>
  runInAction(() => Object.assign(page, { lifecyclePhase, restrictions }));
const echo = async (name: string) => name;

it("requests wait until the state of the web page allows them", async () => {
  const plain = operation(echo);
  const isolated = operation(echo, { access: { allowedRestrictions: Restriction.Isolated } });
  const early = operation(echo, { access: { minLifecyclePhase: "locked" } });
  const started = () => [plain, isolated, early].map((operation) => operation.started.join());
  moveTo("locked");
  const results = [plain.send("a"), plain.send("b"), isolated.send("c"), early.send("d")];
  expect(started()).toEqual(["", "", "d"]);
  // The isolated request tolerates only one of the two restrictions: `3 & ~2` leaves 1, so it
  // keeps waiting until Offline is gone.
  moveTo("actualize", Restriction.Isolated | Restriction.Offline);
  expect(started()).toEqual(["", "", "d"]);
  moveTo("actualize", Restriction.Isolated);
  expect(started()).toEqual(["", "c", "d"]);
  moveTo("actualize");
  // Requests admitted together start in reverse order, so "b" comes before "a". The promises still
  // belong to their own calls.
  expect(started()).toEqual(["b,a", "c", "d"]);
  expect(await Promise.all(results)).toEqual(["a", "b", "c", "d"]);
});

it("requests are retried after temporary failures, with increasing delays", async () => {
  const attemptsOf = async (failure: Error, options?: QueuedRequestOptions<[string, AbortSignal?]>) => {
    const start = Date.now();
    const times: number[] = [];
    const { send } = operation(() => {
      times.push(Date.now() - start);
      return Promise.reject(failure);
    }, options);
    const result = send("a");
    await vi.runAllTimersAsync();
    expect(await result).toBe(failure.message);
    return times;
  };
  const busy = new TransientNetworkError("Busy", { status: 503 });
  // The delays grow by half each time: 300, 450, 675, 1012.5 and 1518.75, the last two rounded to
  // 1013 and 1519. Five retries make six attempts.
  expect(await attemptsOf(busy)).toEqual([0, 300, 750, 1425, 2438, 3957]);
  // The first delay leaves 200 of the 500 ms, which is less than the next delay of 450, so the
  // call fails without waiting again.
  expect(await attemptsOf(busy, { maxElapsedMs: 500 })).toEqual([0, 300]);
  // The timeout of 9000 is capped at 3000.
  expect(await attemptsOf(busy, { retryCount: 1, timeout: 9000 })).toEqual([0, 3000]);
  expect(await attemptsOf(new PersistentNetworkError("Forbidden", { status: 403 }))).toEqual([0]);
  expect(await attemptsOf(new Error("Broken"))).toEqual([0]);
});

it("a request is cancelled when its signal aborts, whether it is waiting, running or about to be retried", async () => {
  const answer = withResolvers<unknown>();
  const { started, send } = operation((name) =>
    name === "failing" ? Promise.reject(new TransientNetworkError("Busy")) : answer.promise,
  );
  const controller = new AbortController();
  const running = send("running", controller.signal);
  const failing = send("failing", controller.signal);
  // After 100 ms the failed call is between attempts, as its retry is due at 300 ms.
  await vi.advanceTimersByTimeAsync(100);
  moveTo("locked");
  const waiting = send("waiting", controller.signal);
  controller.abort("closed");
  answer.resolve("late");
  moveTo("online");
  await vi.runAllTimersAsync();
  // The last call gets a signal that has already aborted and fires no more events. The queue has
  // to check the signal itself when the call is added.
  expect(await Promise.all([running, failing, waiting, send("aborted", controller.signal)])).toEqual(
    Array(4).fill("closed"),
  );
  expect(started).toEqual(["running", "failing"]);
});

it('with "takeLatest", a new request cancels earlier ones with the same id, including retries', async () => {
  const first = withResolvers<unknown>();
  const { started, send } = operation((name) => (name.startsWith("view") ? first.promise : echo(name)), {
    strategy: "takeLatest",
    // The last character is the id, so "view 1", "edit 1" and "read 1" compete, while "edit 2" is
    // independent.
    queueIdBy: (name) => name.at(-1)!,
  });
  const running = send("view 1");
  moveTo("locked");
  const replaced = send("edit 1");
  const latest = send("read 1");
  const other = send("edit 2");
  // "view 1" was already running, so the newer calls left it alone. Its failure is where it is
  // cancelled, because a retry is allowed only for the latest call of an id.
  first.reject(new TransientNetworkError("Busy"));
  await vi.runAllTimersAsync();
  moveTo("online");
  expect(await Promise.all([running, replaced, latest, other])).toEqual([
    "Request cancelled",
    "Request cancelled",
    "read 1",
    "edit 2",
  ]);
  expect(started).toEqual(["view 1", "edit 2", "read 1"]);
});

it("all requests are rejected when the queue is destroyed", async () => {
  const answer = withResolvers<unknown>();
  const { send } = operation((name) =>
    name === "failing" ? Promise.reject(new TransientNetworkError("Busy")) : answer.promise,
  );
  const calls = [send("running"), send("failing")];
  // Lets the rejection reach the queue, so that a retry timer exists when the queue is destroyed.
  await vi.advanceTimersByTimeAsync(1);
  moveTo("locked");
  calls.push(send("waiting"));
  queue.destroy();
  // A running call isn't rejected by the destruction itself, but only once its method settles.
  // Without this line the test would wait forever.
  answer.resolve("late");
  expect(await Promise.all([...calls, send("after")])).toEqual(Array(4).fill("Request queue destroyed"));
  expect(vi.getTimerCount()).toBe(0);
});
