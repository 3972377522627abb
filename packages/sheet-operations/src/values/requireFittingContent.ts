import { ok, type Result } from "@zorvy/utils";
import { type CellStore, type RichTextNode, textOfRichText } from "@zorvy/workbook";
import { refuse } from "../context/refuse.ts";
import type { CellValue } from "./setCellValues.ts";

/** Other programs don't open files with longer strings. */
const MAX_TEXT_LENGTH = 32_767;
const MAX_FORMULA_LENGTH = 8192;

/** Returns the text of a value without its formatting, or `undefined` if the value isn't text. */
export function plainTextOf(value: CellValue): string | undefined {
  const text = typeof value === "object" && "r" in value ? textOfRichText(value as RichTextNode) : value;
  return typeof text === "string" ? text : undefined;
}

/** Returns an error if text is too long for a cell. */
export function requireFittingText(value: CellValue): Result<undefined, "text-too-long"> {
  return (plainTextOf(value)?.length ?? 0) > MAX_TEXT_LENGTH ? refuse("text-too-long") : ok();
}

/**
 * Returns an error if one of the formulas that are to be written is too long. Copying a formula to cells further down
 * can make it longer.
 */
export function requireFittingFormulas(cells: CellStore): Result<undefined, "formula-too-long"> {
  let longest = 0;
  cells.walkFormulas((_row, _col, { v_ }) => {
    longest = Math.max(longest, v_?.length ?? 0);
  });
  return longest > MAX_FORMULA_LENGTH ? refuse("formula-too-long") : ok();
}
