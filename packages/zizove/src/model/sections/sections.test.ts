import { expect, it } from "vitest";
import { SectionBorders } from "./SectionBorders.ts";
import { SectionMargins } from "./SectionMargins.ts";

it("keeps the usual page where a file says nothing of it", () => {
  const margins = SectionMargins.from({ top: 10 });
  expect([margins.top, margins.left, margins.header].map(Math.round)).toEqual([10, 113, 0]);
  const borders = SectionBorders.from({ zOrder: "back", top: { val: "double" } });
  expect([borders.display, borders.offsetFrom, borders.zOrder, borders.top?.val]).toEqual([
    "allPages",
    "page",
    "back",
    "double",
  ]);
});
