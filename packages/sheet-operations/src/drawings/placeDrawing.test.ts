/*
 * Checks that `placeDrawing` keeps the two positions of a picture in step: the anchor in the sheet
 * and the transformation in the picture itself. The picture gets a rotation and a flip first, to
 * show which of them is replaced.
 */
import { saveAndReopen } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { ONE_PIXEL_PICTURE } from "../testing/randomFeatureOperations.ts";
import { edit, openSheet } from "../testing/sheetFixtures.ts";
import { insertPicture } from "./drawings.ts";
import { type DrawingPlacement, placeDrawing } from "./placeDrawing.ts";

const rect = { colIndex: 1, colOffset: 0, rowIndex: 1, rowOffset: 0, width: 40, height: 30 };
const [from, to] = [
  { col: 2, colOff: 3, row: 4, rowOff: 5 },
  { col: 6, colOff: 7, row: 8, rowOff: 9 },
];
/**
 * `insertPicture` makes a one-cell anchor, so only `from` and the size reach the anchor, and
 * `cells` isn't used.
 */
const placement: DrawingPlacement = {
  from,
  cells: { from, to },
  offset: { x: 60, y: 25 },
  width: 100,
  height: 20,
  angle: 30,
};
const path = ["worksheet", 0, "drawing", "wsDr", "anchors", 0];

test("moving a picture updates its anchor and its own transformation, and keeps it mirrored", async () => {
  const moved = edit(
    await openSheet(),
    (context) => insertPicture(context, 0, ONE_PIXEL_PICTURE, rect),
    (context) => context.update([...path, "pic", "spPr"], "xfrm", { rot: 60_000, flipH: true }),
    (context) => placeDrawing(context, 0, 0, placement),
  );
  const [anchor] = (await saveAndReopen(moved)).worksheet[0]!.drawing.wsDr.anchors as any[];
  expect([anchor.from.col.v_, anchor.from.colOff.v_, anchor.from.row.v_, anchor.ext]).toEqual([
    2,
    3,
    4,
    { cx: 100, cy: 20 },
  ]);
  // The angle of 30 degrees replaces the earlier rotation of one degree, while the flip is kept.
  expect(anchor.pic.spPr.xfrm).toEqual({
    rot: 30 * 60_000,
    flipH: true,
    off: { x: 60, y: 25 },
    ext: { cx: 100, cy: 20 },
  });
  // An angle of 0 removes `rot` instead of storing a zero.
  const upright = edit(moved, (context) => placeDrawing(context, 0, 0, { ...placement, angle: 0 }));
  expect(upright.worksheet[0]!.drawing.wsDr.anchors[0]!.pic!.spPr!.xfrm).not.toHaveProperty("rot");
});
