// @vitest-environment happy-dom
import { floatingPicture, layOut, paragraph, section } from "@zorvy/mapper/testing";
import { expect, test, vi } from "vitest";
import { OverhangingPictures } from "./OverhangingPictures.ts";

const none = "<wp:wrapNone/>";

test.each([
  ["over one edge", { x: -50, width: 60, wrap: none }, [-50, 250]],
  ["over more than a page on both sides", { x: -900, width: 2000, wrap: none }, [-200, 600]],
  ["inside its page", { x: 20, width: 60, wrap: none }, undefined],
])(
  "the part of a picture %s that is beside the page is displayed up to the maximum width",
  async (_, options, expected) => {
    // Each property of this context is a function that returns the same object, which is enough
    // for painting because the test checks the canvas's style alone.
    const context = new Proxy({}, { get: () => () => ({ a: 1, b: 0 }) });
    vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(context as never);
    const picture = floatingPicture({ ...options, xFrom: "page", yFrom: "page" });
    const { pages } = await layOut(paragraph(picture) + section(14.875, 5));
    const sheet = document.createElement("div");
    new OverhangingPictures(sheet).paint(pages[0]!, 1);
    const { left, width } = sheet.querySelector("canvas")?.style ?? {};
    // The styles are percentages of a page 200 pixels wide, so doubling them gives pixels. The
    // second picture extends 900 pixels beyond both edges; each side is limited to 200, which
    // makes the canvas 600 wide.
    expect(left && [left, width].map((share) => Math.round(2 * Number.parseFloat(share!)))).toEqual(expected);
  },
);
