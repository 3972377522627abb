/*
 * Checks with a fake clock how `RelayStatistics` groups messages, when it logs them and that it
 * leaves no timer behind. The logger is replaced by a list of the logged statistics.
 */
import { logger } from "@zorvy/signals";
import { expect, it, onTestFinished, vi } from "vitest";
import { RelayStatistics } from "./RelayStatistics.ts";

it("the statistics of sent messages are logged once a minute, unless they are empty", () => {
  vi.useFakeTimers({ now: 5000 });
  onTestFinished(() => void vi.useRealTimers());
  const lines: any[] = [];
  vi.spyOn(logger, "info").mockImplementation((_, __, options) => lines.push(options!.additional!.statistics));
  const statistics = new RelayStatistics();
  statistics.record("cursor", "started", 300);
  statistics.record("cursor", "sent", 300, 20);
  vi.advanceTimersByTime(1000);
  statistics.record("cursor", "sent", 100_000, 70);
  // Three minutes give only one line, because the first flush stops the timer and no further
  // message starts it.
  vi.advanceTimersByTime(180_000);
  expect(lines).toEqual([
    {
      "relay:cursor:started": expect.objectContaining({ count: 1, ages: {} }),
      "relay:cursor:sent": {
        ...{ count: 2, bytes: 100_300, maxBytes: 100_000, totalAgeMs: 90, maxAgeMs: 70 },
        ...{ seconds: { 5: 1, 6: 1 }, sizes: { 1024: 1, more: 1 }, ages: { 50: 1, 100: 1 } },
      },
    },
  ]);
  statistics.record("other", "error");
  // Destroying logs the open window as the second line. The message after it is ignored, so no
  // timer is left.
  statistics.destroy();
  statistics.record("other", "error");
  expect([lines.length, vi.getTimerCount()]).toEqual([2, 0]);
});
