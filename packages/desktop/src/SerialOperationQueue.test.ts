/*
 * Checks the order in which `KeyedOperationQueue` runs operations, by recording when each begins
 * and ends.
 */
import { sleep } from "@zorvy/utils";
import { expect, test } from "vitest";
import { KeyedOperationQueue } from "./SerialOperationQueue.ts";

test("operations with the same key run one after another, even after a failure", async () => {
  const queue = new KeyedOperationQueue();
  const steps: string[] = [];
  const operation = (name: string, work?: Promise<unknown>) => async () => {
    steps.push(`${name} begins`);
    await work;
    steps.push(`${name} ends`);
    if (name === "a1") throw new Error(name);
  };
  // `a1` waits for a timer, so `b1` can overtake it under its own key, while `a2` begins only
  // after `a1` has failed.
  const first = queue.run("a", operation("a1", sleep(0)));
  await Promise.all([
    expect(first).rejects.toThrow("a1"),
    queue.run("a", operation("a2")),
    queue.run("b", operation("b1")),
  ]);
  expect(steps).toEqual(["a1 begins", "b1 begins", "b1 ends", "a1 ends", "a2 begins", "a2 ends"]);
});
