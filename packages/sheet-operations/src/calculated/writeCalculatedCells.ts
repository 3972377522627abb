import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, type Range, toA1Text } from "@zorvy/ranges";
import { groupBy, isEqual } from "@zorvy/utils";
import { type CellNode, CellStore, type FormulaNode, textOfRichText } from "@zorvy/workbook";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import { cellFormatOf, inheritedStyleAt } from "../styles/cellFormat.ts";
import { GENERAL } from "../styles/numberFormats.ts";
import { ensureDynamicArrayMetadata, isDynamicArrayMark } from "../values/dynamicArrayMetadata.ts";
import { writeCells } from "../values/writeCells.ts";

/** What calculation keeps on a cell. A field that it doesn't give is cleared. */
const STATE = ["spillRoot", "ai", "aiUuid", "importRangeUuid", "zorvyVm", "errorType"] as const;

/** The result of a formula, or one of the cells that it fills. */
export interface CalculatedCell extends Pick<CellNode, (typeof STATE)[number]>, Pick<FormulaNode, "aiSpill"> {
  readonly path: CellPath;
  /** As a file has it. A cell that an array has left has none. */
  readonly value?: string;
  /** None for a number. */
  readonly type?: "b" | "e" | "str" | "inlineStr";
  /** On a formula whose result is an array: the cells that it fills now. */
  readonly spillRange?: Range;
  /** The number format that an imported value has where it comes from; null where it no longer has one. */
  readonly importRangeNumFmt?: string | null;
  /** The one that it had there before, by which an imported format is told from the user's own. */
  readonly formerImportRangeNumFmt?: string;
}

/** Writes results into their cells, as a side effect and only where they differ. Answers the cells whose values have changed. */
export function writeCalculatedCells(context: InstructionContext, calculated: readonly CalculatedCell[]): CellPath[] {
  const changed: CellPath[] = [];
  for (const [sheet, results] of groupBy(calculated, ({ path }) => path[0])) {
    const sheetData = context.model.worksheet[sheet]?.sheetData;
    if (!sheetData) continue;
    const cells = new CellStore();
    for (const result of results) {
      const [, row, col] = result.path;
      const was = sheetData.cell(row, col);
      const isSameValue = hasValue(was, result);
      const cell = toCell(context, result, was, isSameValue);
      if (!isSameValue) changed.push(result.path);
      if (!isSameValue || (was && !isSameBesideValue(was, cell))) cells.setCell(row, col, cell);
    }
    writeCells(context, sheet, cells, true);
  }
  return changed;
}

function toCell(
  context: InstructionContext,
  result: CalculatedCell,
  was: CellNode | undefined,
  isSameValue: boolean,
): CellNode {
  const { path, value, type, spillRange, aiSpill } = result;
  const cell: { -readonly [Field in keyof CellNode]: CellNode[Field] } = was ? { ...was } : {};
  const inherited = was ? undefined : inheritedStyleAt(context.worksheet(path[0]), path[1], path[2]);
  if (inherited) cell.s = inherited;
  if (!isSameValue) {
    const isInline = type === "inlineStr";
    cell.t = value === undefined ? undefined : type;
    cell.v = value === undefined || isInline ? undefined : { v_: value };
    cell.is = value !== undefined && isInline ? { t: { v_: value }, r: [], rPh: [] } : undefined;
    // Value metadata describes the former value, and other programs would show it in place of the new one.
    cell.vm = undefined;
  }
  for (const name of STATE) if (cell[name] !== result[name]) cell[name] = result[name];
  if (cell.f && (aiSpill || cell.f.aiSpill)) {
    const { aiSpill: _, ...f } = cell.f;
    cell.f = aiSpill ? { ...f, aiSpill } : f;
  }
  if (cell.f && spillRange) {
    const { si, ...f } = cell.f;
    const v_ = formulaTextAt(context.worksheet(path[0]).sheetData, path[1], path[2])!;
    cell.f = { ...f, v_, t: "array", ref: toA1Text(spillRange) };
    if (!isDynamicArrayMark(context.model, cell.cm)) cell.cm = ensureDynamicArrayMetadata(context);
  }
  if (result.importRangeNumFmt !== undefined) {
    const style = applyImportRangeNumberFormat(context, cell.s ?? 0, result);
    if (style !== (cell.s ?? 0)) cell.s = style;
  }
  return cell;
}

/** A format that the user has given the cell goes before the imported one. */
function applyImportRangeNumberFormat(context: InstructionContext, style: number, result: CalculatedCell): number {
  const { formatCode } = cellFormatOf(context.model.styleSheet, style);
  if (formatCode !== GENERAL && formatCode !== result.formerImportRangeNumFmt) return style;
  return applyNumberFormatCode(context, style, result.importRangeNumFmt ?? GENERAL);
}

function hasValue(cell: CellNode | undefined, { value, type }: CalculatedCell): boolean {
  const own = cell?.is ? textOfRichText(cell.is) : cell?.v?.v_;
  return own === value && (value === undefined || (cell?.t ?? "n") === (type ?? "n"));
}

function isSameBesideValue(was: CellNode, cell: CellNode): boolean {
  return (
    was.s === cell.s && was.cm === cell.cm && isEqual(was.f, cell.f) && STATE.every((name) => was[name] === cell[name])
  );
}
