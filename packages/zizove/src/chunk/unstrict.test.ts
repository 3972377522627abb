import { logger } from "@zorvy/signals";
import { expect, test, vi } from "vitest";
import { unstrict } from "./unstrict.ts";

class Missing extends Error {}

function* work(error?: Error): Generator<number, string> {
  yield 1;
  if (error) throw error;
  yield 2;
  return "end";
}

test("a task that may fail returns either its result or its error", () => {
  expect([...unstrict(() => work())]).toEqual([{ result: 1 }, { result: 2 }]);
  const warn = vi.spyOn(logger, "warn").mockImplementation(() => {});
  const task = unstrict(() => work(new Missing()), [TypeError, Missing], "left out");
  task.next();
  expect(task.next()).toEqual({ done: true, value: { result: undefined, error: new Missing() } });
  expect(warn).toHaveBeenCalledWith("left out", "common");
  expect(() => [...unstrict(() => work(new Error("full")), Missing)]).toThrow("full");
});
