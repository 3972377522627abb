/*
 * Checks how anchors become boxes in sheet pixels. Each test wraps one anchor in a minimal
 * worksheet and compares the resulting position, with headers, a hidden row and a sideways
 * rotation included.
 */
import type { AnchorNode, WorksheetNode } from "@zorvy/workbook";
import { expect, test } from "vitest";
import { LineOffsets } from "../geometry/LineOffsets.ts";
import { drawingItemsOf } from "./drawingItemsOf.ts";
import { boundingBoxOf } from "./RotatedRect.ts";

/** Columns of 50 pixels after a header of 30, and rows of 20 pixels below a header of 10. Row 3 is hidden. */
const geometry = {
  cs: new LineOffsets([{ first: 0, size: 50 }], 100, 30),
  rs: new LineOffsets(
    [
      { first: 0, size: 20 },
      { first: 3, size: 0 },
      { first: 4, size: 20 },
    ],
    100,
    10,
  ),
};

const marker = (col: number, colOff: number, row: number, rowOff: number) => ({
  col: { v_: col },
  colOff: { v_: colOff },
  row: { v_: row },
  rowOff: { v_: rowOff },
});
/**
 * The offset of 900 is a decoy: it would show up in the results if the picture's own
 * transformation were used instead of the anchor.
 */
const turned = (degrees: number) => ({ pic: { spPr: { xfrm: { rot: degrees * 60_000, off: { x: 900, y: 900 } } } } });
const itemsOf = (anchor: object) =>
  drawingItemsOf({ drawing: { wsDr: { anchors: [anchor as AnchorNode] } } } as unknown as WorksheetNode, geometry);

// In the first case, column 1 starts at 30 + 50 = 80 and row 2 at 10 + 40 = 50, which gives 85 and
// 54 with the offsets. In the third, the offset of 99 is cut to the column width of 50, and the
// offset of 9 to the hidden row's height of 0, so the box starts at 80 and 70.
test.each([
  ["with a size", { t_: "xdr_oneCellAnchor", from: marker(1, 5, 2, 4), ext: { cx: 70, cy: 40 } }, [85, 54, 70, 40]],
  [
    "between two cells",
    { t_: "xdr_twoCellAnchor", from: marker(0, 0, 0, 0), to: marker(2, 10, 4, 5) },
    [30, 10, 110, 65],
  ],
  [
    "in a cell that is smaller than the offset",
    { t_: "xdr_twoCellAnchor", from: marker(0, 99, 3, 9), to: marker(2, 0, 5, 0) },
    [80, 70, 50, 20],
  ],
  [
    "at a position of the sheet",
    { t_: "xdr_absoluteAnchor", pos: { x: 7, y: 8 }, ext: { cx: 20, cy: 30 } },
    [37, 18, 20, 30],
  ],
])("the position of a picture follows from its anchor: %s", (_, anchor, expected) => {
  const [item] = itemsOf({ ...anchor, ...turned(0) });
  const { x, y, width, height } = item!.position;
  expect([x, y, width, height]).toEqual(expected);
});

test("a picture that is rotated by 90° covers the cells of its anchor, and shapes aren't returned", () => {
  const anchor = { t_: "xdr_twoCellAnchor", from: marker(0, 0, 0, 0), to: marker(2, 0, 1, 0) };
  const [{ position }] = itemsOf({ ...anchor, ...turned(90) }) as any;
  // The anchor covers 100 by 20 pixels from (30, 10). Swapping the sides about the centre (80, 20)
  // gives x = 30 + 40 and y = 10 - 40.
  expect(position).toEqual({ x: 70, y: -30, width: 20, height: 100, angle: 90 });
  const { x, y, width, height } = boundingBoxOf(position);
  // Rounded because the cosine of 90° isn't exactly 0 in floating point.
  expect([x, y, width, height].map(Math.round)).toEqual([30, 10, 100, 20]);
  expect(itemsOf({ ...anchor, sp: {} })).toEqual([]);
});
