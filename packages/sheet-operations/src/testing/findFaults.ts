import { fromA1Text, intersectRanges } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import { structureFaults } from "./structureFaults.ts";

/** Each answers what is wrong with a sheet. A fault that the file came with doesn't count, so they name no places. */
const rules: readonly ((sheet: WorksheetNode, model: SpreadsheetModel) => string | false | undefined)[] = [
  ({ mergeCells }) => {
    const ranges = mergeCells.mergeCell.flatMap(({ ref }) => [fromA1Text(ref ?? "")].filter((range) => !!range));
    const overlaps = ranges.some((range, at) => ranges.some((other, to) => to < at && intersectRanges(range, other)));
    return overlaps && "merged ranges overlap";
  },
  ...structureFaults,
];

/** What no edit may bring about. */
export function findFaults(model: SpreadsheetModel): Set<string> {
  const faults = model.worksheet.flatMap((sheet) => (sheet ? rules.map((rule) => rule(sheet, model)) : []));
  return new Set(faults.filter((fault) => typeof fault === "string"));
}
