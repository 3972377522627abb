import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { moveDrawing, nudgeDrawing } from "./moveDrawing.ts";
import { placementOf } from "./placementOf.ts";
import type { RotatedRect } from "./RotatedRect.ts";
import { findResizeControl, type ResizeControl, resizeDrawing } from "./resizeDrawing.ts";
import { isOnRotationHandle, rotateDrawing } from "./rotateDrawing.ts";

const rect = (x: number, y: number, width: number, height: number, angle = 0): RotatedRect => ({
  x,
  y,
  width,
  height,
  angle,
});
const rounded = ({ x, y, width, height }: RotatedRect) => [x, y, width, height].map((value) => Math.round(value) + 0);
const settings = { minLeft: 30, minTop: 20, minSize: 10, keepsAspect: false };

test.each<[string, RotatedRect, ResizeControl, [number, number], boolean, number[]]>([
  ["the right side", rect(100, 100, 60, 40), "r", [20, 99], false, [100, 100, 80, 40]],
  ["a corner", rect(100, 100, 60, 40), "tl", [-10, -20], false, [90, 80, 70, 60]],
  ["a side beyond the other", rect(100, 100, 60, 40), "r", [-99, 0], false, [100, 100, 10, 40]],
  ["a side off the sheet", rect(100, 100, 60, 40), "l", [-99, 0], false, [30, 100, 130, 40]],
  ["a corner that keeps the ratio", rect(100, 100, 60, 40), "tl", [-30, 0], true, [70, 80, 90, 60]],
  ["a corner that keeps the ratio off the sheet", rect(100, 25, 100, 100), "tr", [200, 0], true, [100, 20, 105, 105]],
  ["the right side of one that lies on its side", rect(100, 100, 60, 40, 90), "r", [0, 20], false, [90, 110, 80, 40]],
])("dragging %s leaves the opposite one where it is", (_, base, control, [x, y], keepsAspect, expected) => {
  expect(rounded(resizeDrawing(base, control, { x, y }, { ...settings, keepsAspect }))).toEqual(expected);
});

test("handles are found at the sides and corners, as the drawing is turned", () => {
  const found = (angle: number, x: number, y: number) => findResizeControl(rect(100, 100, 60, 40, angle), { x, y }, 1);
  expect([found(0, 100, 100), found(0, 130, 141), found(0, 130, 120), found(0, 80, 100)]).toEqual([
    "tl",
    "b",
    undefined,
    undefined,
  ]);
  expect(found(90, 130, 90)).toBe("l");
});

test.each([
  ["a little", [130, 190], 0],
  ["beside it", [90, 120], 90],
  ["far up to the right", [200, 50], 225],
])("the handle of a picture turns it when it is dragged %s, and goes along", (_, [x, y], angle) => {
  const turned = rotateDrawing(rect(100, 100, 60, 40), { x: x!, y: y! });
  expect(turned).toEqual(rect(100, 100, 60, 40, angle));
  const radians = (angle * Math.PI) / 180;
  const handle = { x: 130 - 40 * Math.sin(radians), y: 120 + 40 * Math.cos(radians) };
  expect(isOnRotationHandle(turned, handle, 1)).toBe(true);
});

test("a part of a dragged drawing stays in sight, and none leaves the sheet", () => {
  const seen = { x: 200, y: 20, width: 500, height: 300 };
  const corner = { x: 30, y: 20 };
  const move = (base: RotatedRect, x: number, y: number) => rounded(moveDrawing(base, { x, y }, seen, corner));
  expect(move(rect(300, 100, 30, 30), -999, 999)).toEqual([190, 300, 30, 30]);
  expect(move(rect(300, 100, 600, 30), 999, -999)).toEqual([600, 20, 600, 30]);
  expect(rounded(nudgeDrawing(rect(31, 25, 9, 9), { x: -10, y: 1 }, corner))).toEqual([30, 26, 9, 9]);
});

test("a place is told in cells, those that a drawing on its side takes up too", () => {
  const geometry = {
    cs: new LineOffsets([{ first: 0, size: 50 }], 100, 30),
    rs: new LineOffsets([{ first: 0, size: 20 }], 100, 20),
  };
  const { from, cells, offset } = placementOf(rect(90, 45, 100, 20, 90), geometry);
  expect([from, offset]).toEqual([
    { col: 1, colOff: 10, row: 1, rowOff: 5 },
    { x: 60, y: 25 },
  ]);
  expect(cells).toEqual({
    from: { col: 2, colOff: 0, row: 0, rowOff: 0 },
    to: { col: 2, colOff: 20, row: 4, rowOff: 5 },
  });
});
