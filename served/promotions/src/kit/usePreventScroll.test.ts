// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { lockScroll } from "./usePreventScroll.ts";

it("an element stays locked until the last lock is released, and then has its original style", () => {
  const { style } = document.body;
  style.cssText = "padding-right: 10px; overflow: auto";
  // Both locks share one entry with a count of 2. The padding stays 10px because no scroll bar
  // width is added to it.
  const unlock = [lockScroll(document.body), lockScroll(document.body)];
  expect([style.overflow, style.paddingRight]).toEqual(["hidden", "10px"]);
  // The count falls to 1, so nothing is restored yet.
  unlock[0]!();
  expect(style.overflow).toBe("hidden");
  unlock[1]!();
  expect([style.overflow, style.paddingRight]).toEqual(["auto", "10px"]);
});
