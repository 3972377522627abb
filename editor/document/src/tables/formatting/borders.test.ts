/*
 * Runs the border commands on tables that are sketched as text, with cells selected by their
 * letters. The visible borders are summarised in one word for each cell, and must be the same
 * after saving and reopening.
 */
import { expect, it } from "vitest";
import { commandManager } from "../../editing/CommandManager.ts";
import { TestEditor } from "../../testing/index.ts";
import { openTable, tableIn } from "../../testing/sketchedTables.ts";
import { drawBorders, removeBorders, restyleBorders, visibleBordersOf } from "./borders.ts";

const pen = { val: "single", sz: 2, color: "FF0000" };
/** Borders that take precedence over those of the pen wherever a cell still has them. */
const lined = `<w:tblBorders>${["top", "left", "bottom", "right", "insideH", "insideV"].map((side) => `<w:${side} w:val="double" w:sz="6"/>`).join("")}</w:tblBorders>`;

/**
 * Returns for each visible cell the first letters of the sides with a red border, and in uppercase those without a
 * border.
 */
function linesIn(editor: TestEditor): string {
  const areas = tableIn(editor).meta.matrix.flatMap((row) => row.filter(({ isVisible }) => isVisible));
  const words = areas.map((area) => {
    const colors = new Map(visibleBordersOf(area).map(([side, { color }]) => [side[0], color]));
    // A side with a border in another colour adds nothing, and a cell with only such sides becomes
    // ".".
    return [..."lrtb"].map((side) =>
      !colors.has(side) ? side.toUpperCase() : colors.get(side) === pen.color ? side : "",
    );
  });
  return words.map((letters) => letters.join("") || ".").join(" ");
}

// In the first row, "r l ." means that "a" is red on its right and "b" on its left. "c" has
// nothing, since its left side is inside the selection. Where "a" spans two columns, drawing
// around "b" leaves the bottom of "a" alone, as the line would also run above "c"; removing
// borders clears it all the same.
it.each<[string, string, string, () => unknown, string]>([
  ["a border is set in both adjacent cells", "a b c", "bc", () => drawBorders("left", pen), "r l ."],
  ["outer borders surround the selection", "a b x / c d y", "ad", () => drawBorders("outer", pen), "lt rt l lb rb l"],
  ["inner borders are drawn within the selection", "a b / c d", "ad", () => drawBorders("inner", pen), "rb lb rt lt"],
  ["borders surround a merged cell", "a < x / ^ < y", "a", () => drawBorders("all", pen), "lrtb l l"],
  ["a border isn't added to a wider cell above", "a < / b c", "b", () => drawBorders("all", pen), ". lrb l"],
  ["borders are removed from both adjacent cells", "a < / b c", "b", removeBorders, "B LRTB L"],
  [
    "changing the colour only affects existing borders",
    "a b",
    "a",
    () => restyleBorders({ color: pen.color }),
    "lrtb l",
  ],
])("%s", async (_, sketch, selection, command, expected) => {
  const editor = await openTable(sketch, selection, lined);
  editor.run(command);
  expect(linesIn(editor)).toBe(expected);
  expect(linesIn(new TestEditor(editor.save()))).toBe(expected);
});

it("changing the colour of borders adds no undo step if there are none", async () => {
  const editor = await openTable("a b", "a", "");
  editor.run(() => restyleBorders({ color: pen.color }));
  // A step without a change would make the user's next undo seem to do nothing.
  expect(commandManager.canUndo).toBe(false);
});
