import { observable, runInAction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { captureInPause } from "./captureInPause.ts";

afterEach(() => void vi.useRealTimers());

test.each([
  { typing: "has ended", every: 200, until: 0, attempts: ["done at 2"] },
  { typing: "goes on for a while", every: 200, until: 10_000, attempts: [...Array(5).fill("given up"), "done at 12"] },
  { typing: "begins again in the middle", every: 1_500, until: 1_500, attempts: ["given up", "done at 3.5"] },
  { typing: "never ends", every: 200, until: 60_000, attempts: [...Array(5).fill("given up"), "done at 31"] },
  { typing: "never ends in a short document", every: 200, until: 60_000, takes: 100, attempts: ["done at 3.35"] },
])("a capture takes its time when typing $typing", async ({ every, until, takes = 1_000, attempts }) => {
  vi.useFakeTimers();
  const start = performance.now();
  const changedAt = observable.box(0);
  const document = {
    get changedAt() {
      return changedAt.get();
    },
  };
  for (let time = every; time <= until; time += every) setTimeout(() => runInAction(() => changedAt.set(time)), time);

  const made: string[] = [];
  const capturing = captureInPause(document, async (signal) => {
    await sleep(takes, signal).catch((reason) => {
      made.push("given up");
      throw reason;
    });
    made.push(`done at ${(performance.now() - start) / 1000}`);
  });
  await vi.advanceTimersByTimeAsync(60_000);
  await capturing;
  expect(made).toEqual(attempts);
});
