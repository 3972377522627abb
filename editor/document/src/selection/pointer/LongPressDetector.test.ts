// @vitest-environment happy-dom
import { viewport } from "@zorvy/graphics";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LongPressDetector } from "./LongPressDetector.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const finger = (pointerId: number, type = "pointerdown") => new PointerEvent(type, { pointerId, pointerType: "touch" });

test.each<[string, boolean, (detector: LongPressDetector, pane: HTMLElement) => unknown]>([
  ["rests", true, () => {}],
  ["rests while the pages move by a little", true, (_, pane) => (pane.scrollTop += 5)],
  ["scrolls", false, (_, pane) => (pane.scrollTop += 6)],
  ["is lifted", false, () => window.dispatchEvent(finger(1, "pointerup"))],
  ["is joined by another one", false, (detector) => detector.detect(finger(2))],
])("a finger that %s is a long press: %s", (_, isLongPress, act) => {
  const pane = document.createElement("div");
  // `detect` reads the pane when a finger lands, so the getter must be mocked before the first
  // press.
  vi.spyOn(viewport, "element", "get").mockReturnValue(pane);
  const handle = vi.fn();
  const detector = new LongPressDetector(handle);
  detector.detect(finger(1));
  // The act comes at 400 ms, before the 500 ms timer; the next 400 ms reach 800 ms, well past it.
  vi.advanceTimersByTime(400);
  act(detector, pane);
  vi.advanceTimersByTime(400);
  expect(handle).toHaveBeenCalledTimes(Number(isLongPress));

  // Until finger 1 is up, `detect` starts no new timer. Finger 2 has no listener of its own, so
  // its release changes nothing.
  for (const id of [1, 2]) window.dispatchEvent(finger(id, "pointerup"));
  // Scrolling is measured from where the pane is now, so the earlier 6 pixels don't cancel this
  // press.
  detector.detect(finger(3));
  vi.advanceTimersByTime(500);
  expect(handle).toHaveBeenCalledTimes(Number(isLongPress) + 1);
});
