import type { SpreadsheetModel } from "@zorvy/workbook";
import { toBorderSides } from "../borders/borderSides.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { mapCells } from "./sheetFixtures.ts";

/**
 * Describes the borders of each cell by the first letters of their sides, in lower case for thin lines and in upper
 * case for others. Diagonal lines are "u" and "d".
 */
export function describeBorders(model: SpreadsheetModel, range: string): string[] {
  return mapCells(range, (cell) =>
    Object.entries(toBorderSides(cellFormatAt(model, cell).border))
      .map(([side, { style }]) => {
        const letter = side.replace("diagonal", "")[0]!;
        return style === "thin" ? letter.toLowerCase() : letter.toUpperCase();
      })
      .join(""),
  );
}
