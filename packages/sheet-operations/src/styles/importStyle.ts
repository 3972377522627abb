import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { findOrAdd } from "./findOrAdd.ts";
import { findOrAddNumberFormat, formatCodeOf, GENERAL } from "./numberFormats.ts";

/**
 * Returns a style that is equal to one in an earlier state of the workbook, where its index may have had another
 * meaning.
 */
export function importStyle(
  context: InstructionContext,
  { styleSheet: former }: SpreadsheetModel,
  style: number,
): number {
  const xf = former.cellXfs.xf[style];
  if (!xf || xf === context.model.styleSheet.cellXfs.xf[style]) return style;
  const { fontId = 0, fillId = 0, borderId = 0, numFmtId = 0 } = xf;
  const [font, fill, border] = [former.fonts.font[fontId], former.fills.fill[fillId], former.borders.border[borderId]];
  const code = formatCodeOf(former, numFmtId);
  // An undefined id also results in the general format.
  const isSameCode = code !== GENERAL && formatCodeOf(context.model.styleSheet, numFmtId) === code;
  const format = isSameCode ? undefined : findOrAddNumberFormat(context, code);
  const parts = {
    fontId: font ? findOrAdd(context, "font", font, fontId) : fontId,
    fillId: fill ? findOrAdd(context, "fill", fill, fillId) : fillId,
    borderId: border ? findOrAdd(context, "border", border, borderId) : borderId,
    numFmtId: format?.ok ? format.payload : numFmtId,
  };
  return findOrAdd(context, "xf", { ...xf, ...parts }, style);
}
