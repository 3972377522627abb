import { ok, type Result } from "@zorvy/utils";
import { type CellStore, type RichTextNode, textOfRichText } from "@zorvy/workbook";
import { refuse } from "../context/refuse.ts";
import type { CellValue } from "./setCellValues.ts";

/** Other programs don't open a file with longer ones. */
const LONGEST_TEXT = 32_767;
const LONGEST_FORMULA = 8192;

/** A value that is a text, without its formatting. */
export function plainTextOf(value: CellValue): string | undefined {
  const text = typeof value === "object" && "r" in value ? textOfRichText(value as RichTextNode) : value;
  return typeof text === "string" ? text : undefined;
}

/** Whether a cell can have a value, as far as that is a text. */
export function requireFittingText(value: CellValue): Result<undefined, "text-too-long"> {
  return (plainTextOf(value)?.length ?? 0) > LONGEST_TEXT ? refuse("text-too-long") : ok();
}

/** Whether cells can have the formulas that are about to be written. One that is copied further down can have grown. */
export function requireFittingFormulas(cells: CellStore): Result<undefined, "formula-too-long"> {
  let longest = 0;
  cells.walkFormulas((_row, _col, { v_ }) => {
    longest = Math.max(longest, v_?.length ?? 0);
  });
  return longest > LONGEST_FORMULA ? refuse("formula-too-long") : ok();
}
