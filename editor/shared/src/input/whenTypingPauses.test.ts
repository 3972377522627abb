// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { documentFocus } from "./DocumentFocus.ts";
import { whenTypingPauses } from "./whenTypingPauses.ts";

// Fake timers would otherwise stay installed for later tests.
afterEach(() => void vi.useRealTimers());

test("a dialog that opens by itself waits for a pause in typing", async () => {
  vi.useFakeTimers();
  const open = vi.fn();
  void whenTypingPauses().then(open);
  for (let key = 0; key < 5; key++) {
    await vi.advanceTimersByTimeAsync(1000);
    window.dispatchEvent(new KeyboardEvent("keydown", { key: "2" }));
  }
  // The user is thinking in the middle of editing a cell.
  documentFocus.isEditingText = true;
  // The debounced check restarts itself while a cell is being edited, so even 9 seconds without a
  // key don't resolve the promise.
  await vi.advanceTimersByTimeAsync(9000);
  expect(open).not.toHaveBeenCalled();
  documentFocus.isEditingText = false;
  // No further key is needed: the repeated check finds the flag cleared.
  await vi.advanceTimersByTimeAsync(2000);
  expect(open).toHaveBeenCalled();
});
