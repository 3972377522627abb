// @vitest-environment happy-dom
import { layOut, paragraph, section } from "@zorvy/mapper/testing";
import { expect, test, vi } from "vitest";
import { PagePortal } from "./PagePortal.ts";
import { viewSettings } from "./ViewSettings.ts";

test("a page on the screen is repainted after formatting marks are switched on", async () => {
  const { pages } = await layOut(paragraph("a") + section(10, 2));
  const fillText = vi.fn();
  const measureText = () => ({ width: 0 });
  // Members other than these two read as functions that do nothing, so painting can call them
  // freely.
  const canvas = new Proxy(
    { fillText, measureText },
    { get: (target, name) => Reflect.get(target, name) ?? (() => {}) },
  );
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(canvas as never);
  const portal = new PagePortal(() => {});
  portal.ensureInit();
  portal.show(pages[0]!, { x: 0, y: 0 }, 1, 1);
  portal.draw();
  // The first painting read this setting, so the change clears the painted page. Otherwise the
  // second `draw` would return early, because the page is the same.
  viewSettings.showNonPrintable = true;
  portal.draw();
  portal.destroy();
  // The first painting gives "a", the second "a" and its mark.
  expect(fillText.mock.calls.map(([text]) => text)).toEqual(["a", "a", "¶"]);
});
