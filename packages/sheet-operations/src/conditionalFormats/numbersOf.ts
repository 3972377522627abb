import { CellKind, type WorksheetNode } from "@zorvy/workbook";
import type { FormatRule } from "./ruleIndexOf.ts";

/** The numbers in the cells of a conditional format, in order. */
export function numbersOf({ sheetData }: WorksheetNode, { ranges }: FormatRule): number[] {
  const numbers: number[] = [];
  const add = (row: number, col: number) => {
    if (sheetData.kindAt(row, col) === CellKind.Number) numbers.push(sheetData.numberAt(row, col));
  };
  for (const range of ranges) sheetData.walk(range, add, { byColumns: true });
  return numbers.sort((a, b) => a - b);
}
