// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { pageLifecycleStore } from "./PageLifecycleStore.ts";

// Destroying the services also aborts the store's window and document listeners, so one test's
// events can't reach the store of the next.
afterEach(() => {
  vi.restoreAllMocks();
  service.destroy();
});

test("listeners are notified when the window becomes active, passive or hidden", () => {
  const hasFocus = vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const visibility = vi.spyOn(document, "visibilityState", "get").mockReturnValue("visible");
  const heard: unknown[] = [];
  pageLifecycleStore.emitter.on("change", (state) => heard.push(state));
  pageLifecycleStore.emitter.on("activityChange", (isActive) => heard.push(isActive));
  // Copied before the first event, so it keeps the initial "active".
  const { state } = pageLifecycleStore;
  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new Event("blur"));
  // The state is already "passive", so nothing is emitted a second time.
  window.dispatchEvent(new Event("blur"));
  visibility.mockReturnValue("hidden");
  document.dispatchEvent(new Event("visibilitychange"));
  // Neither "hidden" nor "frozen" counts as active, so only "change" fires.
  document.dispatchEvent(new Event("freeze"));
  visibility.mockReturnValue("visible");
  document.dispatchEvent(new Event("resume"));
  window.dispatchEvent(Object.assign(new Event("pagehide"), { persisted: false }));
  // The nested pairs are the steps that cross between active and inactive: "change" comes first,
  // then "activityChange".
  expect([state, ...heard]).toEqual([
    "active",
    "passive",
    ...["hidden", false],
    "frozen",
    ...["passive", true],
    ...["terminated", false],
  ]);
});
