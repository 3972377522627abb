/*
 * Opens a new tooltip for each way to close it and compares the complete list of events, including
 * their order. The ways differ in what they report: the main action, the cross, an outside click,
 * or no metric at all if the anchor is removed.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import { describe, expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

/**
 * With an empty role it selects the tooltip itself.
 */
const id = (role: string) => `[data-test-id="promotooltip${role}"]`;
const metric = (button: string) => `metric / Flyerbox / tooltip / example / ${button}`;
/**
 * A click on the text and one on the button must cause the same events, and the page must be
 * opened before the promotion closes.
 */
const OPENED = ["open / https://example.com/plans?from=editor", "close / example", "saveAction / example"];
/**
 * Also expected for a click on the anchor, which lies outside the tooltip.
 */
const OUTSIDE = ["close / example", metric("Outside click or ESC keypress")];

describe.skipIf(findWindowProblem())("a tooltip", () => {
  test.each<[act: string, run: (window: DrivenWindow) => Promise<unknown>, events: string[]]>([
    ["a click on its text", (window) => window.click(`${id("")} p`), [...OPENED, metric("Link Button / Click")]],
    [
      "a click on its button",
      (window) => window.click(id("-ActionButton")),
      [...OPENED, metric("Link Button / Click")],
    ],
    [
      "a click on its close button",
      (window) => window.click(id("-CloseButton")),
      ["close / example", metric("Close button / Click")],
    ],
    ["a click on its anchor", (window) => window.click("#anchor"), OUTSIDE],
    ["a click elsewhere", (window) => window.click({ x: 900, y: 600 }), OUTSIDE],
    ["Escape", (window) => window.press("Escape"), OUTSIDE],
    ["the removal of its anchor", (window) => window.evaluate("anchor.remove()"), ["close / example"]],
  ])("is closed once by %s", async (_, run, events) => {
    const window = await openPromo({ format: "tooltip" });
    await window.find(id(""));
    // Unlike a modal popup, a tooltip must not take the focus from the page when it opens.
    expect(await window.hasFocus(id(""))).toBe(false);
    // Drops the events of opening, so that the lists above contain only what the act causes.
    await window.evaluate("gallery.events.splice(0)");
    await run(window);
    await expect.poll(() => window.evaluate("gallery.events")).toEqual(events);
  });
});
