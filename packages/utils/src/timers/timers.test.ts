/*
 * Checks the timing helpers against a fake clock, which moves only when a test advances it.
 * Promises that a test settles by hand stand for work in progress, so overlaps and failures happen
 * at known moments. The test of memory use is the exception: it returns to real timers and forces
 * a garbage collection.
 */
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { debounce } from "./debounce.ts";
import { exclusiveRunner } from "./exclusiveRunner.ts";
import { throttle } from "./throttle.ts";
import { withResolvers } from "./withResolvers.ts";
import { withTimeout } from "./withTimeout.ts";

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

it("debounced calls run once, with the last arguments, after a pause", () => {
  const run = vi.fn();
  const debounced = debounce(run, 10);
  debounced("a");
  vi.advanceTimersByTime(9);
  // This call at 9 ms restarts the wait, so the run is due at 19 ms and not at 10 ms.
  debounced("b");
  vi.advanceTimersByTime(9);
  expect(run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(run).toHaveBeenCalledExactlyOnceWith("b");
});

it("debounced runs never overlap, and a pending call can be flushed or cancelled", async () => {
  const first = withResolvers();
  const run = vi.fn((_: string) => first.promise);
  const debounced = debounce(run, 10);
  debounced.flush("a");
  await vi.advanceTimersByTimeAsync(0);
  debounced("b");
  // No timer is active while the first run is pending: "b" is only stored, however long that
  // takes.
  await vi.advanceTimersByTimeAsync(50);
  expect(run).toHaveBeenCalledTimes(1);
  first.resolve();
  // The end of the first run starts a new wait of 10 ms for "b". The asynchronous advance lets the
  // promise callbacks that start it run first.
  await vi.advanceTimersByTimeAsync(10);
  expect(run).toHaveBeenLastCalledWith("b");
  debounced("c");
  debounced.cancel();
  await vi.advanceTimersByTimeAsync(50);
  expect(run).toHaveBeenCalledTimes(2);
});

it("throttled calls run at once, then at most once per period", () => {
  const run = vi.fn();
  const throttled = throttle(run, 10);
  for (const key of ["a", "b", "c"]) throttled(key);
  expect(run.mock.calls).toEqual([["a"]]);
  vi.advanceTimersByTime(10);
  expect(run.mock.calls).toEqual([["a"], ["c"]]);
  // The run of "c" began a new period, so "d" has to wait and is discarded. Cancelling also ends
  // the period, so "e" runs at once.
  throttled("d");
  throttled.cancel();
  throttled("e");
  vi.advanceTimersByTime(20);
  expect(run.mock.calls).toEqual([["a"], ["c"], ["e"]]);
});

it("exclusive work runs one at a time and continues after failures", async () => {
  const run = exclusiveRunner();
  const first = withResolvers();
  const second = vi.fn(() => 2);
  const failed = run(() => first.promise);
  const done = run(second);
  // Work starts in a promise callback even when nothing is ahead of it, so the queue needs a
  // chance to run before the check means anything.
  await vi.advanceTimersByTimeAsync(0);
  expect(second).not.toHaveBeenCalled();
  first.reject(new Error("broken"));
  await expect(failed).rejects.toThrow("broken");
  expect(await done).toBe(2);
});

it("an exclusive runner doesn't keep results alive", async () => {
  const run = exclusiveRunner();
  // The inner function keeps the strong reference to the result out of the test's own variables,
  // where it would prevent the collection.
  const large = await (async () => new WeakRef(await run(() => ({}))))();
  // A weak reference keeps its object alive until the end of the task that created it.
  vi.useRealTimers();
  await new Promise((resolve) => setTimeout(resolve));
  setFlagsFromString("--expose-gc");
  // The flag is set while Node.js is already running, so `gc` exists only in contexts created
  // afterwards.
  runInNewContext("gc")();
  expect(large.deref()).toBeUndefined();
});

it("withTimeout rejects if the promise is still pending after the time limit", async () => {
  expect(await withTimeout(Promise.resolve(1), 10, () => "late")).toBe(1);
  // A timer left behind here would keep running for the rest of the limit after the result is
  // known.
  expect(vi.getTimerCount()).toBe(0);
  const late = withTimeout(new Promise(() => {}), 10, () => "late");
  vi.advanceTimersByTime(10);
  await expect(late).rejects.toBe("late");
});
