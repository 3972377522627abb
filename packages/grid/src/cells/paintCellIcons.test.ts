/*
 * Paints each icon of the listed sets on a fake context that collects the numbers passed to its
 * methods, and fails if one is NaN or infinite.
 */
import type { DrawingContext } from "@zorvy/graphics";
import { expect, test } from "vitest";
import { paintCellIcons } from "./paintCellIcons.ts";
import type { VisibleCells } from "./VisibleCells.ts";

const SETS =
  "3Arrows 3Flags 3Signs 3Stars 3Symbols 3Symbols2 3TrafficLights2 3Triangles 4RedToBlack 5Boxes 5Quarters 5Rating";

test.each(SETS.split(" "))("every icon of %s is painted with valid coordinates", (iconSet) => {
  const numbers: number[] = [];
  const take = (...values: unknown[]) => numbers.push(...values.filter((value) => typeof value === "number"));
  // Assignments such as `fillStyle` are dropped, but would throw in a module if `set` didn't
  // return true.
  const context = new Proxy({}, { get: () => take, set: () => true }) as DrawingContext;
  // The name starts with the number of icons: `3Arrows` runs ids 0 to 2.
  for (let iconId = 0; iconId < Number(iconSet[0]); iconId++) {
    const cells = {
      view: { conditionAt: () => ({ icon: { iconSet, iconId } }) },
      formatOfCell: () => ({ vertical: "center" }),
      forEachBox: (visit: (...cell: unknown[]) => void) => visit(0, 0, { x: 0, y: 0, width: 60, height: 20 }),
    };
    paintCellIcons(context, cells as unknown as VisibleCells);
  }
  // An empty list would pass the next check.
  expect(numbers.length).toBeGreaterThan(0);
  expect(numbers.filter((value) => !Number.isFinite(value))).toEqual([]);
});
