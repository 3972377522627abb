// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { whenTypingPauses } from "./whenTypingPauses.ts";

afterEach(() => void vi.useRealTimers());

test("what opens by itself waits for who types on", async () => {
  vi.useFakeTimers();
  const open = vi.fn();
  void whenTypingPauses().then(open);
  for (let key = 0; key < 5; key++) {
    await vi.advanceTimersByTimeAsync(1000);
    window.dispatchEvent(new KeyboardEvent("keydown", { key: "2" }));
  }
  expect(open).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(open).toHaveBeenCalled();
});
