/*
 * Opens promotions in a real window and checks when the details of the advertisement appear and
 * disappear, with a mouse, the keyboard and touches. The assertions mostly poll, because the page
 * changes some time after the input. The suite is skipped if `findWindowProblem` reports a
 * problem.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

const SIGN = '[data-test-id="promopopup-Disclaimer"] button';
const DETAILS = '[data-test-id="promopopup-Disclaimer-Popup"]';
/**
 * The registration id has to reappear at the end of the expected text.
 */
const promo = { isDisclaimerVisible: true, erid: "2Vtzq" };

describe.skipIf(findWindowProblem())("the label of an advertisement", () => {
  test("shows the details when its icon is hovered or focused", async () => {
    const window = await openPromo({ format: "sideSheet", promo });
    await window.hover(SIGN);
    await expect.poll(() => window.textOf(DETAILS)).toBe("Advertisement. Example Ltd. erid: 2Vtzq");
    // Moves the pointer away first, so that the details can only reappear because of the focus.
    await window.hover("#document");
    await expect.poll(() => window.textOf(DETAILS)).toBeUndefined();
    while (!(await window.hasFocus(SIGN))) await window.press("Tab");
    await window.find(DETAILS);
  });

  test("closes its details with Escape, and not the promotion", async () => {
    const window = await openPromo({ format: "tooltip", promo });
    const isClosed = () => window.evaluate(`gallery.events.includes("close / example")`);
    await window.hover('[data-test-id="promotooltip-Disclaimer"] button');
    const details = () => window.textOf('[data-test-id="promotooltip-Disclaimer-Popup"]');
    await expect.poll(details).toBeDefined();
    await window.press("Escape");
    // The promotion has to survive an Escape pressed while the details are shown. Once they are
    // gone, the same key closes it.
    expect(await isClosed()).toBe(false);
    await window.hover("#document");
    await expect.poll(details).toBeUndefined();
    await window.press("Escape");
    await expect.poll(isClosed).toBe(true);
  });

  test("shows the details when its icon is touched, until the second touch elsewhere", async () => {
    const window = await openPromo({ format: "popup", isTouch: true, promo }, { width: 390, height: 750 });
    // The drawer slides in, so the places to touch are only at rest when it is fully open.
    await window.waitFor(`document.querySelector(".Drawer").style.getPropertyValue("--open-part") === "1"`);
    // The heading is outside the popup and `DETAILS` is the popup itself: both count as elsewhere.
    for (const place of ["h2", DETAILS]) {
      await window.touch(SIGN);
      await window.touch(place);
      await window.find(DETAILS);
      await window.touch(place);
      await expect.poll(() => window.textOf(DETAILS)).toBeUndefined();
    }
    // Two touches on the icon open and close the details, without the tolerance that applies
    // elsewhere.
    await window.touch(SIGN);
    await window.touch(SIGN);
    await expect.poll(() => window.textOf(DETAILS)).toBeUndefined();
    expect(await window.evaluate("gallery.events")).not.toContain("close / example");
  });
});
