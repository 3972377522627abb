// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { measureScrollbarSize } from "./measureScrollbarSize.ts";

afterEach(() => vi.restoreAllMocks());

test("measures how much space scroll bars take, and falls back to 12 pixels if that fails", () => {
  // The stub tells the two boxes apart by `overflow`: the scrolling outer one is 100 wide, the
  // inner one 85, which gives 15. Heights aren't stubbed and both read 0.
  vi.spyOn(HTMLElement.prototype, "offsetWidth", "get").mockImplementation(function (this: HTMLElement) {
    return this.style.overflow === "scroll" ? 100 : 85;
  });
  expect(measureScrollbarSize()).toEqual({ width: 15, height: 0 });
  expect(document.body.childElementCount).toBe(0);

  vi.spyOn(console, "error").mockReturnValue();
  // Failing inside `append` lands in the function's own catch, which logs and returns the
  // fallback.
  const broken = { append: () => expect.fail() } as unknown as HTMLElement;
  expect(measureScrollbarSize(broken)).toEqual({ width: 12, height: 12 });
});
