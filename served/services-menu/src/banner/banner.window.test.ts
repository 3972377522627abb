/*
 * Drives the banner in a real window, from a shared document with a running campaign to a second
 * visit by the same user. It checks that typing goes on around the banner, that the button opens
 * the right address, and that closing is remembered.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { DrivenDocument, makeDocument } from "@zorvy/main/testing";
import { TestSite } from "@zorvy/session-editor/testing";
import { afterAll, beforeAll, describe, expect, test } from "vitest";

const ANNA = { id: 1, name: "Анна", canEdit: true };
const BANNER = "[data-testid=desktop-app-download-banner]";

// The whole group is skipped where no window can be driven.
describe.skipIf(findWindowProblem())("the banner for the desktop application", () => {
  let site: TestSite;

  beforeAll(async () => {
    site = await TestSite.start();
  });
  afterAll(() => site.close());

  test("moves the document down without interrupting typing, and stays hidden after it is closed", async () => {
    const file = await site.share("договор.docx", makeDocument(["Стороны"]), {
      services: { desktopAppUrl: "https://apps.example" },
      staticSettings: { desktopAppBanner: { enabled: true, campaignId: "spring" } },
    });
    const anna = await DrivenDocument.of(await site.open(file, ANNA));
    const banner = await anna.find(BANNER);
    await anna.clickAt("Стороны|");
    await anna.type(" договора");
    expect(await anna.text()).toContain("Стороны договора");
    expect(banner.height).toBeGreaterThan(50);
    // The replacement records its arguments instead of opening a tab, so the test can compare the
    // address and the window features.
    await anna.evaluate("window.open = (...words) => void (window.opened = words)");
    await anna.click(`${BANNER} .tessel-alert-actions button`);
    await expect
      .poll(() => anna.evaluate("window.opened"))
      .toEqual([
        "https://apps.example/scrivo/desktop/?from=lumoko_scrivo_editor_loyality",
        "_blank",
        "noopener,noreferrer",
      ]);
    await anna.click(`${BANNER} .tessel-icon-button`);
    // Nothing is clicked in the document beforehand, so this text arrives only if the banner's
    // buttons haven't taken the caret away from it.
    await anna.type(" и");
    await expect.poll(() => anna.text()).toContain("Стороны договора и");
    // Opening the file again as the same user shows that the dismissal was stored rather than kept
    // in the first page.
    const again = await site.open(file, ANNA);
    expect(await again.textOf(BANNER)).toBeUndefined();
  });
});
