/*
 * Checks the rating of a load and the exact event that results from it.
 */
import { expect, test } from "vitest";
import { Apdex, type PerformanceEvent } from "./Apdex.ts";

// With a threshold of 2000, both limits are inclusive: 2000 still satisfies and 4 * 2000 = 8000 is
// still tolerated. A failure is an error however short it was.
test.each([
  [2000, true, "satisfied"],
  [8000, true, "tolerating"],
  [8001, true, "frustrated"],
  [1, false, "error"],
])("a load of %i ms (successful: %s) is rated as %s", (duration, succeeded, status) => {
  const apdex = new Apdex();
  // Empty and undefined values are left out of the event, but 0 is kept.
  const metadata = () => ({ pageCount: 0, sizeBucket: "", other: undefined });
  apdex.registerApdexConfig({ thresholds: { load: 2000 }, metadata, subscribeAfterRender() {} });
  const events: PerformanceEvent[] = [];
  apdex.reported((event) => events.push(event));
  apdex.report("load", duration, { succeeded });
  const additional = encodeURIComponent(`{"apdex-status":"${status}","apdex-page-count":0}`);
  const params = { "-apdex-status": status, "-apdex-page-count": 0, "-additional": additional };
  expect(events).toEqual([{ name: "apdex.load", params, duration }]);
});
