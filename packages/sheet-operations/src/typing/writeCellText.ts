import { formatKindOf, isFormulaText } from "@zorvy/formulas";
import { type CellPath, containsRange, type RangePath, rangeOf } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { type NodeRecord, type RichTextNode, textOfRichText } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { styleWithoutLinkFormat } from "../formats/linkFormat.ts";
import { styleWithAlignment } from "../formats/setAlignment.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { canCreateLink, hasFormulaLinkFormat } from "../links/formulaLinks.ts";
import { cellFormatOf, findOrAddCellXf, styleAt } from "../styles/cellFormat.ts";
import { GENERAL } from "../styles/numberFormats.ts";
import { extendTableForText } from "../tables/extendTables.ts";
import { hasAllowedResult, isAllowedValue } from "../validations/isAllowedValue.ts";
import { emptyCells } from "../values/emptyCells.ts";
import { setArrayFormula, setCellValueWithType } from "../values/setCellValues.ts";
import { readTypedText } from "./readTypedText.ts";
import { removeTotalFromList } from "./removeTotalFromList.ts";
import { typedTextOptions } from "./typedTextOptions.ts";
import { withStoredNames } from "./withStoredNames.ts";

export interface TypingOptions {
  /** The range that an array formula fills. A plain value replaces the array formulas within this range. */
  readonly arrayPath?: RangePath | undefined;
}

type Refusal<Operation extends (...values: never[]) => Result<unknown, string>> =
  ReturnType<Operation> extends Result<unknown, infer Reason> ? Reason : never;

export type TypingRefusal = "invalid-value" | Refusal<typeof setCellValueWithType> | Refusal<typeof setArrayFormula>;

/**
 * Writes typed text into a cell: a value with the number format that it was typed in, or a formula in the user's
 * language. The validation of the cell can refuse the value or the result of the formula.
 */
export function writeCellText(
  context: InstructionContext,
  path: CellPath,
  text: string | NodeRecord<RichTextNode>,
  { arrayPath }: TypingOptions = {},
): Result<undefined, TypingRefusal> {
  const [sheet, row, col] = path;
  const plain = textOfRichText(text as string | RichTextNode);
  if (!arrayPath) extendTableForText(context, path, plain);
  const worksheet = context.worksheet(sheet);
  const { styleSheet } = context.model;
  let style = styleAt(worksheet, row, col);
  // In a cell with the text format, a formula is read as text, unless the cell already has a formula.
  const staysFormula = isFormulaText(plain) && worksheet.sheetData.formulaAt(row, col) !== undefined;
  const formatCode = staysFormula ? GENERAL : cellFormatOf(styleSheet, style).formatCode;
  let typed = readTypedText(plain, formatCode, typedTextOptions(context));
  // In a cell with a percentage format, 7 means 7 %. Numbers that begin with a decimal separator or contain "%" are
  // taken as they are.
  if (formatKindOf(formatCode) === "percent" && typeof typed.value === "number" && !/^\s*[.,]|%/.test(plain)) {
    const share = readTypedText(`${plain}%`, formatCode, typedTextOptions(context));
    if (typeof share.value === "number") typed = share;
  }
  if (typeof typed.value === "object" && "formula" in typed.value) {
    const formula = `=${withStoredNames(context.model, typed.value.formula.slice(1))}`;
    typed = { ...typed, value: { ...typed.value, formula } };
  }
  const formula = typeof typed.value === "object" && "formula" in typed.value ? typed.value.formula : undefined;
  const plainValue = typeof typed.value === "object" ? plain : typed.value;
  if (formula === undefined && !isAllowedValue(context, path, plainValue)) return refuse("invalid-value");

  if (!canCreateLink(formula ?? "") && hasFormulaLinkFormat(context, worksheet, row, col))
    style = styleWithoutLinkFormat(context, style);
  if (typed.formatCode) style = applyNumberFormatCode(context, style, typed.formatCode);
  const isQuoted = typed.isQuoted ?? false;
  if (isQuoted !== (styleSheet.cellXfs.xf[style]?.quotePrefix ?? false)) {
    style = findOrAddCellXf(context, style, { quotePrefix: isQuoted });
  }
  if (formula === undefined && plain.includes("\n")) style = styleWithAlignment(context, style, { wrapText: true });

  const replaced =
    formula === undefined && arrayPath ? findArrayFormulas(context.model, [sheet, row, col, row, col]) : [];
  for (const { range } of replaced)
    if (containsRange(rangeOf(arrayPath!), range)) emptyCells(context, [sheet, ...range]);

  const isStillText = typed.value === plain;
  const value = isStillText ? text : typed.value;
  const written =
    arrayPath && formula !== undefined
      ? setArrayFormula(context, arrayPath, formula, plain)
      : setCellValueWithType(context, path, value, style);
  if (!written.ok) return written;
  if (formula !== undefined && !arrayPath) removeTotalFromList(context, path);
  if (formula !== undefined && !hasAllowedResult(context, path)) return refuse("invalid-value");
  return ok();
}
