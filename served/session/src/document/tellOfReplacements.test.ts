/*
 * Drives tellOfReplacements with a made-up manager, whose events are fired by hand, and reads the
 * result from the real toast store. Fake timers run through the delay. It is one long test in
 * which later steps build on the places that earlier ones have left, so their order matters.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager, ReplaceConflict } from "@zorvy/document-crdt";
import { event, service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { tellOfReplacements } from "./tellOfReplacements.ts";

afterEach(() => {
  vi.useRealTimers();
  service.destroy();
});

it("tells of all places in one notice, which grows while it is shown, and leads to them", async () => {
  vi.useFakeTimers();
  const replacedTogether = event();
  const [merged, onEvent] = [event(), event()];
  const takeReplacements = vi.fn<() => ReplaceConflict[]>();
  const showWords = vi.fn();
  const manager = { news: { replacedTogether, merged }, takeReplacements, showWords, onEvent };
  const stop = tellOfReplacements(manager as unknown as EventCommandManager);
  const notices = () => toastStore.toasts.map(({ children }) => String(children).replace(/^.*?: /, ""));
  const places = (...texts: string[]) =>
    texts.map((text) => ({ texts: [text], range: [] }) as unknown as ReplaceConflict);
  const meet = async (found: ReplaceConflict[]) => {
    takeReplacements.mockReturnValueOnce(found);
    replacedTogether.fire();
    // A second event within the delay must not lead to a second take.
    replacedTogether.fire();
    await vi.runAllTimersAsync();
    return notices();
  };
  // The words may have gone by then.
  expect(await meet([])).toEqual([]);
  const first = places("150");
  expect(await meet(first)).toEqual(["«150»."]);
  expect(await meet(places(`one ${"x".repeat(50)}`, "150", "a", "b"))).toEqual([`«150», «one…», «a»… Таких мест: 5.`]);
  const [{ actions, id }] = toastStore.toasts as [(typeof toastStore.toasts)[0]];
  toastStore.close(id);
  actions![0]!.onClick();
  expect(showWords).toHaveBeenCalledExactlyOnceWith(first[0]);
  // Showing the first place takes it off the list, but «150» stays, because another place has the
  // same text: five places become four.
  expect(notices()).toEqual([`«one…», «150», «a»… Таких мест: 4.`]);
  toastStore.close(id);
  const undone = places("c");
  expect(await meet(undone)).toEqual(["«c»."]);
  Object.assign(undone[0]!, { texts: ["d", "e"] });
  merged.fire();
  expect(notices()).toEqual(["«d», «e»."]);
  Object.assign(undone[0]!, { range: undefined });
  merged.fire();
  expect(notices()).toEqual([]);
  replacedTogether.fire();
  stop();
  vi.runAllTimers();
  // The four calls of meet make four takes. The event fired just before stop adds no fifth, since
  // stop cancels the delay.
  expect(takeReplacements).toHaveBeenCalledTimes(4);
});
