/*
 * Runs `fitToScreen` on a table of wanted sizes and positions against one fixed screen area, and
 * compares the complete result.
 */
import { expect, test } from "vitest";
import { fitToScreen } from "./fitToScreen.ts";

/**
 * The origin isn't 0, so a calculation that forgets it fails. The centred row has left = 106 and
 * right = 100 + 1512 - 6 - 900 = 706, hence x = 406.
 */
const area = { x: 100, y: 30, width: 1512, height: 948 };

test.each([
  ["a window that fits keeps its position", { width: 900, height: 600 }, { x: 400, y: 250 }, [400, 250, 900, 600]],
  ["a window without a position is centred", { width: 900, height: 600 }, undefined, [406, 220, 900, 600]],
  ["a window as large as the screen leaves space for its border", area, undefined, [106, 70, 1500, 900]],
  ["a window that filled the screen returns to its position", area, { x: 100, y: 50 }, [100, 50, 1500, 900]],
  ["a window beyond the lower edge moves up", { width: 900, height: 600 }, { x: 5000, y: 900 }, [706, 370, 900, 600]],
  [
    "a window on a removed screen returns to the visible area",
    { width: 900, height: 600 },
    { x: -1900, y: -5 },
    [100, 30, 900, 600],
  ],
])("%s", (_name, size, position, [x, y, width, height]) => {
  expect(fitToScreen(size, position, area)).toEqual({ x, y, width, height });
});
