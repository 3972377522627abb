/*
 * Checks how `AccountPages` interprets the closing of its window, using event emitters in place of
 * a real window and page.
 */
import { EventEmitter } from "node:events";
import type { Window } from "@zorvy/desktop-shell";
import { expect, test, vi } from "vitest";
import { testAuthConfig } from "../../config/testing/testAuthConfig.ts";
import { AccountPages } from "./AccountPages.ts";

test.each([
  ["counts as cancelled if the user closes it before its page has loaded", true, { kind: "cancel" }],
  ["counts as failed if the browser never opens it", false, { kind: "failure", failure: "idora-load-failed" }],
])("a sign-in window %s", async (_, opens, end) => {
  const window = Object.assign(new EventEmitter(), {
    page: Object.assign(new EventEmitter(), {
      url: () => "",
      onWindowOpen: vi.fn(),
      // Never settles, so the end can only come from the `closed` event.
      load: () => new Promise(() => {}),
    }),
  });
  const onEnd = vi.fn();
  new AccountPages(window as unknown as Window, testAuthConfig, { onShown: vi.fn(), onEnd }).open("https://a.example");
  if (opens) window.emit("ready-to-show");
  window.emit("closed");
  // `onEnd` is called in a microtask, hence the wait. Comparing all calls also shows that there
  // was just one.
  await vi.waitFor(() => expect(onEnd.mock.calls).toEqual([[end]]));
});
