/*
 * Opens a promotion in each listed format, light and then dark, and runs axe inside its window.
 * The strings below are evaluated there, so they can't use variables of this module.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import axe from "axe-core";
import { describe, expect, test } from "vitest";
import type { PromoFormat } from "../records/Promo.ts";
import { openPromo } from "../testing/openPromo.ts";

const FORMATS: readonly { format: PromoFormat; isTouch?: boolean; hasForm?: boolean }[] = [
  { format: "popup", hasForm: true },
  { format: "cornerPopup", hasForm: true },
  { format: "multistepPopup" },
  { format: "fullscreen" },
  { format: "sideSheet", hasForm: true },
  { format: "tooltip" },
  { format: "topline" },
  { format: "popup", isTouch: true },
  { format: "fullscreen", isTouch: true, hasForm: true },
  { format: "multistepFullscreen", isTouch: true },
];

/**
 * Colours are measured as they are at that moment, so a fade in progress could be reported as poor
 * contrast.
 */
const IS_STILL = `document.getAnimations().every(({ playState }) => playState !== "running")`;

/** Excludes the focus guards of dialogs: they only pass on the focus, which the check doesn't recognise. */
const FAULTS = `(async () => {
  const { violations } = await axe.run({ exclude: "[data-base-ui-focus-guard]" }, { resultTypes: ["violations"] });
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => id + ": " + html));
})()`;

// Skipped as a whole if `findWindowProblem` returns a problem.
describe.skipIf(findWindowProblem())("promotions have no serious accessibility violations", () => {
  test.each(FORMATS)("in the format $format (touch: $isTouch)", async (shown) => {
    for (const isDark of [false, true]) {
      const promo = { isDisclaimerVisible: true, erid: "2Vtzq" };
      const window = await openPromo({ ...shown, isDark, promo }, shown.isTouch ? { width: 390, height: 750 } : {});
      await window.find("[data-test-id^=promo]");
      await window.waitFor(IS_STILL);
      // Defines the `axe` that `FAULTS` calls, so it has to be evaluated first.
      await window.evaluate(axe.source);
      // A soft expectation lets the dark theme be checked even if the light one fails.
      expect.soft(await window.evaluate(FAULTS), isDark ? "dark" : "light").toEqual([]);
    }
  });
});
