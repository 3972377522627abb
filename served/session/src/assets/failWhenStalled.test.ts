/*
 * Checks with fake timers that a stream which delivers one chunk and then nothing is failed and
 * cancelled at the limit.
 */
import { TransientNetworkError } from "@zorvy/session-client";
import { expect, it, vi } from "vitest";
import { failWhenStalled } from "./failWhenStalled.ts";

it("a stream that stays silent fails, and its connection is closed", async () => {
  vi.useFakeTimers();
  const cancel = vi.fn();
  const start = (controller: ReadableStreamDefaultController) => controller.enqueue(new Uint8Array([1]));
  const reader = failWhenStalled(new ReadableStream({ start, cancel })).getReader();
  expect((await reader.read()).value).toEqual(new Uint8Array([1]));
  // Attached before the clock moves, or the rejection would briefly have no handler.
  const failure = expect(reader.read()).rejects.toThrow(TransientNetworkError);
  await vi.advanceTimersByTimeAsync(30_000);
  await failure;
  expect(cancel).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
