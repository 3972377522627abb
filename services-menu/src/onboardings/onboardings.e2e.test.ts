/*
 * Drives real windows against a test site to check that news is announced without disturbing the
 * user. The first test opens the same document twice as one user, with the clock set to a
 * campaign, and expects the popover in the first window but not in the second. The other test
 * looks for a badge in a workbook's menu.
 */
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, DrivenWorkbook, makeDocument, makeFormattedWorkbook } from "@zorvy/main/testing";
import { openWindow, TestSite } from "@zorvy/session-editor/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const POPOVER = "[data-testid=onboarding]";
const services = { onboardings: {} };

/** Turns a page's clock back to the time of a campaign. */
const inNovember = `{
  const [Real, offset] = [Date, Date.now() - Date.UTC(2026, 10, 20, 12)];
  Date = class extends Real {
    constructor(...parts) {
      super(...(parts.length ? parts : [Date.now()]));
    }
    static now() {
      return Real.now() - offset;
    }
  };
}`;

describe.skipIf(whyNoWindows())("what is new", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  test("is explained once, without taking a key from who writes", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), { services });
    const open = async () => {
      const window = await openWindow(ANNA.name);
      // Registered before the page is loaded, so that the page's own scripts already find the
      // changed clock.
      await (await window.session()).ask("Page.addScriptToEvaluateOnNewDocument", { source: inNovember });
      await window.window.page.load(site.addressFor(file, ANNA));
      return DrivenDocument.of(window);
    };
    const anna = await open();
    await anna.find(POPOVER);
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    expect(await anna.text()).toContain("Стороны договора");
    await anna.press("F6");
    // Until F6 is pressed, typed text goes to the document although the popover is open. After
    // Escape, typing works without another click, which shows that the focus went back to the
    // text.
    expect(await anna.hasFocus(POPOVER)).toBe(true);
    await anna.press("Escape");
    await anna.type(" и");
    await expect.poll(() => anna.text()).toContain("Стороны договора и");
    const again = await open();
    // Typing needs a working editor, so the missing popover isn't just a page that is still
    // loading.
    await again.type("1");
    expect(await again.textOf(POPOVER)).toBeUndefined();
  });

  test("has a badge in its menu", async () => {
    const file = await site.share("бюджет.xlsx", await makeFormattedWorkbook(20, 5), { services });
    const anna = await DrivenWorkbook.of(await site.open(file, ANNA));
    await anna.click("[data-menu=format]");
    await expect.poll(() => anna.textOf("[data-action=ConditionalFormatting] .tessel-badge")).toBe("Новое");
  });
});
