import type { CellPath } from "@zorvy/ranges";
import type { Result } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatAt, findOrAddCellXf, styleAt } from "../styles/cellFormat.ts";
import { extendTableForText } from "../tables/extendTables.ts";
import { parseFormattedNumber } from "../validations/listKeyOf.ts";
import type { ListChoice } from "../validations/listSourceAt.ts";
import { type CellValue, setCellValueWithType, type ValueRefusal } from "../values/setCellValues.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { type TypingRefusal, writeCellText } from "./writeCellText.ts";

/** A number as it is written in files. */
const NUMBER = /^-?(0|[1-9]\d*)(\.\d+)?$/;

/** Writes the value that was chosen from the drop-down list of a cell into the cell. */
export function writeListChoice(
  context: InstructionContext,
  path: CellPath,
  { text, source }: ListChoice,
): Result<undefined, TypingRefusal> {
  // An item like "20%" becomes a number, as if it had been typed.
  if (!source && !NUMBER.test(text) && parseFormattedNumber(text)) return writeCellText(context, path, text);
  extendTableForText(context, path, text);
  if (source) return writeListValue(context, path, source);
  return setCellValueWithType(context, path, NUMBER.test(text) ? Number(text) : text);
}

/**
 * Writes a value that was chosen from a list of cells into a cell, with the formatting of the cell that it comes from.
 */
export function writeListValue(
  context: InstructionContext,
  path: CellPath,
  source: CellPath,
): Result<undefined, ValueRefusal> {
  const { model } = context;
  const cells = model.worksheet[source[0]]!.sheetData;
  const [, row, col] = source;
  const kind = cells.kindAt(row, col);
  const number = cells.numberAt(row, col);
  let value: CellValue = storedTextAt(model, source);
  if (kind === CellKind.Number) value = number;
  else if (kind === CellKind.Boolean) value = number !== 0;
  else if (kind === CellKind.SharedString) value = model.sst.si.at(number) ?? "";

  const { fontId, fillId, borderId, numFmtId, alignment } = cellFormatAt(model, source);
  const style = findOrAddCellXf(context, styleAt(context.worksheet(path[0]), path[1], path[2]), {
    ...(fontId && { font: fontId }),
    ...(fillId && { fill: fillId }),
    ...(borderId && { border: borderId }),
    ...(numFmtId && { numFmt: numFmtId }),
    alignment: { ...cellFormatAt(model, path).alignment, ...alignment },
  });
  return setCellValueWithType(context, path, value, style);
}
