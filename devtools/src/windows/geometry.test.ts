/*
 * Checks the pure geometry of floating windows with plain numbers, so no DOM is needed. The
 * placement, page and docking cases share one page and config, while resizing starts from a
 * rectangle of its own.
 */
import { describe, expect, it, test } from "vitest";
import type { Edge, WindowConfig } from "../host/Plugin.ts";
import { dockingEdgeAt, initialRect, keepInPage, type ResizeGrip, resizeRect } from "./geometry.ts";

const page = { width: 1000, height: 600 };
const config: WindowConfig = { defaultSize: { width: 400, height: 300 }, minWidth: 300, minHeight: 200 };
const numbers = ({ x, y, width, height }: ReturnType<typeof initialRect>) => [x, y, width, height];

// The page leaves 600 by 300 pixels free: half of that centers the window, and a corner keeps 16
// pixels of margin, as in 600 - 16 = 584.
test.each([
  [undefined, [300, 150]],
  ["top-left", [16, 16]],
  ["bottom-right", [584, 284]],
] as const)("a window is first placed where its plugin wants it (%s)", (defaultPlacement, place) => {
  expect(numbers(initialRect({ ...config, defaultPlacement }, page))).toEqual([...place, 400, 300]);
});

// The lower right limit is the page size less the 48 pixels that stay visible: 1000 - 48 = 952.
test.each([
  ["inside the page isn't moved", [10, 20, 400, 300], [10, 20, 400, 300]],
  ["beyond the upper left corner is moved back into the page", [-50, -50, 400, 300], [0, 0, 400, 300]],
  ["beyond the lower right corner is moved until a part is visible", [5000, 5000, 400, 300], [952, 552, 400, 300]],
  ["that is too small gets the minimum size", [0, 0, 10, 10], [0, 0, 300, 200]],
  ["that is larger than the page gets the initial position and size", [0, 0, 3000, 300], [300, 150, 400, 300]],
])("a window %s", (_, [x, y, width, height], expected) => {
  expect(numbers(keepInPage({ x: x!, y: y!, width: width!, height: height! }, page, config))).toEqual(expected);
});

describe("docking", () => {
  const all: Edge[] = ["left", "right", "top", "bottom"];

  it("happens near an allowed edge", () => {
    // The limit of 56 pixels is inclusive, and in a corner left wins over top because it is tried
    // first.
    const places: [number, number][] = [
      [56, 300],
      [57, 300],
      [944, 300],
      [500, 0],
      [500, 590],
      [10, 10],
    ];
    expect(places.map(([x, y]) => dockingEdgeAt(x, y, page, all))).toEqual([
      "left",
      undefined,
      "right",
      "top",
      "bottom",
      "left",
    ]);
    expect(dockingEdgeAt(10, 10, page, ["right", "top"])).toBe("top");
  });
});

// A pulled left or upper edge stops at the page border or the minimum size: 500 is cut to 400 -
// 300 = 100, so x becomes 200.
test.each<[ResizeGrip, [number, number], number[]]>([
  ["e", [50, 50], [100, 100, 450, 300]],
  ["se", [-500, -500], [100, 100, 300, 200]],
  ["w", [50, 0], [150, 100, 350, 300]],
  ["nw", [500, 500], [200, 200, 300, 200]],
  ["nw", [-500, -20], [0, 80, 500, 320]],
])("dragging the grip %s by %j keeps the opposite edges", (grip, [dx, dy], expected) => {
  const rect = { x: 100, y: 100, width: 400, height: 300 };
  expect(numbers(resizeRect(rect, grip, dx, dy, { width: 300, height: 200 }))).toEqual(expected);
});
