/*
 * Drives the hang check with fake timers against a stub window whose renderer answers only when
 * `answer` resolves. The stub keeps the "closed" listener, so `destroy` and the cleanup can both
 * end the endless loop.
 */
import { dialogs, type Window } from "@zorvy/desktop-shell";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { offerToCloseHangingWindow } from "./offerToCloseHangingWindow.ts";

const [wait, close] = [0, 1];
let answer = withResolvers<unknown>();
let closed: () => void;
const destroy = vi.fn(() => closed());
const window = {
  page: { mainFrame: { evaluate: () => answer.promise } },
  on: (_: string, listener: () => void) => (closed = listener),
  destroy,
} as unknown as Window;

beforeEach(() => void vi.useFakeTimers());
// Aborts the loop's pause while the timers are still fake; otherwise the loop would outlive the
// test.
afterEach(() => {
  closed();
  vi.useRealTimers();
});

test("a user who waits for a hanging window is asked again later, until it responds or is closed", async () => {
  const box = vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(wait);
  void offerToCloseHangingWindow(window, "landing");
  await vi.advanceTimersByTimeAsync(20_000);
  expect(box).toHaveBeenCalledTimes(1);
  // The first dialog came at 5 + 15 = 20 s. Waiting doubles the timeout, so the next is due after
  // 5 + 30 = 35 s, one second after this step.
  await vi.advanceTimersByTimeAsync(34_000);
  expect(box).toHaveBeenCalledTimes(1);

  box.mockImplementationOnce(
    ({ signal }) => new Promise((resolve) => signal!.addEventListener("abort", () => resolve(wait))),
  );
  await vi.advanceTimersByTimeAsync(1_000);
  expect(box).toHaveBeenCalledTimes(2);
  answer.resolve(0);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([box.mock.calls.length, box.mock.calls[1]![0].signal!.aborted]).toEqual([2, true]);
  expect(destroy).not.toHaveBeenCalled();

  answer = withResolvers();
  box.mockResolvedValueOnce(close);
  // The late response has reset the timeout to 15 s, so a pause and a timeout fit into 25 s.
  await vi.advanceTimersByTimeAsync(25_000);
  expect(destroy).toHaveBeenCalledOnce();
});
