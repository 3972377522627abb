/*
 * Opens promotions in a real window, operates them with keys, clicks and touches, and compares the
 * events that the gallery has recorded. Each test opens its promotion through `open`, whose `news`
 * empties the record, so a call made before an action limits the next call to the effects of that
 * action. The comparisons cover the whole list in order, so an event that is missing, repeated or
 * out of place makes a test fail. If `findWindowProblem` reports a problem, both groups are
 * skipped.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { openPromo, type ShownPromo } from "../../testing/openPromo.ts";

const phone = { width: 390, height: 700 };

/** Shows a promotion. `news` returns the events since the last call. */
async function open(shown: ShownPromo, size = {}) {
  // `splice(0)` empties the list while returning it. The pattern shortens only texts that start
  // with "metric", up to and including "example" and its separator, so "close / example" stays
  // whole.
  const window = await openPromo(shown, size);
  return Object.assign(window, {
    news: () =>
      window.evaluate<string[]>("gallery.events.splice(0).map((text) => text.replace(/^metric.*example . /, ''))"),
  });
}

describe.skipIf(findWindowProblem())("a promotion that covers the window", () => {
  // "Escape" is a key, and the other names are the ends of test ids. The main button has the
  // longest list, because it also opens an address and saves the action.
  test.each([
    { way: "Escape", news: ["close / example", "Outside click or ESC keypress"] },
    { way: "CloseButton", news: ["close / example", "Close button / Click"] },
    { way: "SecondaryButton", news: ["close / example", "Cancel button / Click"] },
    {
      way: "ActionButton",
      news: [
        "open / https://tariffs.example.com/premium-plans?open_tariff_by_price_id=price-1&from=stowlyDesktop_example&uid=42",
        "close / example",
        "saveAction / example",
        "Action button / Click",
      ],
    },
  ])("closes with $way even if its background can't be loaded", async ({ way, news }) => {
    const nowhere = { "1x": "https://127.0.0.1:9/sky.png" };
    const window = await open({ format: "fullscreen", promo: { backgroundNames: [], background: { light: nowhere } } });
    await window.find("[data-test-id=promofullscreen]");
    // Drops what was reported while the promotion opened, so that only the events of closing are
    // compared.
    await window.news();
    if (way === "Escape") await window.press(way);
    else await window.click(`[data-test-id=promofullscreen-${way}]`);
    // `FullscreenPage` puts this attribute on its modal, so its absence shows that the promotion
    // has left the page.
    await window.waitFor("!document.querySelector('[data-promo-name]')");
    expect(await window.news()).toEqual(news);
    // The focus has to return to the web page after closing, or the user's next keystrokes would
    // go nowhere.
    expect(await window.hasFocus("#document")).toBe(true);
  });
});

describe.skipIf(findWindowProblem())("a promotion that covers the screen of a phone", () => {
  test("has a form that can be scrolled, and sends it once", async () => {
    const promo = { leftButton: { serviceAction: { name: "greet" } } };
    const window = await open({ format: "fullscreen", isTouch: true, hasForm: true, promo }, phone);
    const send = "[data-test-id=promofullscreen-ActionButton]";
    // Drags a finger up by 450 pixels, which must scroll the body of the page and not the header.
    await window.touch({ x: 200, y: 600 }, { x: 200, y: 150 });
    await window.waitFor("document.querySelector('.promo-fullscreen-body').scrollTop > 0");
    expect(await window.evaluate(`document.querySelector("${send}").disabled`)).toBe(true);
    // The index pairs each text with an input, leaving out the checkbox. The fourth text has index
    // 3 and is expected in the request as "field_3".
    for (const [index, text] of ["Анна", "+7 900 000-00-00", "anna@example.com", "Ромашка"].entries()) {
      await window.evaluate(
        `document.querySelectorAll(".promo-fullscreen input:not([type=checkbox])")[${index}].focus()`,
      );
      await window.insertText(text);
    }
    // `TouchPage` gives the frame no `onClose`, so Escape must leave the promotion open. The next
    // touch needs the form to be still there.
    await window.press("Escape");
    await window.touch(".promo-fullscreen [type=checkbox]");
    // The button is enabled only after the fields are filled in and the box is ticked.
    await window.waitFor(`!document.querySelector("${send}").disabled`);
    await window.news();
    await window.touch(send);
    await window.waitFor("!document.querySelector('[data-promo-name]')");
    expect(await window.news()).toEqual([
      expect.stringMatching(/^greet .*"NAME":"Анна".*"field_3":"Ромашка"/),
      "close / example",
      "saveAction / example",
    ]);
  });

  test("can be paged through, and reports each step once", async () => {
    const window = await open({ format: "multistepFullscreen", isTouch: true }, phone);
    const title = () => window.textOf(".promo-fullscreen h1");
    const touch = (step: number, button: string) =>
      window.touch(`[data-test-id=promo-multistep-fullscreen-step-${step}-${button}]`);
    await touch(1, "ActionButton");
    // Dragging over a button must not press it.
    const { x, y } = await window.find("[data-test-id$=step-2-ActionButton]");
    // Starts inside the button and moves up by 320 pixels. If this counted as a press, the list at
    // the end would contain another click in step 2.
    await window.touch({ x: x + 40, y: y + 20 }, { x: x + 40, y: y - 300 });
    await touch(2, "SecondaryButton");
    // Touches another element in between, so that the two touches don't count as a double click.
    await window.touch(".promo-fullscreen h1");
    // Goes to step 2 for the second time. The click is reported again, but the expected list has
    // "step 2 / Show" only once.
    await touch(1, "ActionButton");
    await window.find("[data-test-id$=step-2-ActionButton]");
    expect(await title()).toBe("Answers come at once");
    expect(await window.evaluate("document.querySelector('.promo-pagination').ariaLabel")).toBe("2 / 3");
    await window.touch("[data-test-id=promo-multistep-fullscreen-CloseButton]");
    await window.waitFor("!document.querySelector('[data-promo-name]')");
    expect(await window.news()).toEqual([
      "saveShow / example",
      "step 1 / Show",
      "step 1 / Step Button / Click",
      "step 2 / Show",
      "step 2 / Step Button / Click",
      "step 1 / Step Button / Click",
      "close / example",
      "step 1 / Close button / Click",
    ]);
  });
});
