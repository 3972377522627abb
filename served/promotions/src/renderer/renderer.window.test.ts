/*
 * Opens promotions in a real window and checks what the user sees and what the page is told. The
 * page collects callbacks and metrics as strings in `gallery.events`, and most tests compare that
 * list, including its order. A test calls `events()` to drop what it has already checked before it
 * takes the next step. The tests share one `window` variable, which `open` replaces.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import { describe, expect, test } from "vitest";
import { openPromo, type ShownPromo } from "../testing/openPromo.ts";

/**
 * Code passed to `evaluate` runs in the web page, where `window` means the page's global object
 * and not this variable.
 */
let window: DrivenWindow;

/**
 * An empty role selects the promotion itself. The selector contains double quotes, so code that
 * embeds it must put it in single quotes.
 */
const id = (role: string) => `[data-test-id="promopopup${role}"]`;
/**
 * Reads and empties the list in one step, so an event can't get lost in between.
 */
const events = () => window.evaluate<string[]>("gallery.events.splice(0)");
/**
 * Polls because events arrive with a delay. The whole list must be equal, so an unexpected event
 * fails too. The list isn't emptied.
 */
const expectEvents = (...expected: string[]) => expect.poll(() => window.evaluate("gallery.events")).toEqual(expected);
const isShown = () => window.evaluate<boolean>(`!!document.querySelector('${id("")}')`);

async function open(shown: Omit<ShownPromo, "format">, options?: Parameters<typeof openPromo>[1]) {
  window = await openPromo({ format: "popup", ...shown }, options);
}

describe.skipIf(findWindowProblem())("a promotion in a web page", () => {
  test("performs the first action of a button that doesn't throw, and reports the first one", async () => {
    await open({
      hasSubscription: false,
      promo: {
        rightButton: {
          isInUse: true,
          serviceAction: { name: "fail" },
          isQuendoOuterPayLink: true,
          quendoOuterPayProductId: "disk",
          link: "https://example.com",
        },
      },
    });
    await expectEvents("metric / Flyerbox / popup / example / Show / Free", "saveShow / example");
    await events();
    await window.click(id("-ActionButton"));
    // The action "fail" throws, so the payment comes next. It succeeds, so there is no `open`
    // event for the link. The metric still names the service button, the first one that was tried.
    await expectEvents(
      `pay / {"quendoOuterPayProductId":"disk","promoId":"example"}`,
      "close / example",
      "saveAction / example",
      "metric / Flyerbox / popup / example / Service button / Click / Free",
    );
  });

  // If `opened` is `undefined`, the button must only close the promotion: no address is opened, no
  // action is saved, and the metric names the cancel button.
  test.each<[what: string, promo: ShownPromo["promo"], opened: string | undefined, button: string]>([
    [
      "a link to a page",
      { link: "https://example.com/?a=1", erid: "e 1" },
      "https://example.com/?a=1&erid=e+1",
      "Link Button",
    ],
    [
      "a link to a plan",
      { isMarvaneLink: true, actionButtonPriceId: "p1", marvanePath: "business/tariff" },
      "https://tariffs.example.com/business/tariff?open_tariff_by_price_id=p1&from=stowlyDesktop_example&uid=42",
      "Action button",
    ],
    ["a link to a script", { link: "javascript:document.title='run'" }, undefined, "Cancel button"],
    ["a link with credentials", { link: "https://bank@example.com" }, undefined, "Cancel button"],
    ["an inherited property as an action", { serviceAction: { name: "constructor" } }, undefined, "Cancel button"],
  ])("has a button that handles %s", async (_, promo, opened, button) => {
    await open({ promo: { rightButton: {}, ...promo } });
    await events();
    await window.click(id("-ActionButton"));
    await expectEvents(
      ...(opened ? [`open / ${opened}`] : []),
      "close / example",
      ...(opened ? ["saveAction / example"] : []),
      `metric / Flyerbox / popup / example / ${button} / Click`,
    );
  });

  test("can wait for a click, again after it was closed, and is counted once", async () => {
    await open({ promo: { showOnClickOn: "header button" } });
    // The second round expects no events on appearing, because a repeated show isn't counted.
    for (const told of [["metric / Flyerbox / popup / example / Show", "saveShow / example"], []]) {
      expect(await isShown()).toBe(false);
      // The `span` isn't a button itself, so the trigger has to recognize clicks inside the
      // element that its selector matches.
      await window.click("#anchor span");
      await window.find(id(""));
      await expectEvents(...told);
      await window.press("Escape");
      await expect.poll(isShown).toBe(false);
      // There is no `close` event, since the promotion waits for the next click.
      expect(await events()).toEqual([...told, "metric / Flyerbox / popup / example / Outside click or ESC keypress"]);
    }
  });

  test("can wait for an event, and be counted when it is closed", async () => {
    // `:is(` is an invalid selector. A click must then do nothing, and the event must still work.
    await open({ promo: { showOnClickOn: ":is(", showOnEvent: "saved", saveTimestampOnClose: true } });
    await window.click("#anchor");
    expect(await isShown()).toBe(false);
    await window.evaluate(`document.dispatchEvent(new Event("flyerbox:saved"))`);
    await window.click(id("-CloseButton"));
    // `saveShow` is called on closing here, before the button's metric.
    await expectEvents(
      "metric / Flyerbox / popup / example / Show",
      "saveShow / example",
      "metric / Flyerbox / popup / example / Close button / Click",
    );
  });

  test("for another address is shown when the address changes, and is saved for the next web page until then", async () => {
    const saved = () =>
      window.evaluate(`Object.keys(JSON.parse(localStorage.getItem("flyerbox_saved_promo") ?? "{}"))`);
    // This isn't JSON, so reading it yields no promotions, and saving the new one replaces it. It
    // is written in the window of the preceding test, before `open` is called.
    await window.evaluate(`localStorage.setItem("flyerbox_saved_promo", "garbage")`);
    await open({ promo: { showOnURL: { string: "?план=b c", method: "endsWith" } } });
    // The address doesn't match yet, so the promotion is saved instead of shown.
    expect([await isShown(), await saved()]).toEqual([false, ["example"]]);
    // Simulates that the saved promotion has expired while the user stayed on this page.
    await window.evaluate(`localStorage.setItem("flyerbox_saved_promo", '{ "old": {} }')`);
    // The entry `{}` lacks the required fields and is dropped on reading. Nothing remains to be
    // written, so the key is removed.
    expect([await window.evaluate("takeSavedPromo()"), await saved()]).toEqual([undefined, []]);
    // Leaving the page saves the waiting promotion again.
    await window.evaluate(`dispatchEvent(new Event("pagehide"))`);
    expect(await saved()).toEqual(["example"]);
    // `pushState` neither loads a page nor fires `popstate`. The browser encodes the address,
    // which matches because `matchesAddress` decodes it first.
    await window.evaluate(`history.pushState(null, "", "?план=b c")`);
    await window.find(id(""));
    // Taking a promotion also removes it, so the second call finds nothing.
    expect(await window.evaluate("takeSavedPromo().promo.promo.name")).toBe("example");
    expect([await window.evaluate("takeSavedPromo()"), await saved()]).toEqual([undefined, []]);
  });

  test("is shown after the user has stopped typing, and isn't counted while a dialog hides it", async () => {
    await open({ promo: { name: "first" } });
    await window.press("Escape");
    await window.type("on");
    await events();
    // The page is made inactive before the promotion is added, which would otherwise appear at the
    // first pause in typing.
    await window.evaluate(`gallery.setHost({ isActive: false })`);
    await window.evaluate(`gallery.show({ format: "popup" })`);
    expect([await isShown(), await events()]).toEqual([false, []]);
    await window.type("e ");
    await window.evaluate(`gallery.setHost({ isActive: true })`);
    await window.type("two ");
    await expectEvents("metric / Flyerbox / popup / example / Show", "saveShow / example");
    // The dialog has the focus now, so these keys must not reach the text field.
    await window.type(" x\n");
    await window.press("Escape");
    await window.type("three");
    // The field received "on", "e ", "two " and, once closing had returned the focus, "three".
    expect(await window.evaluate("document.activeElement.value")).toBe("one two three");
  });

  test("is removed and reported once if it fails to render", async () => {
    await open({});
    await window.find(id(""));
    await events();
    await window.evaluate(`gallery.show({ format: "custom", promo: { name: "broken" } })`);
    // The order comes from `MultiplePromoRenderer`, which reports the error before it closes the
    // promotion.
    await expectEvents("error / Error: It can't be drawn", "close / broken");
    expect(await isShown()).toBe(true);
  });

  test("is removed without being counted if it is a tooltip without an anchor", async () => {
    // `open` always uses the format `popup`, so this test calls `openPromo` itself.
    window = await openPromo({ format: "tooltip", promo: { anchor: "#nothing" } });
    await expectEvents("close / example");
  });

  test("sends a form once, and notifies the user if that fails", async () => {
    await open(
      { hasForm: true, promo: { rightButton: { serviceAction: { name: "sendPersonalData" } } } },
      { lang: "ru" },
    );
    // The first request fails with the status 500 and later ones succeed, so that the user has a
    // reason to send the form again.
    await window.evaluate(`
      window.sent = [];
      window.fetch = async (address, { body }) => {
        sent.push([address, JSON.parse(body)]);
        return new Response(null, { status: sent.length === 1 ? 500 : 200 });
      };`);
    const button = `document.querySelector('${id("-ActionButton")}')`;
    for (const text of ["Анна", "тел. +7 900 123-45-67", "anna@example.com", "ООО"]) {
      // Checked before each text, so the button has to stay disabled while a field is still empty.
      expect(await window.evaluate(`${button}.disabled`)).toBe(true);
      await window.press("Tab");
      // The focus can land on an element that isn't a text field. One such element is skipped.
      if (
        !(await window.evaluate(
          `document.activeElement.matches("input[type=tel], input[type=text], input[type=email]")`,
        ))
      ) {
        await window.press("Tab");
      }
      await window.type(text);
    }
    await window.click(`${id("")} [type=checkbox]`);
    await events();
    // Both clicks happen in one script, before the page can react to the first.
    await window.evaluate(`${button}.click(); ${button}.click();`);
    await expectEvents("close / example", "saveAction / example");
    await window.click(`[data-testid="send-again"]`);
    // One request from the double click and one from the repetition make two. A form sent twice
    // would lead to three.
    await expect.poll(() => window.evaluate<unknown[]>("sent")).toHaveLength(2);
    // The telephone number loses the letters and the dot of "тел." but keeps the space after them.
    const formData = { NAME: "Анна", TELEPHONE: " +7 900 123-45-67", E_MAIL: "anna@example.com", field_3: "ООО" };
    const lead = { uid: "42", formData, audienceType: "b2b", source: "stowlyDesktop", formName: "example" };
    const sourceUrl = await window.evaluate("location.origin + location.pathname");
    const address = "https://gateway.example.com/v1/marketing-Tandem/personal-data";
    expect(await window.evaluate("sent[1]")).toEqual([address, { ...lead, sourceUrl }]);
  });

  // The expected values are in the browser's own notation, such as `rgba(1, 2, 3, 0.5)` for `rgb(1
  // 2 3 / 50%)`. In addresses, quotes become `%22` and a backslash `%5C`, so they can't end the
  // surrounding `url("…")`.
  test.each([
    ["safeColor", "rgb(1 2 3 / 50%);;", "rgba(1, 2, 3, 0.5)"],
    ["safeColor", "red; background: blue", undefined],
    ["safeColor", "var(--tessel-color-text)", undefined],
    ["safeGradient", "linear-gradient(red, blue)", "linear-gradient(red, blue)"],
    ["safeGradient", "linear-gradient(red, blue), u\\72l(https://example.com)", undefined],
    ["safeGradient", `image-set("https://example.com" 1x)`, undefined],
    ["safeLength", "calc(10px + 2em)", "calc(2em + 10px)"],
    ["safeLength", "1px) 1px", undefined],
    ["safePictureUrl", `https://example.com/a"), url("b`, `url("https://example.com/a%22),%20url(%22b")`],
    ["safePictureUrl", `data:image/png,"),url("\\`, `url("data:image/png,%22),url(%22%5C")`],
    ["safePictureUrl", "http://example.com/a.png", undefined],
  ])("%s of “%s” is %s", async (name, value, taken) => {
    // Any open window will do, as only functions of the page are called. One is opened if no
    // earlier test has done so.
    window ??= await openPromo({ format: "popup" });
    // `JSON.stringify` makes the value a string literal, with its quotes and backslashes escaped.
    expect(await window.evaluate(`${name}(${JSON.stringify(value)})`)).toBe(taken);
  });
});
