import { type Range, rangeOf } from "@zorvy/ranges";
import { findDefinedName, rangesOfReference } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** How files call the name that a print area is kept under. */
const PRINT_AREA = "_xlnm.Print_Area";

/** The ranges of a sheet that its author wants printed, and nothing else; none where the file doesn't say, or says nothing sound. */
export function printAreaOf(model: SpreadsheetModel, sheet: number): readonly Range[] {
  const text = findDefinedName(model, PRINT_AREA, sheet)?.v_;
  const ranges = (text && rangesOfReference(model, text, sheet)) || [];
  return ranges.filter(([own]) => own === sheet).map(rangeOf);
}
