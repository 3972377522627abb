/*
 * Runs promotions inside complete editor pages, with a test site that serves shared files and a
 * test service that selects promotions and records requests and metrics. A test first tells
 * `services` what to select, then shares and opens a file, because the page asks for promotions
 * while it loads. It then acts like a user and compares the page with what the service has
 * received. Site and service are shared by the tests, so the service is reset before each one.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import {
  DrivenDocument,
  DrivenWorkbook,
  findServerModules,
  makeDocument,
  makeFormattedWorkbook,
} from "@zorvy/main/testing";
import { setDateScript } from "@zorvy/services-menu/testing";
import { FramedDocument, openWindow, TestHost, TestSite } from "@zorvy/session-editor/testing";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { examplePromos } from "./records/examplePromos.ts";
import type { Promo, PromoFormat } from "./records/Promo.ts";
import { type ServiceFault, TestPromoServices } from "./testing/TestPromoServices.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
/**
 * A separate user: the onboarding that Boris sees today is stored, and would affect tests that set the clock to
 * November.
 */
const BORIS = { id: 2, name: "Борис", canEdit: true };
const POPUP = "[data-test-id=promopopup]";
const DIALOG = "[role=dialog]";

/** An example in the format of the service's response. */
const example = (format: PromoFormat, more: Partial<Promo> = {}) => ({
  format,
  promo: { ...examplePromos[format], name: format, keysetId: "example", ...more },
});

describe.skipIf(findWindowProblem())("promotions in a web page", () => {
  let site: TestSite;
  let services: TestPromoServices;

  beforeAll(async () => {
    services = await TestPromoServices.open();
    site = await TestSite.start();
  });
  afterAll(() => {
    site.close();
    services.close();
  });
  beforeEach(() => services.reset());

  /** Web pages of earlier tests may still send metrics of their own promotions. */
  const metricsOf = (name: string) => services.metrics.filter((path) => path[2] === name);

  // The default is evaluated at each call, when `beforeAll` has already set `services`. A test
  // that passes `{}` gets a document without promotions.
  const open = async (options: Parameters<TestSite["share"]>[2] = { promotions: services.settings }) => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), options);
    return DrivenDocument.of(await site.open(file, ANNA));
  };

  test("wait until the user stops typing, and return the focus to the document", async () => {
    // The promotion waits for the event `flyerbox:spring`, which the test dispatches after each
    // word.
    services.select(example("popup", { type: 1, showOnEvent: "spring" }));
    const anna = await open();
    // Measures in the page itself, so that the delay of the test's own calls doesn't count. The
    // key listener captures, to run before handlers further down. `??=` keeps the time of the
    // first appearance, although the observer is called for later changes too.
    await anna.evaluate(`{
      let lastKey = 0;
      addEventListener("keydown", () => { lastKey = performance.now() }, true);
      new MutationObserver(() => {
        if (document.querySelector("${POPUP}")) window.pause ??= performance.now() - lastKey;
      }).observe(document, { childList: true, subtree: true });
    }`);
    // The selection must have been requested before typing starts; otherwise a popup that is
    // merely late would look like one that waits.
    await expect.poll(() => services.bodiesOf("/v1/promos/select")).toHaveLength(1);
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    const words = " и ещё слово".repeat(8);
    // The lookahead splits before each space and keeps it: " и ещё слово" gives " и", " ещё" and "
    // слово", so eight repetitions make 24 pieces, each followed by an event.
    for (const word of words.split(/(?= )/)) {
      await anna.type(word);
      await anna.evaluate(`document.dispatchEvent(new Event("flyerbox:spring"))`);
    }
    // No metric means that nothing was shown during the typing, despite the 24 events.
    expect(services.metrics).toEqual([]);
    await anna.find(POPUP);
    // The pause counts from the last key, not from the first event.
    expect(await anna.evaluate("window.pause")).toBeGreaterThan(2900);
    // Space goes to the popup, not to the document: the text expected below has no space before
    // the exclamation mark.
    await anna.press("Space", "Escape");
    await anna.waitFor(`!document.querySelector("${POPUP}")`);
    await anna.type("!");
    expect(await anna.text()).toContain(`Стороны договора${words}!`);
    await expect.poll(() => services.metrics).toHaveLength(2);
    expect(services.metrics).toEqual([
      ["Flyerbox", "popup", "popup", "Show"],
      ["Flyerbox", "popup", "popup", "Outside click or ESC keypress"],
    ]);
    // The `1` in the key is the `type` of the selected promotion.
    await expect.poll(() => services.userData.get("type_1_lastPromoShowTimestamp")).toBeDefined();
  });

  test("are shown in a workbook, hidden while a dialog is open, and counted once", async () => {
    // Two corner popups compete for one format, so the second must add nothing to the metrics
    // counted at the end.
    services.select(example("topline"), example("cornerPopup"), example("cornerPopup", { name: "second" }));
    const file = await site.share("бюджет.xlsx", await makeFormattedWorkbook(20, 5), { promotions: services.settings });
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    await anna.find(".zrv-banners [data-test-id=promotopline]");
    const corner = "[data-test-id=promopopup-CloseButton]";
    await anna.find(corner);
    await anna.press("Mod+KeyP");
    await anna.find(DIALOG);
    // The corner popup must come back after Escape, since the test clicks its button next.
    expect(await anna.textOf(corner)).toBeUndefined();
    await anna.press("Escape");
    await anna.click(corner);
    // The topline and the corner popup are each shown once, and the click closes the latter: three
    // entries. Its return after the dialog must not count as another showing.
    await expect.poll(() => services.metrics).toHaveLength(3);
  });

  test("are hidden while a panel is open, and can be reached and closed with the keyboard", async () => {
    services.select(example("sideSheet"), example("cornerPopup"));
    const anna = await open();
    const sheet = "[data-test-id=promosideSheet]";
    // A promotion can be hidden by style or be absent from the page. `visibilityProperty` covers
    // `visibility: hidden`, and `!!` turns the `undefined` of a missing element into `false`.
    const isSeen = (what: string) =>
      anna.evaluate(`!!document.querySelector("${what}")?.checkVisibility({ visibilityProperty: true })`);
    await expect.poll(() => isSeen(sheet)).toBe(true);
    await anna.clickAt("Стороны|");
    await anna.press("Mod+Alt+KeyM");
    await expect.poll(async () => [await isSeen(sheet), await isSeen(".promo-corner-popup")]).toEqual([false, false]);
    await anna.type("Кто?");
    await anna.press("Mod+Enter");
    await anna.click(".zrv-sidebar [data-entered-last] button");
    // The order matters: F6 has to reach the side sheet first, and the corner popup once the sheet
    // is closed.
    for (const promo of [sheet, ".promo-corner-popup"]) {
      await expect.poll(() => isSeen(promo)).toBe(true);
      await anna.press("F6");
      await expect.poll(() => anna.hasFocus(promo)).toBe(true);
      // Focuses the button by script, so that Enter is tested without depending on the number of
      // Tab stops before it.
      await anna.evaluate(`document.querySelector("${promo} [data-test-id$=CloseButton]").focus()`);
      await anna.press("Enter");
      await expect.poll(() => isSeen(promo)).toBe(false);
    }
    // The character arrives in the document only if closing the last promotion has given the focus
    // back.
    await anna.type("!");
    await expect.poll(() => anna.text()).toContain("!");
  });

  test("don't block onboardings while they wait for a click", async () => {
    // The corner popup shows at once and proves that promotions have loaded. The other two wait
    // for a click on the logo and must not hold up the onboarding meanwhile.
    services.select(
      example("cornerPopup"),
      example("popup", { showOnClickOn: ".zrv-logo" }),
      example("fullscreen", { showOnClickOn: ".zrv-logo" }),
    );
    const host = await TestHost.start(site);
    // The host page gets another host name than the site but the same port, which is known only
    // after the site has started.
    const hostOrigins = [`http://user2.localhost:${new URL(site.server.origin).port}`];
    const options = { promotions: services.settings, services: { onboardings: {} }, hostOrigins };
    const boris = await FramedDocument.of(
      await host.open(await site.share("акт.docx", makeDocument(["Акт"]), options), BORIS),
    );
    // Promotions are never shown if an onboarding is shown before they have loaded.
    await boris.click("[data-test-id=promopopup-CloseButton]");
    await boris.evaluateInHost(`frameApi.postSettings({ showOptOutOnboarding: true })`);
    const explained = () => boris.textOf("[data-testid=onboarding]");
    await expect.poll(explained).toContain("Это новый редактор");
    await boris.click(".zrv-logo");
    // A single click on the logo triggers both. They appear one after the other, the fullscreen
    // one after Escape has closed the popup, and the onboarding stays away during both.
    for (const format of ["popup", "fullscreen"]) {
      await boris.find(`[data-promo-name="${format}"]`);
      expect(await boris.evaluate(`document.querySelectorAll("[data-promo-name]").length`)).toBe(1);
      expect(await explained()).toBeUndefined();
      await boris.press("Escape");
    }
    await expect.poll(explained).toContain("Это новый редактор");
  });

  test("are shown as a drawer on a touch screen, and can be pulled away", async () => {
    services.select(example("popup", { name: "drawer" }));
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { promotions: services.settings });
    // Opens the window without the document, because the screen size and touch support must be
    // emulated before the page loads.
    const anna = await openWindow(ANNA.name);
    const session = await anna.session();
    await session.ask("Emulation.setDeviceMetricsOverride", {
      width: 800,
      height: 900,
      deviceScaleFactor: 1,
      mobile: true,
    });
    await session.ask("Emulation.setTouchEmulationEnabled", { enabled: true });
    await anna.window.page.load(site.addressFor(file, ANNA));
    // Waits until the drawer is fully open. While it still moves, the position of the handle found
    // next would be outdated when the touch begins.
    await anna.waitFor(`document.querySelector(".Drawer")?.style.getPropertyValue("--open-part") === "1"`);
    const { x, y } = await anna.find(".Drawer-Handle");
    await anna.touch({ x, y }, { x, y: y + 200 });
    await anna.waitFor(`!document.querySelector(".Drawer")`);
    // One entry for showing and one for closing. The unusual name keeps entries of other tests'
    // popups out of the count.
    await expect.poll(() => metricsOf("drawer")).toHaveLength(2);
  });

  test("aren't shown in a web page that has shown an onboarding", async () => {
    services.select(example("cornerPopup", { name: "later" }));
    const options = { promotions: services.settings, services: { onboardings: {} } };
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), options);
    // The script that sets the clock is registered before loading, so that it runs ahead of the
    // page's own scripts. Each call opens a further window for the same user and file.
    const openInNovember = async () => {
      const window = await openWindow(ANNA.name);
      await (await window.session()).ask("Page.addScriptToEvaluateOnNewDocument", { source: setDateScript(20) });
      await window.window.page.load(site.addressFor(file, ANNA));
      return window;
    };
    const anna = await openInNovember();
    await anna.find("[data-testid=onboarding]");
    // The promotions must have been requested; otherwise their absence below would prove nothing.
    await expect.poll(() => services.bodiesOf("/v1/promos/select")).toHaveLength(1);
    await anna.press("F6", "Escape");
    await anna.waitFor(`!document.querySelector("[data-testid=onboarding]")`);
    // There is no further onboarding on the same day.
    await (await openInNovember()).find("[data-test-id=promopopup-CloseButton]");
    // The first window stays without the promotion even though its onboarding is closed, while the
    // second window, which had none, shows it.
    expect(await anna.textOf("[data-test-id=promopopup-CloseButton]")).toBeUndefined();
    await expect.poll(() => metricsOf("later")).toHaveLength(1);
  });

  test.each<ServiceFault>(["returns an error", "doesn't respond", "returns malformed data"])(
    "don't disturb the user if their service %s",
    async (fault) => {
      // Set before the document is opened, because the request is sent while the page loads.
      services.fault = fault;
      const anna = await open();
      await anna.clickAt("Стороны|");
      await anna.type(" договора");
      // Typing continues after a request has reached the faulty service, so the text also covers
      // the time after the fault.
      await expect.poll(() => services.requests.length).toBeGreaterThan(0);
      await anna.type(" и");
      expect(await anna.text()).toContain("Стороны договора и");
      expect(await anna.textOf(`${DIALOG}, [role=alert]`)).toBeUndefined();
    },
  );

  test("aren't loaded if the server doesn't offer them", async () => {
    const modules = await findServerModules(await open({}));
    // Makes sure that the list of modules was really collected. The next expectation would also
    // hold for an empty list.
    expect(modules).toContainEqual(expect.stringContaining("served/session/"));
    expect(modules).not.toContainEqual(expect.stringContaining("promotions/"));
  });

  test("don't send the address of the document, and only use known paths of their services", async () => {
    const { selection } = services.settings;
    const illustration = { light: { "1x": `${selection}/picture.png` } };
    const rightButton = { isInUse: true, isMarvaneLink: true };
    // The name contains a path step. It must arrive encoded, as `promo_..%2Fx_showCount`, instead
    // of leading to another path of the service.
    services.select(example("popup", { name: "../x", pictureNames: [], illustration, rightButton }));
    const anna = await open();
    await anna.click("[data-test-id=promopopup-ActionButton]");
    // The timer makes the error an uncaught one of the page instead of a failure of `evaluate`.
    // Its message holds the full address, so a report that copied it would reveal the token.
    await anna.evaluate(`void setTimeout(() => { throw new Error("at " + location.href) })`);
    // Relative addresses are resolved against the service's own. Queries are dropped and repeated
    // paths collapse in the set.
    const paths = () => new Set(services.requests.map(({ url }) => new URL(url, selection).pathname));
    await expect.poll(() => services.bodiesOf("/clicks").join()).toContain("path=690.2361");
    await expect.poll(paths).toContain("/premium-plans");
    await expect.poll(paths).toContain("/picture.png");
    await expect.poll(paths).toContain("/v1/promo-data/promo_..%2Fx_showCount");
    const token = await anna.evaluate<string>(`new URLSearchParams(location.search).get("token")`);
    // Guards the next expectation, which says little if the token is very short.
    expect(token.length).toBeGreaterThan(5);
    // Decoded first, so that a token in percent encoding would be found too.
    expect(decodeURIComponent(JSON.stringify(services.requests))).not.toContain(token);
    // Compares the unknown paths with an empty list, so that a failure names them.
    expect(
      [...paths()].filter((path) => !/^\/(v1\/|clicks\/click|premium-plans|picture\.png|favicon)/.test(path)),
    ).toEqual([]);
  });
});
