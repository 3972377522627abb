/*
 * Drives the scheduler with two separate clocks: steps advance a fake `performance.now`, which
 * uses up the slice budget, while fake timers control the pauses. Since `add` runs the first slice
 * synchronously, the tests can check progress before they await the result.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { FlowCanceledError, FlowClearedError, FlowScheduler } from "./FlowScheduler.ts";

let clock = 0;
let scheduler: FlowScheduler;

beforeEach(() => {
  // `performance` stays out of `toFake`, so advancing the timers ends pauses without counting as
  // time spent in a step.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(performance, "now").mockImplementation(() => clock);
  scheduler = new FlowScheduler();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A task of steps that take 3 ms each. */
function* steps(count: number, done: string[] = []) {
  try {
    for (let i = 0; i < count; i++) {
      clock += 3;
      done.push(`${i}`);
      if (i < count - 1) yield;
    }
    return done.length;
  } finally {
    done.push("end");
  }
}

it("runs a short task within `add`", async () => {
  const observe = vi.fn();
  const flow = scheduler.createFlow(10, 5, observe);
  const result = scheduler.add(flow, () => steps(1));
  expect(observe).toHaveBeenCalledExactlyOnceWith({ durationMilliseconds: 3, outcome: "completed" });
  expect(scheduler.flows.size).toBe(0);
  expect(await result).toBe(1);
});

it("pauses when the time budget of a slice is used up", async () => {
  const done: string[] = [];
  const result = scheduler.add(scheduler.createFlow(10, 5), steps(9, done));
  // The budget goes 10, 7, 4, 1, -2. A pause needs a negative rest, so a fourth step still starts
  // with 1 ms left.
  expect(done).toHaveLength(4);
  await vi.advanceTimersByTimeAsync(4);
  expect(done).toHaveLength(4);
  await vi.advanceTimersByTimeAsync(1);
  expect(done).toHaveLength(8);
  await vi.advanceTimersByTimeAsync(5);
  expect(await result).toBe(9);
});

it("runs the rest without pauses when forced", async () => {
  // With a budget of 0, one step still runs, because 0 isn't negative. The flow then pauses at -3.
  const flow = scheduler.createFlow(0, 5);
  const result = scheduler.add(flow, steps(9));
  expect(() => scheduler.add(flow, steps(1))).toThrow("Flow already has started");
  scheduler.force(flow);
  expect(flow.returned).toBe(true);
  expect(await result).toBe(9);
});

it("closes a cancelled task and rejects its result", async () => {
  const done: string[] = [];
  const flow = scheduler.createFlow(0, 5);
  const canceled = scheduler.add(flow, steps(9, done));
  scheduler.cancel(flow);
  // The first call has already released the generator and promise, so repeating it has no effect.
  scheduler.cancel(flow);
  // Closing the paused generator runs its `finally` block, so "end" appears without another step.
  expect(done).toEqual(["0", "end"]);
  await expect(canceled).rejects.toThrow(FlowCanceledError);

  const cleared = scheduler.add(flow, steps(9));
  scheduler.destroy();
  await expect(cleared).rejects.toThrow(FlowClearedError);
  expect(vi.getTimerCount()).toBe(0);
});

it("lets a step cancel its own task", async () => {
  const done: string[] = [];
  const flow = scheduler.createFlow(10, 5);
  const result = scheduler.add(flow, function* () {
    try {
      // A running generator can't be closed, so `cancel` only rejects the promise. `step` closes
      // the task once it reaches `yield`, hence no "went on".
      scheduler.cancel(flow);
      yield;
      done.push("went on");
    } finally {
      done.push("end");
    }
  });
  await expect(result).rejects.toThrow("Flow canceled");
  expect(done).toEqual(["end"]);
});

it("rejects with the error of a step", async () => {
  const observe = vi.fn();
  const result = scheduler.add(scheduler.createFlow(10, 5, observe), function* () {
    yield;
    throw new RangeError("broken");
  });
  await expect(result).rejects.toThrow(new RangeError("broken"));
  expect(observe.mock.calls.map(([report]) => report.outcome)).toEqual(["yielded", "failed"]);
});
