/*
 * Checks how an abort travels: up a chain of derived promises to the first pending one, and from a
 * signal into a running or new wait.
 */
import { expect, it, vi } from "vitest";
import { AbortablePromise } from "./AbortablePromise.ts";
import { sleep } from "./sleep.ts";

it("aborting the last promise of a chain rejects the whole chain", async () => {
  const next = vi.fn();
  const stop = vi.fn();
  const root = new AbortablePromise<number>(() => stop);
  const first = root.then(next);
  const second = first.finally(() => {});
  second.abort("no need");
  expect(await Promise.allSettled([root, first, second])).toEqual(
    Array.from({ length: 3 }, () => ({ status: "rejected", reason: "no need" })),
  );
  expect(next).not.toHaveBeenCalled();
  // The abort through `second` rejected `root` without running `stop` or marking `root` as
  // settled, so this direct abort still reaches `stop`, for the first time.
  root.abort("stop");
  expect(stop).toHaveBeenCalledExactlyOnceWith("stop");
});

it("aborting the signal ends a wait", async () => {
  vi.useFakeTimers();
  const controller = new AbortController();
  const wait = sleep(100, controller.signal);
  controller.abort("closed");
  expect(vi.getTimerCount()).toBe(0);
  await expect(wait).rejects.toBe("closed");
  // The signal has already aborted, so the promise rejects before its executor runs and no timer
  // starts.
  await expect(sleep(100, controller.signal)).rejects.toBe("closed");
  expect(vi.getTimerCount()).toBe(0);

  const other = sleep(100);
  vi.advanceTimersByTime(100);
  await other;
  vi.useRealTimers();
});
