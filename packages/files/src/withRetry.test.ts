/*
 * Tests the retries and the time limit of `withRetry` with fake timers, so that minutes of waiting
 * pass at once. Where a delay or limit is involved, the call is started without `await`, then the
 * timers run, and only then is the result awaited. Awaiting it first would hang, because nothing
 * would move the clock.
 */
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { FileErrorCode } from "./errors/FileErrorCode.ts";
import { FileOperationError } from "./errors/FileOperationError.ts";
import { type Attempt, retryPresets, withRetry } from "./withRetry.ts";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const failing = (code: FileErrorCode) => vi.fn(async () => err(new FileOperationError(code)));

test("retries only temporary failures, with increasing delays", async () => {
  const onRetry = vi.fn();
  const passing = failing("READ_ERROR");
  const result = withRetry(passing, { ...retryPresets.quick, onRetry });
  await vi.runAllTimersAsync();
  expect(await result).toMatchObject({ ok: false, error: { code: "READ_ERROR" } });
  expect(passing).toHaveBeenCalledTimes(3);
  const delays = onRetry.mock.calls.map(([, , delay]) => delay);
  // The delay varies by a quarter either way: 50 ms gives 38 to 63 at the widest, and the doubled
  // 100 ms gives 75 to 125.
  expect(Math.abs(delays[0] - 50)).toBeLessThanOrEqual(13);
  expect(Math.abs(delays[1] - 100)).toBeLessThanOrEqual(25);

  const lasting = failing("DISK_FULL");
  // Needs no timers to run, because a failure that isn't retried never reaches a delay.
  await withRetry(lasting);
  expect(lasting).toHaveBeenCalledOnce();
});

test("an attempt may take any time while it makes progress, and times out without progress", async () => {
  let slow!: Attempt;
  const steady = withRetry(async (attempt) => {
    slow = attempt;
    // Ten steps of 20 s take 200 s, far beyond the standard limit of 30 s, but each step alone
    // stays below it.
    for (let piece = 0; piece < 10; piece++) {
      await new Promise((resolve) => setTimeout(resolve, 20_000));
      attempt.progress();
    }
    return ok("read");
  });
  await vi.runAllTimersAsync();
  expect(await steady).toEqual(ok("read"));

  const stuck = withRetry((attempt) => {
    slow = attempt;
    return new Promise<never>(() => {});
  });
  await vi.runAllTimersAsync();
  expect(await stuck).toMatchObject({ error: { code: "OPERATION_TIMEOUT" } });
  // The race in `withRetry` doesn't stop the operation that lost it. The error thrown here is what
  // ends such an operation at its next report.
  expect(() => slow.progress()).toThrow(FileOperationError);
});
