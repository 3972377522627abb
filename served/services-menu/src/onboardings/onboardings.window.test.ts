/*
 * Checks onboardings in real windows, with the keyboard focus, the menus and the page of a host
 * around the editor. Each test shares a file whose settings include `onboardings`, opens it as a
 * user and looks for the popover or the badge. One site serves all tests, so what a user has
 * already seen, and cookies, can carry over from one test to the next.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, DrivenWorkbook, makeDocument, makeFormattedWorkbook } from "@zorvy/main/testing";
import {
  FramedDocument,
  FramedWorkbook,
  openWindow,
  type SharedFile,
  TestHost,
  TestSite,
} from "@zorvy/session-editor/testing";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { setDateScript } from "../testing/setDateScript.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const POPOVER = "[data-testid=onboarding]";
/**
 * An empty object is enough, because a service counts as offered if its setting isn't undefined.
 */
const services = { onboardings: {} };

// Any problem that is found skips the whole group instead of failing it.
describe.skipIf(findWindowProblem())("an onboarding", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());
  afterEach(() => site.closeWindows());

  // Opens the file in a new window whose clock is set to noon UTC on the given day of November
  // 2026.
  const open = async (file: SharedFile, day: number) => {
    const window = await openWindow(ANNA.name);
    // This must come before the page is loaded, since the script runs only in documents that are
    // created after the command.
    await (await window.session()).ask("Page.addScriptToEvaluateOnNewDocument", { source: setDateScript(day) });
    await window.window.page.load(site.addressFor(file, ANNA));
    return DrivenDocument.of(window);
  };

  test("is shown once, without interrupting typing", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { services });
    // On 20 November both WHATS_NEW entries are still valid, so the one with priority 20, about
    // text wrap, is expected.
    const anna = await open(file, 20);
    await anna.find(POPOVER);
    // The popover is already open at this point. That the typed text reaches the document shows
    // that the popover didn't take the focus.
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    expect(await anna.text()).toContain("Стороны договора");

    await anna.press("Mod+KeyK");
    await expect.poll(() => anna.textOf(POPOVER)).toBeUndefined();
    // This Escape closes what the shortcut has opened, and not the onboarding, which has to come
    // back afterwards.
    await anna.press("Escape");
    await expect.poll(() => anna.textOf(POPOVER)).toContain("обтекает");
    // F6 moves the focus into the popover, and only then does Escape close it. The text typed next
    // continues at the old position, so the focus has returned to the document.
    await anna.press("F6");
    expect(await anna.hasFocus(POPOVER)).toBe(true);
    await anna.press("Escape");
    await anna.type(" и");
    await expect.poll(() => anna.text()).toContain("Стороны договора и");

    const again = await open(file, 20);
    // Typing first makes sure that the editor works by now; otherwise the popover could be missing
    // just because the page is still loading.
    await again.type("1");
    expect(await again.textOf(POPOVER)).toBeUndefined();
    // A day later it is the turn of the entry with priority 10, which is valid until 26 November.
    const nextDay = await open(file, 21);
    await expect.poll(() => nextDay.textOf(POPOVER)).toContain("Оглавление");
  });

  // The clock isn't set here, so the badge depends on the real date and on the end date in its
  // row, 31/12/2027.
  test("can be a badge in a menu", async () => {
    const file = await site.share("бюджет.xlsx", await makeFormattedWorkbook(20, 5), { services });
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    await anna.click("[data-menu=format]");
    await expect.poll(() => anna.textOf("[data-action=ConditionalFormatting] .tessel-badge")).toBe("Новое");
    await anna.evaluate(`document.cookie = "disable-onboarding=true"`);
    const again = await DrivenWorkbook.of(await site.open(file, ANNA));
    await again.click("[data-menu=format]");
    // Waits until the menu item is there, so that a missing badge isn't merely a menu that hasn't
    // opened.
    await again.find("[data-action=ConditionalFormatting]");
    expect(await again.textOf(".tessel-badge")).toBeUndefined();
    // `max-age=0` deletes the cookie, which would otherwise disable the onboardings in later
    // tests.
    await again.evaluate(`document.cookie = "disable-onboarding=; max-age=0"`);
  });

  test("offers the previous editor, and notifies the host when it is closed", async () => {
    const host = await TestHost.start(site);
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    const file = await site.share("оферта.docx", makeDocument(["Стороны"]), {
      services: { onboardings: { otherEditorLink: "https://old.example/1" } },
      hostOrigins,
    });
    const anna = await FramedDocument.of(await host.open(file, ANNA));
    // The setting arrives from the host after loading and makes the condition of the opt-out
    // onboarding true.
    await anna.evaluateInHost(`frameApi.postSettings({ showOptOutOnboarding: true })`);
    await expect.poll(() => anna.textOf(POPOVER)).toContain("Это новый редактор");
    expect(await anna.textOf(`${POPOVER} a[href="https://old.example/1"]`)).toBe("Вернуться в прежний редактор");
    // Checked before the click, so that the call found afterwards must come from closing.
    expect(host.asked).not.toContain("handleOnboardingClose");
    await anna.click(`${POPOVER} button`);
    await expect.poll(() => host.asked).toContain("handleOnboardingClose");
  });

  test("doesn't react to Escape while a cell is being edited", async () => {
    const host = await TestHost.start(site);
    // Another user than in the previous test, because the onboarding is shown only once.
    const boris = { ...ANNA, id: 2, name: "Борис" };
    const hostOrigins = [`http://user2.localhost:${new URL(site.server.origin).port}`];
    const file = await site.share("смета.xlsx", await makeFormattedWorkbook(20, 5), { services, hostOrigins });
    const window = await FramedWorkbook.of(await host.open(file, boris));
    await window.evaluateInHost(`frameApi.postSettings({ showOptOutOnboarding: true })`);
    await expect.poll(() => window.textOf("[role=status].zrv-onboarding-title")).toBe("Это новый редактор");
    await window.click(await window.centerOf("H1"));
    await window.type("x");
    // Cancels the edit of H1, so "x" is discarded. The popover has to ignore this key press.
    await window.press("Escape");
    await window.type("y\n");
    await expect.poll(() => window.displayedText("H1")).toBe("y");
    // The popover can take the focus only if it has survived the Escape above.
    await window.press("F6");
    expect(await window.hasFocus(POPOVER)).toBe(true);
    await window.press("Escape");
    await expect.poll(() => window.textOf(POPOVER)).toBeUndefined();
    // Enter had moved the selection from H1 to H2. That "z" arrives there shows that closing the
    // popover returned the focus to the sheet.
    await window.type("z\n");
    await expect.poll(() => window.displayedText("H2")).toBe("z");
  });
});
