// @vitest-environment happy-dom
import type { PageLayout } from "@zorvy/mapper";
import { observable } from "@zorvy/signals";
import { expect, test } from "vitest";
import { overlayLayers } from "./OverlayLayer.ts";
import { PageOverlay } from "./PageOverlay.ts";

test("a layer that moves isn't painted again, and is aligned to device pixels", () => {
  const element = document.createElement("div");
  const page = { width: 100, height: 100 } as PageLayout;
  const x = observable.box(10.2);
  // The width is one device pixel at zoom 1.5.
  const caret = { y: 20.4, width: 1 / 1.5, height: 10, kind: "fill", color: "#000" } as const;
  overlayLayers.add({ name: "caret", zIndex: 1, moves: true, shapesOn: () => [{ ...caret, x: x.get() }] });
  const overlay = new PageOverlay({ element, page, index: 0, zoom: 1.5 }, () => {});
  const appearance = () => {
    overlay.draw();
    const [surface] = element.children as unknown as SVGSVGElement[];
    return [surface!.style.translate, surface!.firstElementChild!.getAttribute("d")];
  };
  const [place, path] = appearance();
  // The position is rounded after zooming: 10.2 becomes 15.3 and then 15, and 20.4 becomes 30.6
  // and then 31. Moving x to 17.9 gives 26.85, so 27, while the path must stay the same.
  expect(place).toBe("15px 31px");
  x.set(17.9);
  expect(appearance()).toEqual(["27px 31px", path]);
  overlay.destroy();
});
