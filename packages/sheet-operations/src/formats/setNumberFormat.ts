import type { RangePath } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { findOrAddCellXf } from "../styles/cellFormat.ts";
import { findOrAddNumberFormat } from "../styles/numberFormats.ts";
import { updateStyles } from "../styles/updateStyles.ts";

/** Sets the number format of cells. */
export function setNumberFormat(
  context: InstructionContext,
  paths: readonly RangePath[],
  formatCode: string,
): Result<undefined, "too-many-number-formats"> {
  const id = findOrAddNumberFormat(context, formatCode);
  if (!id.ok) return id;
  updateStyles(context, paths, (style) => findOrAddCellXf(context, style, { numFmt: id.payload }));
  return ok();
}

/**
 * Returns the style with a number format that comes with a value. If the workbook can't have more formats, the style
 * doesn't change.
 */
export function applyNumberFormatCode(context: InstructionContext, style: number, formatCode: string): number {
  const id = findOrAddNumberFormat(context, formatCode);
  return id.ok ? findOrAddCellXf(context, style, { numFmt: id.payload }) : style;
}
