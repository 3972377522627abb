import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import type { DrivenWindow } from "@zorvy/main/testing";
import { describe, expect, test } from "vitest";
import { openPromo, type ShownPromo } from "../testing/openPromo.ts";

let window: DrivenWindow;

const id = (role: string) => `[data-test-id="promopopup${role}"]`;
const events = () => window.evaluate<string[]>("gallery.events.splice(0)");
const expectEvents = (...expected: string[]) => expect.poll(() => window.evaluate("gallery.events")).toEqual(expected);
const isShown = () => window.evaluate<boolean>(`!!document.querySelector('${id("")}')`);

async function open(shown: Omit<ShownPromo, "format">, options?: Parameters<typeof openPromo>[1]) {
  window = await openPromo({ format: "popup", ...shown }, options);
}

describe.skipIf(whyNoWindows())("a promotion on a page", () => {
  test("a button does the first of its actions that works, and tells of the first that it has", async () => {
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
    await expectEvents(
      `pay / {"quendoOuterPayProductId":"disk","promoId":"example"}`,
      "close / example",
      "saveAction / example",
      "metric / Flyerbox / popup / example / Service button / Click / Free",
    );
  });

  test.each<[what: string, promo: ShownPromo["promo"], opened: string | undefined, button: string]>([
    ["a page", { link: "https://example.com/?a=1", erid: "e 1" }, "https://example.com/?a=1&erid=e+1", "Link Button"],
    [
      "a tariff",
      { isMarvaneLink: true, actionButtonPriceId: "p1", marvanePath: "business/tariff" },
      "https://tariffs.example.com/business/tariff?open_tariff_by_price_id=p1&from=stowlyDesktop_example&uid=42",
      "Action button",
    ],
    ["a script", { link: "javascript:document.title='run'" }, undefined, "Cancel button"],
    ["a page in a user's name", { link: "https://bank@example.com" }, undefined, "Cancel button"],
    ["an action of every object", { serviceAction: { name: "constructor" } }, undefined, "Cancel button"],
  ])("a button leads to %s", async (_, promo, opened, button) => {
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

  test("a promotion waits for a click, and after it for the next, but is counted once", async () => {
    await open({ promo: { showOnClickOn: "header button" } });
    for (const told of [["metric / Flyerbox / popup / example / Show", "saveShow / example"], []]) {
      expect(await isShown()).toBe(false);
      await window.click("#anchor span");
      await window.find(id(""));
      await expectEvents(...told);
      await window.press("Escape");
      await expect.poll(isShown).toBe(false);
      expect(await events()).toEqual([...told, "metric / Flyerbox / popup / example / Outside click or ESC keypress"]);
    }
  });

  test("a promotion waits for an event, and one that counts its closing is counted then", async () => {
    await open({ promo: { showOnClickOn: ":is(", showOnEvent: "saved", saveTimestampOnClose: true } });
    await window.click("#anchor");
    expect(await isShown()).toBe(false);
    await window.evaluate(`document.dispatchEvent(new Event("flyerbox:saved"))`);
    await window.click(id("-CloseButton"));
    await expectEvents(
      "metric / Flyerbox / popup / example / Show",
      "saveShow / example",
      "metric / Flyerbox / popup / example / Close button / Click",
    );
  });

  test("a promotion for another address shows once the page has it, and waits for the next page meanwhile", async () => {
    const saved = () =>
      window.evaluate(`Object.keys(JSON.parse(localStorage.getItem("flyerbox_saved_promo") ?? "{}"))`);
    await window.evaluate(`localStorage.setItem("flyerbox_saved_promo", "garbage")`);
    await open({ promo: { showOnURL: { string: "?план=b c", method: "endsWith" } } });
    expect([await isShown(), await saved()]).toEqual([false, ["example"]]);
    // As if the user had stayed on this page until nobody kept it any more.
    await window.evaluate(`localStorage.setItem("flyerbox_saved_promo", '{ "old": {} }')`);
    expect([await window.evaluate("takeSavedPromo()"), await saved()]).toEqual([undefined, []]);
    await window.evaluate(`dispatchEvent(new Event("pagehide"))`);
    expect(await saved()).toEqual(["example"]);
    await window.evaluate(`history.pushState(null, "", "?план=b c")`);
    await window.find(id(""));
    expect(await window.evaluate("takeSavedPromo().promo.promo.name")).toBe("example");
    expect([await window.evaluate("takeSavedPromo()"), await saved()]).toEqual([undefined, []]);
  });

  test("one that the user types before waits for a pause, and behind a dialog it isn't counted", async () => {
    await open({ promo: { name: "first" } });
    await window.press("Escape");
    await window.type("on");
    await events();
    await window.evaluate(`gallery.setHost({ isActive: false })`);
    await window.evaluate(`gallery.show({ format: "popup" })`);
    expect([await isShown(), await events()]).toEqual([false, []]);
    await window.type("e ");
    await window.evaluate(`gallery.setHost({ isActive: true })`);
    await window.type("two ");
    await expectEvents("metric / Flyerbox / popup / example / Show", "saveShow / example");
    await window.type(" x\n");
    await window.press("Escape");
    await window.type("three");
    expect(await window.evaluate("document.activeElement.value")).toBe("one two three");
  });

  test("one that can't be drawn goes away alone, and is reported once", async () => {
    await open({});
    await window.find(id(""));
    await events();
    await window.evaluate(`gallery.show({ format: "custom", promo: { name: "broken" } })`);
    await expectEvents("error / Error: It can't be drawn", "close / broken");
    expect(await isShown()).toBe(true);
  });

  test("a tooltip that has nothing to point at goes away uncounted", async () => {
    window = await openPromo({ format: "tooltip", promo: { anchor: "#nothing" } });
    await expectEvents("close / example");
  });

  test("a lead is sent once, and the user learns when it doesn't arrive", async () => {
    await open(
      { hasForm: true, promo: { rightButton: { serviceAction: { name: "sendPersonalData" } } } },
      { lang: "ru" },
    );
    await window.evaluate(`
      window.sent = [];
      window.fetch = async (address, { body }) => {
        sent.push([address, JSON.parse(body)]);
        return new Response(null, { status: sent.length === 1 ? 500 : 200 });
      };`);
    const button = `document.querySelector('${id("-ActionButton")}')`;
    for (const text of ["Анна", "тел. +7 900 123-45-67", "anna@example.com", "ООО"]) {
      expect(await window.evaluate(`${button}.disabled`)).toBe(true);
      await window.press("Tab");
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
    await window.evaluate(`${button}.click(); ${button}.click();`);
    await expectEvents("close / example", "saveAction / example");
    await window.click(`[data-testid="send-again"]`);
    await expect.poll(() => window.evaluate<unknown[]>("sent")).toHaveLength(2);
    const formData = { NAME: "Анна", TELEPHONE: " +7 900 123-45-67", E_MAIL: "anna@example.com", field_3: "ООО" };
    const lead = { uid: "42", formData, audienceType: "b2b", source: "stowlyDesktop", formName: "example" };
    const sourceUrl = await window.evaluate("location.origin + location.pathname");
    const address = "https://gateway.example.com/v1/marketing-Tandem/personal-data";
    expect(await window.evaluate("sent[1]")).toEqual([address, { ...lead, sourceUrl }]);
  });

  test.each([
    ["colourOf", "rgb(1 2 3 / 50%);;", "rgba(1, 2, 3, 0.5)"],
    ["colourOf", "red; background: blue", undefined],
    ["colourOf", "var(--tessel-color-text)", undefined],
    ["gradientOf", "linear-gradient(red, blue)", "linear-gradient(red, blue)"],
    ["gradientOf", "linear-gradient(red, blue), u\\72l(https://example.com)", undefined],
    ["gradientOf", `image-set("https://example.com" 1x)`, undefined],
    ["lengthOf", "calc(10px + 2em)", "calc(2em + 10px)"],
    ["lengthOf", "1px) 1px", undefined],
    ["pictureStyle", `https://example.com/a"), url("b`, `url("https://example.com/a%22),%20url(%22b")`],
    ["pictureStyle", `data:image/png,"),url("\\`, `url("data:image/png,%22),url(%22%5C")`],
    ["pictureStyle", "http://example.com/a.png", undefined],
  ])("%s takes “%s” as %s", async (name, value, taken) => {
    window ??= await openPromo({ format: "popup" });
    expect(await window.evaluate(`${name}(${JSON.stringify(value)})`)).toBe(taken);
  });
});
