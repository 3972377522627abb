/*
 * Checks with a real child process that a jump of the wall clock doesn't make waitForEnd give up.
 */
import { spawn } from "node:child_process";
import { afterEach, expect, test, vi } from "vitest";
import { identifyProcess, waitForEnd } from "./processes.ts";

afterEach(() => void vi.useRealTimers());

test.skipIf(process.platform !== "linux")(
  "the time that a computer sleeps doesn't count towards the time limit of a process",
  async () => {
    // The shell outlives its input by half a second, so several polls still follow the clock jump.
    const child = spawn("sh", ["-c", "cat; sleep 0.5"]);
    // Timers and performance.now() stay real, so the polling goes on.
    vi.useFakeTimers({ toFake: ["Date"] });
    const ended = waitForEnd([identifyProcess(child.pid!)!], 60_000);
    // After the computer wakes up, its clock is hours ahead.
    vi.setSystemTime(Date.now() + 8 * 60 * 60_000);
    child.stdin.end();
    expect(await ended).toBe(true);
  },
);
