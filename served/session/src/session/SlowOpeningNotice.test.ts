/*
 * Follows one notice through several openings on fake time, checking that outdated symbols neither
 * show nor hide it.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { SlowOpeningNotice } from "./SlowOpeningNotice.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("the notice appears only for the current opening of the document, and only if the server isn't ready", () => {
  const notice = new SlowOpeningNotice();
  const isShownLater = () => {
    // Well beyond the notice's delay of 3 s.
    vi.advanceTimersByTime(10_000);
    return notice.isVisible;
  };
  notice.enable();
  const first = notice.opening;
  expect(isShownLater()).toBe(false);
  notice.reportPending(first);
  // Stops the timer that the previous report started and makes `first` outdated.
  notice.enable();
  notice.reportPending(first);
  expect(isShownLater()).toBe(false);
  notice.reportPending(notice.opening);
  // The array is evaluated in order, so visibility is read before time advances.
  expect([notice.isVisible, isShownLater()]).toEqual([false, true]);
  notice.complete(first);
  expect(notice.isVisible).toBe(true);
  notice.complete(notice.opening);
  expect([notice.isVisible, notice.opening]).toEqual([false, undefined]);
  notice.enable();
  notice.reportPending(notice.opening);
  notice.destroy();
  // Destroying the notice must also clear its pending timer.
  expect([isShownLater(), vi.getTimerCount()]).toEqual([false, 0]);
});
