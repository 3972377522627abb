/*
 * Checks in a desktop window how open promotions share Escape, outside clicks, the focus and the
 * space. Each test opens its own page with `openPromo` and then works from outside it: strings
 * given to `evaluate` run in the page, where `gallery` adds promotions and records events. The
 * page reacts with a delay, so most outcomes are polled instead of read once.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { openPromo } from "../testing/openPromo.ts";

const tooltip = { format: "tooltip", promo: { name: "tooltip" } } as const;
const TOOLTIP = "[data-test-id=promotooltip]";

describe.skipIf(findWindowProblem())("several open promotions", () => {
  test("are closed one at a time with Escape and clicks outside, the latest first", async () => {
    const window = await openPromo(tooltip);
    const show = async (name: string) => {
      // The heading is awaited as well, so that the next click or key meets a promotion that has
      // been rendered.
      await window.evaluate(`gallery.add({ format: "popup", promo: { name: "${name}", keysetId: "example" } })`);
      await window.find(`[data-promo-name="${name}"] h2`);
    };
    // The list grows during the test, so each expectation repeats the earlier closings and would
    // also reveal an unexpected one.
    const closed = () => window.evaluate(`gallery.events.filter((event) => event.startsWith("close"))`);
    await show("first");
    await window.click(`[data-promo-name="first"] h2`);
    expect(await closed()).toEqual([]);
    await window.click({ x: 5, y: 600 });
    await expect.poll(closed).toEqual(["close / first"]);
    await show("second");
    await window.press("Escape");
    await expect.poll(closed).toEqual(["close / first", "close / second"]);
    // The tooltip was opened first and must outlast both popups: one Escape may close just the
    // latest promotion.
    await window.find(TOOLTIP);
    await window.press("Escape");
    await expect.poll(closed).toEqual(["close / first", "close / second", "close / tooltip"]);
    expect(await window.hasFocus("#document")).toBe(true);
  });

  test("don't lose the focus to a script", async () => {
    const window = await openPromo({ format: "popup" });
    await window.press("Tab");
    const focused = "document.activeElement.dataset.testId";
    const before = await window.evaluate(focused);
    expect(before).toMatch(/^promopopup-/);
    await window.evaluate(`document.getElementById("document").focus()`);
    // Polled because the focus trap waits a frame before it moves the focus back.
    await expect.poll(() => window.evaluate(focused)).toBe(before);
    await window.press("Escape");
    await expect.poll(() => window.hasFocus("#document")).toBe(true);
  });

  test.each([
    ["", { left: 0, top: 0 }],
    ["", { right: 0, bottom: 0 }],
    ["left", { right: 0, top: 0 }],
    ["top", { left: 0, bottom: 0 }],
  ])("a tooltip with the direction “%s” is placed inside the window", async (direction, corner) => {
    const window = await openPromo({ ...tooltip, promo: { direction } });
    await window.evaluate(
      `Object.assign(document.getElementById("anchor").style, { position: "fixed", ...${JSON.stringify(corner)} })`,
    );
    // `meets` is strict, so boxes that merely touch don't overlap. The tail may miss the anchor by
    // less than 20 pixels: for an anchor from 100 to 150, a tail that starts at 165 passes and one
    // at 175 doesn't.
    const faults = `(() => {
      const [anchor, box, tail] = ["#anchor", "${TOOLTIP}", ".MessageBox-Tail path"].map((part) =>
        document.querySelector(part).getBoundingClientRect());
      const meets = (a, b) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
      const far = 20;
      return {
        isCut: box.left < 0 || box.top < 0 || box.right > innerWidth || box.bottom > innerHeight,
        coversAnchor: meets(box, anchor),
        pointsElsewhere: !meets(tail, { left: anchor.left - far, top: anchor.top - far, right: anchor.right + far, bottom: anchor.bottom + far }),
      };
    })()`;
    await expect
      .poll(() => window.evaluate(faults))
      .toEqual({ isCut: false, coversAnchor: false, pointsElsewhere: false });
  });
});
