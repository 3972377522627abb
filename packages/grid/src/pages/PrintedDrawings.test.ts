/*
 * Makes both stages of a drawing fail, its preparation and its painting, and checks that neither
 * error reaches the caller.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { logger } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test, vi } from "vitest";
import type { DrawingItem } from "../drawings/drawingItemsOf.ts";
import { PrintedDrawings } from "./PrintedDrawings.ts";

test("a drawing that fails to load or to paint doesn't affect the rest of its page", async () => {
  const error = vi.spyOn(logger, "error").mockImplementation(() => {});
  const drawings = new PrintedDrawings(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  const position = { x: 10, y: 20, width: 30, height: 40 };
  // The sheet has no anchor 7, so preparation fails here. The promise still resolves, with a
  // drawing that paints a grey placeholder.
  const { paint } = await drawings.get(0, { type: "picture", anchorIndex: 7, position } as DrawingItem);
  const calls: string[] = [];
  const context = {
    save: () => calls.push("save"),
    restore: () => calls.push("restore"),
    drawPicture() {
      throw new Error("No picture");
    },
  };
  // The placeholder is painted with `drawPicture`, which throws. The second logged position is
  // relative to the origin: 10 - 5 = 5 and 20 - 5 = 15.
  paint(context as unknown as DrawingContext, { x: 5, y: 5 });
  expect(calls).toEqual(["save", "restore"]);
  expect(error.mock.calls.map(([message, , details]) => [message, details?.additional])).toMatchObject([
    ["Failed to embed drawing canvas in PDF", { wrapperPosition: { x: 10 } }],
    ["Failed to embed drawing canvas in PDF", { wrapperPosition: { x: 5, y: 15 } }],
  ]);
  error.mockRestore();
});
