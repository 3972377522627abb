/*
 * Applies borders to small sheets and compares the outcome as one code per cell. In these codes,
 * t, l, b and r stand for sides and U and D for diagonals, lower case is thin, upper case is
 * thick, and a dot is a cell without borders.
 */
import { expect, test } from "vitest";
import { describeBorders } from "../testing/describeBorders.ts";
import { at, edit, FILTER_XML, openSheet } from "../testing/sheetFixtures.ts";
import { applyBorders, type BorderSettings } from "./applyBorders.ts";

const [thin, thick, none] = [{ style: "thin" }, { style: "thick" }, { style: "none" }];
const outer = (line: typeof thin) => ({ top: line, left: line, bottom: line, right: line });
const inner = { innerHorizontal: thin, innerVertical: thin };

// A single row is on both its top and bottom edge, so `innerHorizontal` draws nothing in A2:C2.
// Both diagonals are upper case there because they share the style of `diagonalDown`. Whole
// columns and rows get no diagonals, and no thick line where the sheet itself ends.
test.each<[string, BorderSettings, string[]]>([
  ["A1:C3", outer(thin), ["tl t tr .", "l . r .", "lb b br ."]],
  ["B1:B3", { innerHorizontal: thin }, [". b . .", ". tb . .", ". t . ."]],
  ["A2:C2", { innerHorizontal: thin, diagonalUp: thin, diagonalDown: thick }, [". . . .", "UD UD UD .", ". . . ."]],
  ["B:C", { ...outer(thick), ...inner, diagonalUp: thin }, [". tLbr tlbR .", ". tLbr tlbR .", ". tLbr tlbR ."]],
  ["1:2", { ...outer(thick), ...inner }, ["Tlbr Tlbr Tlbr Tlbr", "tlBr tlBr tlBr tlBr", ". . . ."]],
])("%s gets the borders %j", async (range, settings, wanted) => {
  const model = edit(await openSheet(), (context) => applyBorders(context, [at(range)], settings));
  expect(describeBorders(model, "A1:D3")).toEqual(wanted);
  // Whole columns and rows must be formatted without creating cells.
  if (!/^\w\d/.test(range)) expect(model.worksheet[0]!.sheetData.usedArea).toBeUndefined();
});

test("borders that aren't specified stay, and the border of a neighbour on the same edge is updated", async () => {
  const model = edit(
    await openSheet(),
    (context) => applyBorders(context, [at("A1:C2")], { ...outer(thin), ...inner }),
    (context) => applyBorders(context, [at("B2")], { top: thick, bottom: thick, left: none }),
  );
  // B1 gets a thick bottom and A2 loses its right side, because they share these edges with B2. B3
  // had no top border, so it stays empty.
  expect(describeBorders(model, "A1:C3")).toEqual(["tlbr tlBr tlbr", "tlb TBr tlbr", ". . ."]);
});

// Rows 3 and 4 divide A2:A5 into two single rows, each with its own box. A whole column isn't
// divided and has no top or bottom, so its visible rows only get sides.
test.each([
  ["A2:A5", [".", "tlbr", "B", ".", "tlbr", "."]],
  ["A:A", ["lr", "lr", "B", ".", "lr", "lr"]],
])("filtered-out rows in %s keep their borders", async (range, wanted) => {
  const styles = `<borders><border/><border><bottom style="thick"/></border></borders><cellXfs><xf/><xf borderId="1"/></cellXfs>`;
  const before = await openSheet(`<row r="3" hidden="1"><c s="1"/></row><row r="4" hidden="1"/>`, {
    styles,
    after: FILTER_XML,
  });
  const model = edit(before, (context) => applyBorders(context, [at(range)], outer(thin)));
  expect(describeBorders(model, "A1:A6")).toEqual(wanted);
});
