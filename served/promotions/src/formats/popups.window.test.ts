/*
 * Drives popups, corner popups and popups with steps in a window, and compares the events that the
 * gallery page has recorded. Each test opens its own promotion, acts by mouse and keyboard, and
 * then polls eventsOf, since events may arrive late. The page's #document field shows whether keys
 * and focus reach the page or stay in the popup.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import { describe, expect, test } from "vitest";
import type { PromoFormat } from "../records/Promo.ts";
import { openPromo } from "../testing/openPromo.ts";

/**
 * For example, id("popup-CloseButton") selects the cross, and id("popup") the dialog itself.
 */
const id = (name: string) => `[data-test-id="promo${name}"]`;
const MAIN = id("popup-ActionButton");
const CROSS = id("popup-CloseButton");
const CLOSED = "close / example";

/** Returns the reported events, without those that every promotion causes. */
async function eventsOf(window: DrivenWindow, format: PromoFormat): Promise<string[]> {
  // The prefix is cut off, so "metric / Flyerbox / popup / example / Cancel button / Click"
  // becomes "Cancel button / Click". A metric of another format would keep its prefix and fail the
  // comparison.
  const events = await window.evaluate<string[]>("gallery.events");
  return events
    .filter((event) => !event.startsWith("save") && !event.endsWith("Show"))
    .map((event) => event.replace(`metric / Flyerbox / ${format} / example / `, ""));
}

describe.skipIf(findWindowProblem())("popups", () => {
  test.each([
    ["the cross", (window: DrivenWindow) => window.click(CROSS), ["Close button / Click"]],
    ["Escape", (window: DrivenWindow) => window.press("Escape"), ["Outside click or ESC keypress"]],
    ["a click beside it", (window: DrivenWindow) => window.click({ x: 20, y: 400 }), ["Outside click or ESC keypress"]],
    ["the second button", (window: DrivenWindow) => window.click(id("popup-CancelButton")), ["Cancel button / Click"]],
  ])("%s closes a popup", async (_, close, metrics) => {
    const window = await openPromo({ format: "popup" });
    // The popup must be rendered before an attempt to close it.
    await window.find(MAIN);
    await close(window);
    await expect.poll(() => eventsOf(window, "popup")).toEqual([CLOSED, ...metrics]);
    // Closing must also give the focus back to the page.
    await expect.poll(() => window.hasFocus("#document")).toBe(true);
  });

  test("a popup keeps the focus, ignores keys that were meant for the page, and isn't closed by a drag that started inside", async () => {
    // The empty right button leaves the main button nothing to perform, so the click at the end is
    // expected only to close the popup.
    const window = await openPromo({ format: "popup", promo: { rightButton: {}, isDisclaimerVisible: true } });
    await window.find(MAIN);
    // Space and Enter would press a focused button. Neither an event nor a character in #document
    // may result, which is checked below.
    await window.type("a b\n");
    for (let press = 0; press < 5; press++) {
      await window.press("Tab");
      expect(await window.hasFocus(id("popup"))).toBe(true);
    }
    // Ends at the same point where a plain click closes the popup in the test above.
    await window.drag(".promo-popup h2", { x: 20, y: 400 });
    expect(await eventsOf(window, "popup")).toEqual([]);
    expect(await window.textOf(".promo-disclaimer-line")).toBe("Advertisement. Example Ltd.");
    await window.click(MAIN);
    await expect.poll(() => eventsOf(window, "popup")).toEqual([CLOSED, "Cancel button / Click"]);
    expect(await window.evaluate(`document.getElementById("document").value`)).toBe("");
  });

  // The main action comes from the right button in a popup, but from the left one in a corner
  // popup.
  test.each([
    ["popup", MAIN, { rightButton: { serviceAction: { name: "greet" } } }],
    ["cornerPopup", id("popup-LeftButton"), { leftButton: { serviceAction: { name: "greet" } } }],
  ] as const)("a %s sends its form once, after all fields are complete", async (format, button, promo) => {
    const window = await openPromo({ format, hasForm: true, promo });
    // The button must be visible without scrolling.
    await window.waitFor(`document.querySelector('${button}')?.getBoundingClientRect().bottom < innerHeight`);
    // Counts from 1, while the key of the fourth field in the sent data is field_3.
    const field = (number: number) => `.tessel-field:nth-child(${number}) input`;
    await window.click(field(1));
    // The digit must be dropped, so that "Anna" is sent. The "x" in the telephone number below is
    // dropped likewise.
    await window.type("Ann4a");
    await window.click(field(2));
    await window.type("+7 (900x");
    // The error must appear while the number is incomplete, before the focus leaves the field.
    await window.find(".tessel-field [role=alert]");
    await window.type(") 12-345-67");
    await window.click(field(3));
    await window.type("anna@example.com");
    await window.click(field(4));
    await window.type("Mistake");
    await window.click(`.tessel-field:nth-child(4) button`);
    // Typed without another click: the button in the field must clear "Mistake" and leave the
    // focus in the field.
    await window.type("Zorvy");
    // The checkbox isn't ticked yet, so this click must send nothing.
    await window.click(button);
    expect(await eventsOf(window, format)).toEqual([]);

    await window.click(".promo-lead-fields input[type=checkbox]");
    await window.doubleClick(button);
    // The order of the keys matters, because the serialized text is compared.
    const formData = { NAME: "Anna", TELEPHONE: "+7 (900) 12-345-67", E_MAIL: "anna@example.com", field_3: "Zorvy" };
    await expect
      .poll(() => eventsOf(window, format))
      .toEqual([expect.stringContaining(`"formData":${JSON.stringify(formData)}`), CLOSED]);
  });

  test("the page can be used while a corner popup is open", async () => {
    const window = await openPromo({ format: "cornerPopup", promo: { leftButton: { priceButton: true } } });
    await window.find(id("popup-LeftButton"));
    await window.click("#document");
    await window.type("Text ");
    // Unlike a modal popup, a corner popup must stay open on Escape; its button is read again
    // below.
    await window.press("Escape");
    expect(await window.evaluate(`document.getElementById("document").value`)).toBe("Text ");
    expect(await window.textOf(id("popup-LeftButton"))).toBe("Get it for $9 $4a month, cancel at any time");
    // Hiding and showing the popup through the host isn't a close: the list at the end contains
    // CLOSED just once.
    await window.evaluate("gallery.setHost({ isActive: false })");
    await window.waitFor(`!document.querySelector('${CROSS}')`);
    await window.evaluate("gallery.setHost({ isActive: true })");
    await window.click(CROSS);
    await expect.poll(() => eventsOf(window, "cornerPopup")).toEqual([CLOSED, "Close button / Click"]);
  });

  test("a popup with steps can be paged back and forth, and reports at which step it was closed", async () => {
    const window = await openPromo({ format: "multistepPopup" });
    // All steps are in the document at once, so a selector without this prefix would match the
    // buttons of several.
    const step = '[data-current="true"] ';
    // Must move by one step only, from 1 to 2, because the step handler ignores a click whose
    // detail is above 1.
    await window.doubleClick(step + MAIN);
    await expect.poll(() => window.textOf(`${step}h2`)).toBe("Answers come at once");
    await window.click(step + id("popup-CancelButton"));
    await expect.poll(() => window.textOf(`${step}h2`)).toBe("Comments beside the text");
    await window.click(step + MAIN);
    await window.click(step + MAIN);
    await expect.poll(() => window.textOf(`${step}h2`)).toBe("All is ready");
    // The steps appear in the order 1, 2, 1, 2, 3, but coming back to one must not be reported
    // again, which leaves 3 events.
    expect(await window.evaluate(`gallery.events.filter((event) => event.endsWith("Show")).length`)).toBe(3);
    await window.click(CROSS);
    // The numbers are those of the steps where a button was pressed, not of the steps reached:
    // forward at 1, back at 2, then forward at 1 and 2.
    const moves = [1, 2, 1, 2].map((number) => `step ${number} / Step Button / Click`);
    await expect
      .poll(() => eventsOf(window, "multistepPopup"))
      .toEqual([...moves, CLOSED, "step 3 / Close button / Click"]);
  });
});
