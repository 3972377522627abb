/*
 * Checks the texts for time spans, the platform derived from a project name, and the paths that a
 * promotion reports.
 */
import { expect, it } from "vitest";
import { formatInterval } from "./formatInterval.ts";
import { getPlatformByProject } from "./getPlatformByProject.ts";
import { MetricsLogger } from "./MetricsLogger.ts";

// The first number is 86,400,000 + 3,600,000 + 60,000 + 1,000 + 1. Exactly one minute is still
// written in seconds, and zero gives an empty text.
it.each([
  [90_061_001, "1d,1h,1m,1s,1ms"],
  [60_000, "60s"],
  [1000, "1000ms"],
  [0, ""],
])("humanReadableInterval formats %i ms as “%s”", (milliseconds, text) => {
  expect(formatInterval(milliseconds)).toBe(text);
});

it('projects for touch screens have the platform "touch"', () => {
  expect(["postivaTouch", "stowlyDesktop", ""].map(getPlatformByProject)).toEqual(["touch", "desktop", "desktop"]);
});

it("each event of a promotion is reported with its step, unless the modifiers include one", () => {
  const paths: string[] = [];
  // The first three members are the same for each event of a format and are cut off here.
  const log = (format: "popup" | "multistepPopup") =>
    new MetricsLogger((...path) => void paths.push(path.slice(3).join()), format, "a", { hasSubscription: false });
  // A popup has no steps, so the 2 is ignored.
  log("popup").logPromoCancelButtonClick(["wide"], 2);
  log("popup").logPromoSecondarylButtonClick(2);
  log("multistepPopup").logPromoCloseEvent(["step 3"]);
  log("multistepPopup").logPromoClickEvent(["wide"], 2);
  expect(paths).toEqual([
    "wide,Cancel button,Click,Free",
    "Secondary button,Click,Free",
    "step 3,Close,Free",
    "step 2,wide,Click,Free",
  ]);
});
