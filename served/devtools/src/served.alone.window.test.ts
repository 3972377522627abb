/*
 * Drives the developer tools in real windows, with one test site and one set of promotion services
 * for the whole suite. A test shares its own document, opens it as a user and works through
 * `ToolsPanel`, then looks at the page or at what the server received. Effects arrive some time
 * after a click, so most checks poll. Windows are closed after each test, while the site and the
 * services stay open until the end.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { ToolsPanel } from "@zorvy/devtools/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { TestPromoServices } from "@zorvy/promotions/testing";
import { TestHost, TestSite } from "@zorvy/session-editor/testing";
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";

const ANNA = { id: 1, name: "Анна", canEdit: true };

// The tests are skipped where `findWindowProblem` reports a reason why windows can't be used.
describe.skipIf(findWindowProblem())("the developer tools of a web page", () => {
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
  afterEach(() => site.closeWindows());

  test("can delay edits until they are sent manually, and upload a copy of the document", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { devtools: true });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const panel = await ToolsPanel.open(anna);
    const unsent = () => anna.textOf(".zrv-devtools-plugins [role=status]");
    await panel.click("Command Backend");
    // Makes the delay infinite, so from here on only the "Send" button sends edits.
    await panel.click("Manual sending");
    // While the web page is catching up, edits may still be sent.
    await expect.poll(unsent).toBe("Unsent: 0");
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    // The edit has to be counted as unsent first. Otherwise the empty list of bundles below could
    // just mean that the typing hadn't arrived yet.
    await expect.poll(unsent).toMatch(/^Unsent: [1-9]/);
    // Longer than the default delay for sending.
    await new Promise((resolve) => setTimeout(resolve, 500));
    // With the default delay of 100 ms, the text would have reached the server by now.
    expect(file.document.bundles).toEqual([]);
    await panel.click("Send");
    // The count falls to 0 when nothing is unconfirmed, so the bundles can then be read without
    // polling.
    await expect.poll(unsent).toBe("Unsent: 0");
    expect(JSON.stringify(file.document.bundles)).toContain("договора");

    await anna.clickAt("договора|");
    await anna.type("!");
    // The second click switches the plugin off while "!" is still held back. Its cleanup restores
    // the usual delay and schedules sending, so the edit must arrive without "Send".
    await panel.click("Command Backend");
    await expect.poll(() => JSON.stringify(file.document.bundles)).toContain("!");

    await panel.click("Get download url");
    const copy = await anna.waitFor<string>(`document.querySelector(".zrv-devtools-plugins a")?.href`);
    expect(copy).toContain("uploadToken");
  });

  test("can select the version of the promotions, and restore the previous one", async () => {
    const options = { devtools: true, promotions: services.settings };
    const file = await site.share("смета.docx", makeDocument(["Стороны"]), options);
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    // Lists the versions of all requests so far, so the checks below also cover their order and
    // number.
    const versions = () => services.bodiesOf("/v1/promos/select").map((body) => JSON.parse(body).cellaroVersion);
    await expect.poll(versions).toEqual(["prod"]);
    const panel = await ToolsPanel.open(anna);
    await panel.click("Flyerbox");
    await panel.click("test");
    // Choosing "test" changes only the form. The second request follows from "Apply".
    await panel.click("Apply");
    await expect.poll(versions).toEqual(["prod", "test"]);
    // Switching the plugin off applies the initial parameters again, hence the third request with
    // "prod".
    await panel.click("Flyerbox");
    await expect.poll(versions).toEqual(["prod", "test", "prod"]);
  });

  test("can change the state and permissions without losing edits", async () => {
    const file = await site.share("план.docx", makeDocument(["План"]), { devtools: true });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    /** Returns the typed text from all bundles on the server, however it was split. */
    const written = () =>
      Array.from(JSON.stringify(file.document.bundles).matchAll(/,\d+,"([^"]*)"\]/g), ([, text]) => text).join("");
    const panel = await ToolsPanel.open(anna);
    await panel.show("core.appState");
    await panel.click("locked");
    await anna.clickAt("План|");
    await anna.type(" работ");
    await panel.show("devtools.plugins");
    // The text typed after "locked" has to reach the server once this tab is switched off.
    await panel.click("App State Tab");
    await expect.poll(written).toBe(" работ");

    await anna.clickAt("работ|");
    await anna.type(" на год");
    await panel.click("View only");
    await anna.waitFor(`devtools.mode.current === "View"`);
    // `setRights` waits until no edits are unconfirmed before it takes the permissions away. So
    // the text must be complete as soon as the mode is "View", and this check doesn't poll.
    expect(written()).toBe(" работ на год");
    await panel.click("Full access");
    await panel.click("Edit");
    await anna.waitFor(`devtools.mode.current === "Edit"`);
    await anna.clickAt("год|");
    await anna.type(".");
    // Comparing the whole text shows that no edit was lost or written twice on the way.
    await expect.poll(written).toBe(" работ на год.");
  });

  test("show whether the user is a guest", async () => {
    const file = await site.share("гость.docx", makeDocument(["Гость"]), { devtools: true });
    const guest = await DrivenDocument.of(await site.open(file, { ...ANNA, id: 2, isGuest: true }));
    const panel = await ToolsPanel.open(guest);
    await panel.show("core.appState");
    await expect.poll(() => panel.isOn("Anonymous user")).toBe(true);
    await panel.click("Anonymous user");
    await expect.poll(() => panel.isOn("Anonymous user")).toBe(false);
  });

  test("can show an onboarding again", async () => {
    // An empty object is enough to load the lists, because the plugins only test whether
    // `onboardings` is set.
    const options = { devtools: true, services: { onboardings: {} } };
    const file = await site.share("новое.docx", makeDocument(["Новое"]), options);
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const panel = await ToolsPanel.open(anna);
    await panel.show("core.onboardings");
    // Rows are sorted only by whether they have expired. Marking one as shown therefore leaves it
    // in last place, and only its `data-shown` changes.
    const row = (isShown: boolean) => `.zrv-devtools-onboardings tr[data-shown="${isShown}"]:last-child`;
    await anna.click(`${row(false)} [aria-label="Mark as shown"]`);
    await anna.click(`${row(true)} [aria-label="Set shown date to yesterday 00:00"]`);
    // The date ends the row's text because the cell after it has only icon buttons.
    await expect.poll(() => anna.textOf(row(true))).toMatch(/ 00:00:00$/);
    await anna.click(`${row(true)} [aria-label="Reset this flag"]`);
    await anna.find(row(false));

    const all = ".zrv-devtools-page .zrv-devtools-actions button:first-child";
    await anna.click(all);
    // The web page is reloading.
    await expect.poll(() => anna.textOf(all).catch(() => undefined)).toBe("Force enable onboardings");
    // The third cell is "Enabled", which shows "✗" for all flags while onboardings are switched
    // off.
    expect(await anna.textOf(`${row(false)} td:nth-child(3)`)).toBe("✗");
  });

  test("can open a document in the viewer", async () => {
    const host = await TestHost.start(site);
    const redirect = (host.answers.handleRedirectToPagora = vi.fn());
    // The host has another origin than the site but uses the same port, which is known only after
    // the site has started.
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    const options = { devtools: true, profile: "viewer", hostOrigins } as const;
    const window = await host.open(await site.share("акт.docx", makeDocument(["Стороны"]), options), ANNA);
    const panel = await ToolsPanel.open(window);
    await panel.click("Old Pagora");
    // Expects exactly one call, without arguments.
    await expect.poll(() => redirect.mock.calls).toEqual([[]]);
  });
});
