/*
 * Checks the arithmetic behind editing a drawing with the pointer or the arrow keys: resizing,
 * rotating, moving, hit testing and the conversion back to cells. The functions take plain boxes
 * and points, so no test needs a canvas or events. Tests that depend on scrolling lay out real
 * panes over a small grid, and their expected numbers follow from its header and cell sizes.
 */
import type { Span } from "@zorvy/ranges";
import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { layOutPanes } from "../geometry/layOutPanes.ts";
import { cornerCellOf, type DrawingItem } from "./drawingItemsOf.ts";
import { findDrawingAtPoint } from "./findDrawingAtPoint.ts";
import { moveDrawing, nudgeDrawing } from "./moveDrawing.ts";
import type { RotatedRect } from "./RotatedRect.ts";
import { findResizeControl, type ResizeControl, resizeDrawing } from "./resizeDrawing.ts";
import { isOnRotationHandle, rotateDrawing } from "./rotateDrawing.ts";
import { toDrawingPlacement } from "./toDrawingPlacement.ts";

const rect = (x: number, y: number, width: number, height: number, angle = 0): RotatedRect => ({
  x,
  y,
  width,
  height,
  angle,
});
/**
 * Adding 0 turns a rounded -0 into 0, because `toEqual` tells them apart.
 */
const rounded = ({ x, y, width, height }: RotatedRect) => [x, y, width, height].map((value) => Math.round(value) + 0);
const settings = { minLeft: 30, minTop: 20, minSize: 10, keepsAspect: false };

// A side dragged past its opposite flips the box: the right edge goes from 160 to 61, so the box
// spans 61 to 100. At x = 35, only 5 pixels remain before the limit of 30, less than the minimum
// size, so the box stays there with a width of 10. With a locked ratio, the top edge can rise only
// 5 pixels from 25 to 20, so both sides grow to 105. At 90°, the right side faces down: a drag of
// 20 widens the box to 80 and moves its centre down by 10, which gives the corner (90, 110).
test.each<[string, RotatedRect, ResizeControl, [number, number], boolean, number[]]>([
  ["the right side", rect(100, 100, 60, 40), "r", [20, 99], false, [100, 100, 80, 40]],
  ["a corner", rect(100, 100, 60, 40), "tl", [-10, -20], false, [90, 80, 70, 60]],
  ["a side beyond the other", rect(100, 100, 60, 40), "r", [-99, 0], false, [61, 100, 39, 40]],
  ["a corner beyond the other", rect(100, 100, 60, 40), "tl", [120, 80], true, [160, 140, 60, 40]],
  ["a side beyond the other at the edge of the sheet", rect(35, 100, 60, 40), "r", [-99, 0], false, [35, 100, 10, 40]],
  ["a side off the sheet", rect(100, 100, 60, 40), "l", [-99, 0], false, [30, 100, 130, 40]],
  ["a corner that keeps the ratio", rect(100, 100, 60, 40), "tl", [-30, 0], true, [70, 80, 90, 60]],
  ["a corner that keeps the ratio off the sheet", rect(100, 25, 100, 100), "tr", [200, 0], true, [100, 20, 105, 105]],
  [
    "the right side of a drawing that is rotated by 90°",
    rect(100, 100, 60, 40, 90),
    "r",
    [0, 20],
    false,
    [90, 110, 80, 40],
  ],
])("dragging %s keeps the opposite one in place", (_, base, control, [x, y], keepsAspect, expected) => {
  expect(rounded(resizeDrawing(base, control, { x, y }, { ...settings, keepsAspect }))).toEqual(expected);
});

test("the resize handles are at the sides and corners of the rotated drawing", () => {
  const found = (angle: number, x: number, y: number) => findResizeControl(rect(100, 100, 60, 40, angle), { x, y }, 1);
  expect([found(0, 100, 100), found(0, 130, 141), found(0, 130, 120), found(0, 80, 100)]).toEqual([
    "tl",
    "b",
    undefined,
    undefined,
  ]);
  // After 90°, the box covers 40 by 60 pixels about (130, 120), so its own left side is the upper
  // edge at y = 90.
  expect(found(90, 130, 90)).toBe("l");
});

test.each([
  ["a little", [130, 190], 0],
  ["to its left", [90, 120], 90],
  ["far up to the right", [200, 50], 225],
])(
  "dragging the rotation handle %s turns the picture so that the handle stays under the pointer",
  (_, [x, y], angle) => {
    const turned = rotateDrawing(rect(100, 100, 60, 40), { x: x!, y: y! });
    expect(turned).toEqual(rect(100, 100, 60, 40, angle));
    const radians = (angle * Math.PI) / 180;
    // Without rotation, the handle is 40 pixels below the centre (130, 120). This is the vector
    // (0, 40) turned clockwise by the angle.
    const handle = { x: 130 - 40 * Math.sin(radians), y: 120 + 40 * Math.cos(radians) };
    expect(isOnRotationHandle(turned, handle, 1)).toBe(true);
  },
);

/**
 * Columns of 50 pixels after a header of 30, and rows of 20 pixels below a header of 20.
 */
const geometry = {
  cs: new LineOffsets([{ first: 0, size: 50 }], 100, 30),
  rs: new LineOffsets([{ first: 0, size: 20 }], 100, 20),
};
const corner = { x: 30, y: 20 };

/**
 * A span that ends at -1 is empty, so nothing is frozen by default. The size leaves 500 by 300
 * pixels for the cells after the headers.
 */
const panesAt = (x: number, y: number, frozenRows: Span = [0, -1]) =>
  layOutPanes({
    geometry,
    frozenRows,
    frozenColumns: [0, -1],
    scroll: { x, y },
    size: { width: 530, height: 320 },
    zoom: 1,
    pixelRatio: 1,
  });
/** The frozen rows end 60 pixels below the headers. */
const FROZEN: Span = [0, 2];
const itemAt = (position: RotatedRect): DrawingItem => ({
  type: "picture",
  anchorIndex: 0,
  position,
  keepsAspect: true,
  from: cornerCellOf(position, geometry),
});

// The columns are the scroll offset, the top of the drawing on the sheet, the top wanted on the
// screen, and the expected top on the sheet. Scrolled cells begin at 80 on the screen and, with a
// scroll of 200, at 280 on the sheet. A top at 125 is therefore 280 + 45 = 325, and one at 75 is
// 275, partly under the frozen rows. Without scrolling, both areas join, and 65 stays 65.
test.each([
  ["in frozen rows stays there when it is dragged sideways", 200, 25, 25, 25],
  ["in frozen rows moves to the visible cells below them", 200, 25, 125, 325],
  ["becomes frozen when the pointer is over frozen rows", 200, 325, 25, 25],
  ["continues under frozen rows", 200, 325, 75, 275],
  ["isn't stopped by frozen rows if the sheet isn't scrolled", 0, 125, 65, 65],
])("a drawing %s", (_, scroll, from, seen, expected) => {
  const panes = panesAt(0, scroll, FROZEN);
  const item = itemAt(rect(100, from, 30, 30));
  // The pointer holds the drawing 15 pixels below its top, so it can be over scrolled cells while
  // the top is over frozen ones.
  const held = 15;
  const move = { start: { x: 100, y: from + held }, pointer: { x: 140, y: seen + held }, panes, zoom: 1, corner };
  expect(moveDrawing(item, move)).toEqual(rect(140, expected, 30, 30));
});

test("frozen cells and their drawings cover drawings that are scrolled under them", () => {
  const frozen = { ...itemAt(rect(200, 40, 60, 80)), anchorIndex: 0 };
  const scrolled = { ...itemAt(rect(100, 200, 160, 200)), anchorIndex: 1 };
  const find = (x: number, y: number, selected?: number) =>
    findDrawingAtPoint([frozen, scrolled], { x, y }, panesAt(0, 200, FROZEN), 1, selected, 5)?.anchorIndex;
  // Frozen rows end at 80 on the screen. At 79 they hide the scrolled drawing even if it is
  // selected, and at 80 it can be hit.
  expect([find(110, 79), find(110, 79, 1), find(110, 80)]).toEqual([undefined, undefined, 1]);
  // Both drawings are under this point. The frozen one wins despite its lower index, unless the
  // other is selected.
  expect([find(210, 90), find(210, 90, 1)]).toEqual([0, 1]);
});

test("part of a dragged drawing stays visible, and no drawing leaves the sheet", () => {
  const panes = panesAt(170, 0);
  const move = (base: RotatedRect, x: number, y: number) => {
    const start = { x: base.x, y: base.y };
    // The sheet is scrolled by 170 pixels sideways, so a point on the screen is that much further
    // left than on the sheet.
    const pointer = { x: base.x - 170 + x, y: base.y + y };
    return rounded(moveDrawing(itemAt(base), { start, pointer, panes, zoom: 1, corner }));
  };
  // Two thirds of 30 pixels stay visible. The view begins at 200, so x stops at 200 + 20 - 30 =
  // 190, and y at 320 - 20 = 300.
  expect(move(rect(300, 100, 30, 30), -999, 999)).toEqual([190, 300, 30, 30]);
  // Two thirds of 600 would be 400, so the maximum of 100 applies, and x stops at 700 - 100 = 600.
  expect(move(rect(300, 100, 600, 30), 999, -999)).toEqual([600, 20, 600, 30]);
  expect(rounded(nudgeDrawing(rect(31, 25, 9, 9), { x: -10, y: 1 }, corner))).toEqual([30, 26, 9, 9]);
  // The rotated drawing is at the edge, so its corner before the rotation is outside the sheet.
  expect(rounded(nudgeDrawing(rect(-10, 100, 100, 20, 90), { x: 0, y: 1 }, corner))).toEqual([-10, 101, 100, 20]);
});

test("an anchor refers to the cells that a drawing covers after its rotation by 90°", () => {
  const { from, cells, offset } = toDrawingPlacement(rect(90, 45, 100, 20, 90), geometry);
  // These values describe the box before its rotation: x = 90 is 10 pixels into column 1, which
  // starts at 80, and 60 pixels from the first cell.
  expect([from, offset]).toEqual([
    { col: 1, colOff: 10, row: 1, rowOff: 5 },
    { x: 60, y: 25 },
  ]);
  // After the rotation about (140, 55), the drawing covers x from 130 to 150 and y from 5 to 105.
  // Its top is above the first row, so it is moved to the start of row 0.
  expect(cells).toEqual({
    from: { col: 2, colOff: 0, row: 0, rowOff: 0 },
    to: { col: 2, colOff: 20, row: 4, rowOff: 5 },
  });
});
