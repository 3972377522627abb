/*
 * Opens a top line in a real window with style values that don't belong there, then clicks it
 * twice. It checks the resulting style and height, and the events that each click records in
 * `gallery.events`.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { openPromo } from "../../testing/openPromo.ts";

test.skipIf(findWindowProblem())(
  "a top line opens its link, stays open, and accepts only colours as styles",
  async () => {
    const foreign = "https://example.com/spy.png";
    const promo = {
      background: `url(${foreign})`,
      textColor: "rgb(1, 2, 3);;",
      imageLeftSvg: `${foreign}"), url("${foreign}`,
      imageContainerSize: { widthDesktop: "9000px", heightDesktop: "9000px" },
      iconLeftName: "",
    };
    const window = await openPromo({ format: "topline", promo });
    const { height } = await window.find("[data-test-id=promotopline]");
    // The promotion asks for a side picture 9000px high, which must not stretch the bar.
    expect(height).toBeLessThan(80);
    const style = await window.evaluate<string>(`document.querySelector("[data-test-id=promotopline]").style.cssText`);
    expect(style).toBe("--topline-text-color: rgb(1, 2, 3);");
    // Drops the events recorded while opening, so that the first poll sees only those of its
    // click.
    await window.evaluate("gallery.events.splice(0)");
    for (let clicks = 1; clicks <= 2; clicks++) {
      await window.click(".promo-top-line-link");
      await expect
        .poll(() => window.evaluate("gallery.events.splice(0)"))
        .toEqual([
          "open / https://example.com/plans?from=editor",
          "saveAction / example",
          "metric / Flyerbox / topline / example / Link Button / Click",
        ]);
    }
  },
);
