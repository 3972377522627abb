/*
 * Drives the touch variant of the popup with real gestures, covering the thresholds of `useDrag`,
 * its exceptions for writing and scrolling, and the other ways to close. Each test opens its own
 * promotion through `open`, which waits for the animation and empties the event log. The log then
 * shows whether a gesture closed the drawer, and how that was reported.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import { describe, expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

/**
 * Replaced by each call of `open`, so a test has to call that first.
 */
let window: DrivenWindow;

/**
 * The optional chaining gives `undefined` while there is no drawer yet, so polling goes on instead
 * of failing.
 */
const OPEN_PART = `document.querySelector(".Drawer")?.style.getPropertyValue("--open-part")`;
const expectOpen = () => expect.poll(() => window.evaluate(OPEN_PART)).toBe("1");
/**
 * The complete log after closing. As it is compared as a whole, a second closing or report would
 * fail the test.
 */
const ended = (button: string) => ["close / example", `metric / Flyerbox / popup / example / ${button}`];

/** Opens a drawer, and returns its bounds. */
async function open(height = 750) {
  window = await openPromo({ format: "popup", isTouch: true, promo: { rightButton: {} } }, { width: 390, height });
  await expectOpen();
  // Drops the events of the opening, so that an empty log means that nothing happened since.
  await window.evaluate("gallery.events.splice(0)");
  return window.find(".Drawer-Content");
}

describe.skipIf(findWindowProblem())("a drawer on a touch screen", () => {
  // At rest, the distance decides: 0.25 is below `CLOSING_PART` (0.3), 0.33 is above it. A pull by
  // 1.05 leaves an open part of -0.05, which closes the drawer before the finger is lifted. In a
  // flick the direction of the speed decides, so 0.15 is enough downwards, and -0.15 never closes.
  test.each<[gesture: string, part: number, rests: boolean, closes: boolean]>([
    ["a slow pull by a quarter", 0.25, true, false],
    ["a slow pull by a third", 0.33, true, true],
    ["a pull out of the window", 1.05, true, true],
    ["a short flick", 0.15, false, true],
    ["a flick upwards", -0.15, false, false],
  ])("handles %s", async (_, part, rests, closes) => {
    const { y, height } = await open();
    // Leaves enough space for pulling the drawer by its full height.
    const start = { x: 60, y: part > 1 ? y - 60 : y + 60 };
    await window.touch(start, { x: 60, y: start.y + height * part }, { rests });
    await expect
      .poll(() => window.evaluate("gallery.events"))
      .toEqual(closes ? ended("Outside click or ESC keypress") : []);
    if (!closes) await expectOpen();
  });

  test("dragging inside the focused field doesn't pull the drawer", async () => {
    await open();
    const field = ".Drawer-Content input";
    await window.evaluate(`{
      const field = document.createElement("input");
      document.querySelector(".Drawer-Content").prepend(field);
      field.style.marginTop = "40px";
      field.focus();
    }`);
    const { x, y } = await window.find(field);
    // The touch starts in the focused field, so `isWriting` makes `useDrag` ignore the whole
    // gesture.
    await window.touch({ x: x + 20, y: y + 10 }, { x: x + 20, y: y + 90 });
    await expectOpen();
    expect(await window.evaluate("gallery.events")).toEqual([]);
  });

  test("dragging scrolls long contents, and only pulls the drawer at its handle then", async () => {
    // The low window makes the contents overflow, which the scrolling below needs.
    const { y } = await open(300);
    const scrollTop = () => window.evaluate<number>(`document.querySelector(".Drawer-Content").scrollTop`);
    await window.touch({ x: 60, y: 250 }, { x: 60, y: 150 }, { rests: true });
    await expect.poll(scrollTop).toBeGreaterThan(50);
    // The contents are already scrolled when this touch starts, so pulling down scrolls them back
    // and leaves the drawer alone.
    await window.touch({ x: 60, y: 150 }, { x: 60, y: 200 }, { rests: true });
    await expectOpen();
    expect(await window.evaluate("gallery.events")).toEqual([]);
    // Has to hit the handle rather than the contents, which are still scrolled and would take the
    // gesture as scrolling.
    await window.touch({ x: 60, y: y + 10 }, { x: 60, y: 290 });
    await expect.poll(() => window.evaluate("gallery.events")).toEqual(ended("Outside click or ESC keypress"));
  });

  test.each([
    ["the page behind it", { x: 60, y: 60 }, "Outside click or ESC keypress"],
    ["its cross", "[data-test-id=promopopup-CloseButton]", "Close button / Click"],
    ["its second button", "[data-test-id=promopopup-CancelButton]", "Cancel button / Click"],
  ])("touching %s closes the drawer once", async (_, place, button) => {
    await open();
    await window.touch(place);
    await expect.poll(() => window.evaluate("gallery.events")).toEqual(ended(button));
    // Closing has to give the focus back to the page, so that the user can go on typing.
    await expect.poll(() => window.hasFocus("#document")).toBe(true);
  });
});
