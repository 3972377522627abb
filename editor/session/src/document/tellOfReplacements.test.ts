/*
 * Drives the notice with a hand-made manager and a faked clock. Each `meet` queues one answer,
 * fires the news and runs the delay out, then reads the toasts that are shown.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { event, service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { tellOfReplacements } from "./tellOfReplacements.ts";

afterEach(() => {
  vi.useRealTimers();
  service.destroy();
});

it("tells of all places in one notice, which grows while it is shown", () => {
  vi.useFakeTimers();
  const replacedTogether = event();
  const takeReplacements = vi.fn<() => string[]>();
  const stop = tellOfReplacements({ replacedTogether, takeReplacements } as unknown as EventCommandManager);
  const meet = (...texts: string[]) => {
    takeReplacements.mockReturnValueOnce(texts);
    replacedTogether.fire();
    vi.runAllTimers();
    return toastStore.toasts.map(({ children }) => String(children).replace(/^.*: /, ""));
  };
  // The words may have gone by then.
  expect(meet()).toEqual([]);
  expect(meet("150")).toEqual(["«150»."]);
  // “150” counts once though it came twice, the fifty letters are cut to forty, and the fourth
  // text, “b”, only leaves the closing “…”.
  expect(meet("x".repeat(50), "150", "a", "b")).toEqual([`«150», «${"x".repeat(40)}…», «a»…`]);
  toastStore.close(toastStore.toasts[0]!.id);
  expect(meet("c")).toEqual(["«c»."]);
  replacedTogether.fire();
  stop();
  vi.runAllTimers();
  // Four calls of `meet` took four times; the fifth news was cancelled by `stop` before its delay
  // ran out.
  expect(takeReplacements).toHaveBeenCalledTimes(4);
});
