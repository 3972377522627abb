import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { slowOpeningNotice } from "../session/SlowOpeningNotice.ts";
import { PgrStatusPoller, viewerPolling } from "./PgrStatusPoller.ts";
import { PgrTokenService } from "./PgrTokenService.ts";

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [10 * MINUTE, 5 * MINUTE],
  [4 * MINUTE, 2 * MINUTE],
  [50_000, undefined],
  // Longer than a timer can run.
  [100_000 * MINUTE, undefined],
  [undefined, undefined],
])("a token that lives for %s ms is replaced after %s ms", async (life, delay) => {
  const start = Date.now();
  const times: number[] = [];
  const tokens = new PgrTokenService(async () => {
    times.push(Date.now() - start);
    // The next one is for good.
    return times.length > 1 || !life
      ? { token: "last" }
      : { token: "first", expiresAt: new Date(start + life).toJSON() };
  });
  await Promise.all([tokens.refresh(), tokens.refresh()]);
  await vi.advanceTimersByTimeAsync(20 * MINUTE);
  expect(times).toEqual(delay ? [0, delay] : [0]);
  expect(tokens.token).toBe(delay || !life ? "last" : "first");
  tokens.destroy();
});

test("a host that gives no usable token, or none in time, is none", async () => {
  const answers = [undefined, { token: "" }, { token: 7 }];
  for (const answer of answers) {
    await expect(new PgrTokenService(async () => answer).refresh()).rejects.toThrow("no usable token");
  }
  const waiting = expect(new PgrTokenService(() => new Promise(() => {})).refresh()).rejects.toThrow("timed out");
  await vi.runAllTimersAsync();
  await waiting;
});

test("a document is waited for until the server has decided about it", async () => {
  const wait = async (...statuses: (string | Error)[]) => {
    const ask = async () => {
      const transformator = statuses.length > 1 ? statuses.shift()! : statuses[0]!;
      if (transformator instanceof Error) throw transformator;
      return { transformator };
    };
    const result = new PgrStatusPoller(ask, new AbortController().signal).waitSnapshot();
    await vi.runAllTimersAsync();
    return result;
  };
  const down = new Error("down");
  expect(await wait("IN_PROGRESS", down, "IN_PROGRESS", "READY")).toBeUndefined();
  expect(await wait("IN_PROGRESS", "FORBIDDEN")).toBe("forbidden");
  expect(await wait("BROKEN")).toBe("degraded");
  expect(await wait("IN_PROGRESS")).toBe("timeout");
  expect(await wait(down)).toBe("failures");
  const mostlyDown = Array.from({ length: viewerPolling.failures * 2 }, (_, index) =>
    index % 2 ? "IN_PROGRESS" : down,
  );
  expect(await wait(...mostlyDown, "READY")).toBeUndefined();
});

test("the user is told that the document is still being prepared, until it is ready", async () => {
  let transformator = "IN_PROGRESS";
  slowOpeningNotice.enable();
  const waiting = new PgrStatusPoller(async () => ({ transformator }), new AbortController().signal).waitSnapshot();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(slowOpeningNotice.isVisible).toBe(true);
  transformator = "READY";
  await vi.runAllTimersAsync();
  expect([await waiting, slowOpeningNotice.isVisible]).toEqual([undefined, false]);
});
