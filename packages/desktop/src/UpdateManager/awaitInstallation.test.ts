/*
 * Runs the wait on fake timers with a stubbed shell, to check when its message appears and when it
 * resolves. The callback passed in stands for the coordinator, and the stubbed instance lookup for
 * the application that it starts afterwards.
 */
import { app, dialogs } from "@zorvy/desktop-shell";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { awaitInstallation } from "./awaitInstallation.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a start that waits for an installation shows a message, however long it takes", async () => {
  // This promise never settles, like a message that nobody answers, so the wait must end without
  // an answer.
  const box = vi.spyOn(dialogs, "messageBox").mockReturnValue(withResolvers<number>().promise);
  const other = vi.spyOn(app, "findOtherInstance").mockReturnValue(false);
  let isInstalling = true;
  const isOver = vi.fn();
  void awaitInstallation(async () => isInstalling).then(isOver);
  await vi.advanceTimersByTimeAsync(4 * 60_000);
  expect(box).toHaveBeenCalledOnce();
  const { signal } = box.mock.lastCall![0];
  expect([isOver.mock.calls.length, signal!.aborted]).toEqual([0, false]);

  isInstalling = false;
  await vi.advanceTimersByTimeAsync(1000);
  // Polls are 500 ms apart, so the end has been noticed by now, but the 10 s for finding another
  // instance have just begun.
  expect(isOver).not.toHaveBeenCalled();
  other.mockReturnValue(true);
  await vi.advanceTimersByTimeAsync(1000);
  expect([isOver.mock.calls.length, signal!.aborted]).toEqual([1, true]);
});

test("a start continues by itself if an installation has ended and no application appears", async () => {
  const box = vi.spyOn(dialogs, "messageBox").mockResolvedValue(0);
  vi.spyOn(app, "findOtherInstance").mockReturnValue(false);
  const waiting = awaitInstallation(async () => false);
  // Passes the 20 polls of 500 ms that make up the 10 s limit, and on the way the 2 s after which
  // the message appears.
  await vi.runAllTimersAsync();
  await waiting;
  expect(box).toHaveBeenCalledOnce();
});
