import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, fromA1Text, type Range, toA1Text } from "@zorvy/ranges";
import { groupBy, isEqual } from "@zorvy/utils";
import { type CellNode, CellStore, type FormulaNode, inheritedStyleAt, textOfRichText } from "@zorvy/workbook";
import { ensureDynamicArrayMetadata, isDynamicArrayMark } from "../areas/dynamicArrayMetadata.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellFormatOf } from "../styles/cellFormat.ts";
import { GENERAL } from "../styles/numberFormats.ts";
import {
  getFormulaNumberFormatStyle,
  styleForResult,
  styleWithDecimals,
} from "../values/getFormulaNumberFormatStyle.ts";

/** The fields of a cell that calculation sets. Fields that are missing in a result are cleared. */
const STATE = ["spillRoot", "ai", "aiUuid", "importRangeUuid", "zorvyVm", "errorType"] as const;

type WritableCell = { -readonly [Field in keyof CellNode]: CellNode[Field] };

/** The result of a formula, or one of the cells that it fills. */
export interface CalculatedCell extends Pick<CellNode, (typeof STATE)[number]>, Pick<FormulaNode, "aiSpill"> {
  readonly path: CellPath;
  /** As stored in files. `undefined` for a cell that an array no longer fills. */
  readonly value?: string;
  /** `undefined` for a number. */
  readonly type?: "b" | "e" | "str" | "inlineStr";
  /** The cells that the array result of a formula fills. */
  readonly spillRange?: Range;
  /** The target of the link that the formula creates. */
  readonly link?: string;
  /** Whether the value is outdated, because we can't calculate this formula. */
  readonly isOutdated?: boolean;
  /** Whether the cell already has this response from an external service, and keeps everything that belongs to it. */
  readonly keepsAnswer?: boolean;
  /** The number format of an imported value at its source; `null` if it was removed there. */
  readonly importRangeNumFmt?: string | null;
  /** The previous number format at the source, which distinguishes an imported format from the user's own. */
  readonly formerImportRangeNumFmt?: string;
}

/** Writes changed results into their cells, as a side effect. Returns the cells whose values have changed. */
export function writeCalculatedCells(context: InstructionContext, calculated: readonly CalculatedCell[]): CellPath[] {
  const changed: CellPath[] = [];
  for (const [sheet, results] of groupBy(calculated, ({ path }) => path[0])) {
    const sheetData = context.model.worksheet[sheet]?.sheetData;
    if (!sheetData) continue;
    const cells = new CellStore();
    const styleFor = filledStyles(context, sheet, results);
    for (const result of results) {
      const [, row, col] = result.path;
      const cell: WritableCell = sheetData.cell(row, col) ?? newCell(context, result.path);
      const isFilledAnew = result.spillRoot !== undefined && !cell.v && !cell.is;
      const number = result.type ? 0 : Number(result.value ?? 0);
      if (isFilledAnew) cell.s = styleWithDecimals(context, styleFor(result, cell.s), number) || undefined;
      else if (cell.f?.takenFormat_) addDecimals(cell, styleForResult(context, result.path, number));
      const hasOtherValue = applyValue(cell, result);
      if (hasOtherValue) changed.push(result.path);
      if (applyState(context, cell, result) || hasOtherValue) cells.setCell(row, col, cell);
    }
    writeCells(context, sheet, cells, true);
  }
  return changed;
}

/**
 * Returns a function that chooses the styles of cells that an array newly fills. They get the number formats of the
 * cells that the formula reads.
 */
function filledStyles(context: InstructionContext, sheet: number, results: readonly CalculatedCell[]) {
  const columns = new Map(
    results.flatMap(({ path, spillRange }) => (spillRange ? [[`${path}`, spillRange] as const] : [])),
  );
  const known = new Map<string, number>();
  return ({ path: [, , col], spillRoot = "" }: CalculatedCell, style = 0): number => {
    const [row, left] = fromA1Text(spillRoot) ?? [0, 0];
    const range = columns.get(`${[sheet, row, left]}`);
    const formula = formulaTextAt(context.worksheet(sheet).sheetData, row, left);
    if (!range || formula === undefined) return style;
    const key = `${spillRoot} ${col} ${style}`;
    const column = { index: col - range[1], count: range[3] - range[1] + 1 };
    if (!known.has(key)) known.set(key, getFormulaNumberFormatStyle(context, sheet, formula, style, column));
    return known.get(key)!;
  };
}

function newCell(context: InstructionContext, [sheet, row, col]: CellPath): WritableCell {
  return { s: inheritedStyleAt(context.worksheet(sheet), row, col) || undefined };
}

/** From now on, the format no longer depends on the result. */
function addDecimals(cell: WritableCell, style: number): void {
  if (style === cell.s) return;
  const { takenFormat_, ...formula } = cell.f!;
  cell.s = style;
  cell.f = formula;
}

/** Sets the value of a cell, and returns whether it has changed. */
function applyValue(cell: WritableCell, { value, type }: CalculatedCell): boolean {
  const own = cell.is ? textOfRichText(cell.is) : cell.v?.v_;
  if (own === value && (value === undefined || (cell.t ?? "n") === (type ?? "n"))) return false;
  const [t, v] = value === undefined ? [] : [type, { v_: value }];
  if (cell.t !== t) cell.t = t;
  cell.v = t === "inlineStr" ? undefined : v;
  if (cell.is || t === "inlineStr") cell.is = t === "inlineStr" ? { t: v, r: [], rPh: [] } : undefined;
  // Value metadata describes the previous value, and other programs would show that instead of the new value.
  if (cell.vm) cell.vm = undefined;
  return true;
}

/** Sets all other properties that come with a result, and returns whether any has changed. */
function applyState(context: InstructionContext, cell: WritableCell, result: CalculatedCell): boolean {
  const { s, f, cm } = cell;
  if (result.keepsAnswer) result = { ...result, ai: cell.ai, aiUuid: cell.aiUuid, aiSpill: f?.aiSpill };
  const { path, spillRange, aiSpill } = result;
  const differing = STATE.filter((name) => cell[name] !== result[name]);
  for (const name of differing) cell[name] = result[name];
  if (f && (aiSpill || f.aiSpill)) {
    const { aiSpill: _former, inputSignature, ...formula } = f;
    const isKept = result.keepsAnswer && inputSignature;
    cell.f = { ...formula, ...(aiSpill && { aiSpill }), ...(isKept && { inputSignature }) };
  }
  if (cell.f && result.isOutdated && !cell.f.ca) cell.f = { ...cell.f, ca: true };
  if (cell.f && spillRange) {
    const { si: _si, ...formula } = cell.f;
    const v_ = formulaTextAt(context.worksheet(path[0]).sheetData, path[1], path[2])!;
    cell.f = { ...formula, v_, t: "array", ref: toA1Text(spillRange) };
    if (!isDynamicArrayMark(context.model, cm)) cell.cm = ensureDynamicArrayMetadata(context);
  }
  const style = result.importRangeNumFmt === undefined ? s : applyImportRangeNumberFormat(context, s ?? 0, result);
  if ((style ?? 0) !== (s ?? 0)) cell.s = style;
  return differing.length > 0 || cell.s !== s || cell.cm !== cm || !isEqual(cell.f, f);
}

/** The user's own format takes precedence over the imported one. */
function applyImportRangeNumberFormat(context: InstructionContext, style: number, result: CalculatedCell): number {
  const { formatCode } = cellFormatOf(context.model.styleSheet, style);
  if (formatCode !== GENERAL && formatCode !== result.formerImportRangeNumFmt) return style;
  return applyNumberFormatCode(context, style, result.importRangeNumFmt ?? GENERAL);
}
