/*
 * Types into the page while a side sheet is open, closes the sheet by mouse or keyboard, and types
 * again. The final text and the recorded events together show that the page kept working and that
 * the sheet closed once.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

const CROSS = "[data-test-id=promosideSheet-CloseButton]";

test.skipIf(findWindowProblem()).each(["a click", "a key"])(
  "the page can be used while a side sheet is open, and %s closes the sheet",
  async (how) => {
    const window = await openPromo({ format: "sideSheet" });
    await window.find(CROSS);
    await window.waitFor("!document.getAnimations().length");
    await window.click("#document");
    await window.type("one ");
    await window.press("Escape");
    // Empties the list in place, so that only the events of closing are compared below.
    await window.evaluate("gallery.events.splice(0)");
    if (how === "a click") await window.click(CROSS);
    else {
      await window.evaluate(`document.querySelector("${CROSS}").focus()`);
      await window.press("Enter");
    }
    // There is no click before this, so the text arrives only if the focus is in #document again,
    // even after the cross had it.
    await window.type("two");
    expect(await window.evaluate("[document.activeElement.value, ...gallery.events]")).toEqual([
      "one two",
      "close / example",
      "metric / Flyerbox / sideSheet / example / Close button / Click",
    ]);
  },
);
