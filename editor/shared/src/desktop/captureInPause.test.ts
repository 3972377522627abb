/*
 * Runs `captureInPause` against simulated typing and compares the log of capture attempts with the
 * expected one. Timers change `changedAt` every `every` ms up to `until`, while a fake capture
 * takes `takes` ms. Each attempt adds "given up" or its finishing time in seconds to `made`. One
 * fake clock drives all of this, so a minute of typing takes no real minute.
 */
import { observable, runInAction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { captureInPause } from "./captureInPause.ts";

afterEach(() => void vi.useRealTimers());

// With 200 ms between keys and 2,000 ms per capture, attempts fail at 0, 1.5, 3, 6, 12 and 24 s.
// After 30 s the last one runs without a signal and is done at 32.
test.each([
  { typing: "has ended", every: 200, until: 0, attempts: ["done at 1"] },
  {
    typing: "continues for a while",
    every: 200,
    until: 10_000,
    attempts: [...Array(4).fill("given up"), "done at 12"],
  },
  { typing: "is resumed during the capture", every: 600, until: 600, attempts: ["given up", "done at 2.5"] },
  {
    typing: "never ends",
    every: 200,
    until: 60_000,
    takes: 2_000,
    attempts: [...Array(6).fill("given up"), "done at 32"],
  },
  {
    typing: "never ends in a document of 200 pages",
    every: 30,
    until: 60_000,
    takes: 200,
    attempts: [...Array(3).fill("given up"), "done at 6"],
  },
  {
    typing: "leaves the renderer no time for anything else",
    every: 1,
    until: 2_000,
    takes: 50,
    attempts: ["given up", "done at 1.5"],
  },
  { typing: "never ends in a short document", every: 30, until: 60_000, takes: 25, attempts: ["done at 0"] },
])(
  "a recovery copy is captured at the right time when typing $typing",
  async ({ every, until, takes = 1_000, attempts }) => {
    // The clock must be faked before `start` is read and the timers are set.
    vi.useFakeTimers();
    const start = performance.now();
    const changedAt = observable.box(0);
    // A getter, so that the reaction in `captureInPause` tracks the box.
    const document = {
      get changedAt() {
        return changedAt.get();
      },
    };
    for (let time = every; time <= until; time += every) setTimeout(() => runInAction(() => changedAt.set(time)), time);

    const made: string[] = [];
    const capturing = captureInPause(document, async ({ change, maxBlockingMs = 0 } = {}) => {
      // While the renderer is blocked, no change can occur.
      if (maxBlockingMs < takes) {
        // Rethrowing the abort reason makes `captureInPause` try again; any other error would end
        // it.
        await sleep(takes, change).catch((reason) => {
          made.push("given up");
          throw reason;
        });
      }
      made.push(`done at ${Math.round((performance.now() - start) / 100) / 10}`);
    });
    // Awaiting `capturing` first would hang, because fake time only moves here.
    await vi.advanceTimersByTimeAsync(60_000);
    await capturing;
    expect(made).toEqual(attempts);
  },
);
