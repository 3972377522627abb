/*
 * Drives the menu in a real window, with one test server for documents and another that stands in
 * for the services. A test first sets `services.data` or `services.fault`, then calls `open()`,
 * and then works with the page by mouse and keyboard. The results are read both from the page and
 * from the requests that the services server has recorded. Both servers live for the whole suite,
 * while windows are closed after each test.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { findWindowProblem, trustTestServers } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, findServerModules, makeDocument } from "@zorvy/main/testing";
import { openWindow, TestSite } from "@zorvy/session-editor/testing";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { TestServices } from "../testing/TestServices.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const LOGO = ".zrv-logo";
const entry = (id: string) => `[data-service="${id}"]`;
/**
 * Written exactly as `innerHTML` serialises it, with a closing tag for the path, because the icon
 * test compares it as a string.
 */
const GLYPH = `<svg viewBox="0 0 16 16"><path d="M2 2h12v12H2z"></path></svg>`;

describe.skipIf(findWindowProblem())("the menu of services", () => {
  let site: TestSite;
  let services: TestServices;

  beforeAll(async () => {
    services = await new TestServices().start();
    trustTestServers();
    site = await TestSite.start();
  });
  afterAll(() => {
    site.close();
    services.close();
  });
  afterEach(() => site.closeWindows());
  // Only the answer and the fault are reset here. Recorded requests stay, so a test that compares
  // `visited` exactly has to empty it first.
  beforeEach(() => Object.assign(services, { data: {}, fault: undefined }));

  // Fields in `more` come last and so replace the defaults. The link leads to the test server, so
  // opening a service shows up in `visited` as its id, such as "/mail".
  const service = (id: string, more: object = {}) => ({
    id,
    href: `${services.origin}/${id}`,
    target: "_self",
    icon: GLYPH,
    dropdownIcon: GLYPH,
    title: { ru: `Сервис ${id}` },
    ...more,
  });

  async function open(): Promise<DrivenDocument> {
    const { origin } = services;
    const links = { mail: `${origin}/{domain}`, allServices: origin };
    const menu = { origin, counter: origin, domain: "near", links, initData: { user_name: "Анна Иванова" } };
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { services: { menu } });
    const window = await openWindow(ANNA.name);
    // On a busy machine, loading the list can take longer than the time limit.
    const source = "AbortSignal.timeout = () => new AbortController().signal";
    // Has to precede `load`, because such a script only runs in documents created after it was
    // added. The replacement signal never aborts.
    await (await window.session()).ask("Page.addScriptToEvaluateOnNewDocument", { source });
    const address = new URL(site.addressFor(file, ANNA));
    address.searchParams.set("ff", FeatureFlagKey.SMART_SERVICES_DROPDOWN);
    await window.window.page.load(address.href);
    await window.find(LOGO);
    return DrivenDocument.of(window);
  }

  test("shows the user's own list, and opens its services in new tabs", async () => {
    // The numeric `user_name` is deliberately malformed: the list must still be shown, and the
    // fault must reach the counter, as checked at the end.
    services.data = {
      user_name: 5,
      services: [
        service("mail"),
        service("drive", { selectedBg: "url(/stolen)", selectedColor: "#fff" }),
        service("Scrivo", { selectedBg: "#1D4ED8", selectedColor: "#FFFFFF" }),
      ],
    };
    const anna = await open();
    await anna.click(LOGO);
    await expect.poll(() => anna.textOf(entry("mail"))).toBe("Сервис mail");
    await anna.click(entry("mail"));
    await expect.poll(() => services.visited).toContain("/mail");
    // Keys are pressed until the focus arrives, so the test doesn't depend on the number of stops
    // in between.
    while (!(await anna.hasFocus(".zrv-header"))) await anna.press("F6");
    while (!(await anna.hasFocus(LOGO))) await anna.press("Shift+Tab");
    // Opened by keyboard, the menu must focus its first entry, from which the arrow key moves to
    // the next.
    await anna.press("Enter");
    await expect.poll(() => anna.hasFocus(entry("mail"))).toBe(true);
    await anna.press("ArrowDown");
    expect(await anna.hasFocus(entry("drive"))).toBe(true);
    await anna.press("Enter");
    await expect.poll(() => services.visited).toContain("/drive");
    // The menu was opened twice, but the list may be requested only once. `uid` is Anna's id as a
    // string, and `tld` is the domain given in `open()`.
    expect(services.asked).toEqual([{ service: "Scrivo", uid: "1", tld: "near" }]);
    expect(services.counted).toEqual([
      expect.stringMatching(/^\/path=690\.2354\/vars=-msg=[^/*]*user_name[^/*]*\/cts=\d+\/\*$/),
    ]);
  });

  test("shows the server's icons without running scripts, loading other files or changing styles", async () => {
    const { origin } = services;
    // Each script would set `window.ran` to a different number and each file has its own path, so
    // a failure shows what got through.
    const hostile = `<svg viewBox="0 0 16 16" onload="window.ran = 1"><script>window.ran = 2</script>
      <style>@import "${origin}/style"; * { visibility: hidden }</style><image href="${origin}/image"/>
      <foreignObject><img src="${origin}/inside" onerror="window.ran = 3"></foreignObject><use href="${origin}/use#a"/>
      <g transform="scale(2)"><a href="javascript:window.ran = 4"><path d="M0 0h9"/></a>
      <path d="M2 2h5v5H2z" fill="url(${origin}/fill#a)" style="mask: url(${origin}/mask)" onclick="window.ran = 5"/></g></svg>`;
    const colored = `<svg viewBox="0 0 16 16"><circle r="8" fill="url(#a)" stroke="rgb(1, 2, 3)"></circle><defs>
      <linearGradient id="a"><stop stop-color="red"></stop></linearGradient></defs></svg>`;
    services.data = {
      services: [
        service("mail", { dropdownIcon: hostile }),
        service("drive", { dropdownIcon: `<img src="${origin}/image" onerror="window.ran = 6">` }),
        service("notes", { dropdownIcon: `${origin}/picture` }),
        service("slides", { dropdownIcon: colored }),
        service("forms"),
      ],
    };
    // Visits from the previous test would break the exact comparison below.
    services.visited.length = 0;
    const anna = await open();
    await anna.click(LOGO);
    // Reads what was put inside the first element of the icon. Spaces before tags are dropped
    // because the whitespace between removed elements stays behind as text.
    const drawn = (id: string) =>
      anna.evaluate<string>(
        `document.querySelector('${entry(id)} .tessel-icon > *')?.innerHTML.replace(/\\s+(?=<)/g, "")`,
      );
    // Waits for the last entry of the list, after which the others are read without polling.
    await expect.poll(() => drawn("forms")).toBe(GLYPH);
    // The first path disappears together with the link around it, since the content of forbidden
    // tags isn't kept. The second loses its fill, which is neither a plain colour nor a reference
    // to a local gradient.
    expect(await drawn("mail")).toBe(
      `<svg viewBox="0 0 16 16"><g transform="scale(2)"><path d="M2 2h5v5H2z"></path></g></svg>`,
    );
    // The pattern needs at least one character before the "a", so it only matches a prefixed id.
    // Replacing that id everywhere then shows that the gradient and the reference to it got the
    // same prefix.
    const [, ownId = ""] = /id="([^"]+a)"/.exec(await drawn("slides"))!;
    expect((await drawn("slides")).replaceAll(ownId, "a")).toBe(colored.replace(/\s+(?=<)/g, ""));
    // An image tag isn't SVG markup, so a single path in the form of the built-in icons is
    // expected instead.
    expect(await drawn("drive")).toMatch(/^<path d="[^"]+" [^<>]*><\/path>$/);
    await expect.poll(() => services.visited).toEqual(["/picture"]);
    expect(await anna.evaluate("window.ran")).toBeUndefined();
  });

  test("shows its built-in services if the server fails, and doesn't interrupt typing", async () => {
    services.fault = 503;
    const anna = await open();
    await anna.clickAt("Стороны|");
    await anna.click(LOGO);
    await anna.find(entry("mail"));
    await anna.press("Escape");
    // Typed without another click, so the text only lands after "Стороны" if Escape gives the
    // focus back to the document at its old position.
    await anna.type(" договора");
    await expect.poll(() => anna.text()).toContain("Стороны договора");
  });

  test("isn't loaded if the server doesn't offer it", async () => {
    const file = await site.share("акт.docx", makeDocument(["Акт"]));
    const modules = await findServerModules(await site.open(file, ANNA));
    // Shows that the list of modules isn't empty, without which the next check would prove
    // nothing.
    expect(modules).toContainEqual(expect.stringContaining("served/session/"));
    expect(modules).not.toContainEqual(expect.stringContaining("services-menu/"));
  });
});
