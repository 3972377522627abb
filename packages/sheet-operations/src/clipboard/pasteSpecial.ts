import { SheetOp } from "@zorvy/instructions";
import { type RangePath, WHOLE_SHEET } from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { CellStore, type WorksheetNode } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { requireNoPivotTable } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";
import { styleWithAlignment } from "../formats/setAlignment.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { copyStyles, copyWorksheet } from "../styles/copyStyles.ts";
import { GENERAL } from "../styles/numberFormats.ts";
import { trackTableExtensions } from "../tables/extendTables.ts";
import { clearOverwrittenArrays, emptyCells } from "../values/emptyCells.ts";
import { requireFittingFormulas } from "../values/requireFittingContent.ts";
import { storedTextIn } from "../values/storedTextAt.ts";
import { updateTableTexts } from "../values/updateTableTexts.ts";
import { MAX_PASTED_CELLS, type PasteRefusal } from "./buildClipboardRange.ts";
import { copiedCells, type FormulaAdjuster, toValueCell } from "./copiedCells.ts";
import { copyRules } from "./copyRules.ts";
import { PasteLayout } from "./PasteLayout.ts";
import { readCopiedRows } from "./readCopiedRows.ts";

/** The part of copied cells that is pasted. For cells without a formula, "formulas" pastes values. */
export type PasteKind = "values" | "formulas" | "styles";

/**
 * Pastes only a part of a copied range, as often as it fits into the destination, and returns the changed range. Cells
 * without a number format get that of the pasted values.
 */
export function pasteSpecial(
  context: InstructionContext,
  srcPath: RangePath,
  dstPath: RangePath,
  kind: PasteKind,
  adjustFormula?: FormulaAdjuster,
): Result<RangePath, PasteRefusal> {
  const planned = PasteLayout.of(context.model, srcPath, dstPath, {});
  if (!planned.ok) return planned;
  const layout = planned.payload;
  if (!layout) return ok(dstPath);
  if (kind === "styles") {
    copyStyles(context, layout.srcPath, layout.dstPath);
    copyRules(context, layout, { onlyFormats: true });
    return ok(layout.dstPath);
  }
  const growTables = trackTableExtensions(context, layout.dstPath);
  const pasted = pasteContents(context, layout, kind, adjustFormula);
  if (!pasted.ok) return pasted;
  growTables();
  readCopiedRows(context, layout);
  return pasted;
}

function pasteContents(
  context: InstructionContext,
  layout: PasteLayout,
  kind: "values" | "formulas",
  adjustFormula: FormulaAdjuster | undefined,
): Result<RangePath, PasteRefusal> {
  const { srcSheet, dstSheet, dstPath, targets } = layout;
  const source = copyWorksheet(context.worksheet(srcSheet));
  const contents =
    kind === "formulas" ? copiedCells(context, layout, source.sheetData, false, adjustFormula) : undefined;
  for (const range of targets) {
    const allowed = requireNoPivotTable(context, [dstSheet, ...range]);
    if (!allowed.ok) return allowed;
    const released = clearOverwrittenArrays(context, [dstSheet, ...range]);
    if (!released.ok) return released;
    emptyCells(context, [dstSheet, ...range]);
  }
  const target = context.worksheet(dstSheet);
  const merges = mergeIndexOf(target);
  const styleOf = styleFinder(context, source, target);
  const cells = new CellStore();
  let count = 0;
  const put = (row: number, col: number, from: CellStore) => {
    const [top, left] = merges.at(row, col)?.range ?? [row, col];
    // Values under a merged range would appear when it is unmerged.
    if (top !== row || left !== col || from.isFormatOnlyAt(row, col)) return;
    cells.copyCell(row, col, from);
    const source = [layout.rows.sourceOf(row), layout.cols.sourceOf(col)] as const;
    const hasLines = storedTextIn(context.model, from, row, col).includes("\n");
    cells.setStyle(row, col, styleOf(source, [row, col], hasLines));
    count++;
  };
  const all = contents ?? valuesOf(context, layout, source);
  all.walk(WHOLE_SHEET, (row, col) => put(row, col, all), { byColumns: true });
  if (count > MAX_PASTED_CELLS) return refuse("paste-too-large");
  const fitting = requireFittingFormulas(cells);
  if (!fitting.ok) return fitting;
  const area = cells.usedArea;
  // A complete rectangle makes undoing much faster.
  if (area && count === (area[2] - area[0] + 1) * (area[3] - area[1] + 1))
    context.add({ t: SheetOp.UpdateCells, path: [dstSheet, ...area], rows: cells });
  else writeCells(context, dstSheet, cells);
  updateTableTexts(context, dstPath);
  return ok(dstPath);
}

/**
 * Returns a function that finds the styles of pasted values. Target cells keep their formatting, but cells without a
 * number format get that of the value, so that dates don't become numbers. Text with several lines is wrapped, as when
 * it is typed.
 */
function styleFinder(context: InstructionContext, source: WorksheetNode, target: WorksheetNode) {
  const found = new Map<string, number>();
  return (from: readonly [number, number], to: readonly [number, number], hasLines: boolean): number => {
    const [own, brought] = [styleAt(target, ...to), styleAt(source, ...from)];
    const key = `${own},${brought},${hasLines}`;
    let style = found.get(key);
    if (style === undefined) {
      const [kept, code] = [own, brought].map((other) => cellFormatOf(context.model.styleSheet, other).formatCode);
      style = kept === GENERAL && code !== GENERAL && code !== "@" ? applyNumberFormatCode(context, own, code!) : own;
      if (hasLines) style = styleWithAlignment(context, style, { wrapText: true });
      found.set(key, style);
    }
    return style;
  };
}

/** Returns the displayed values at their target positions. Text results of formulas become shared strings. */
function valuesOf(context: InstructionContext, { sources, rows, cols }: PasteLayout, { sheetData }: WorksheetNode) {
  const cells = new CellStore();
  const copy = (row: number, col: number) => {
    const cell = toValueCell(context, sheetData, row, col);
    if (!cell) return;
    for (const across of cols.targetsOf(col)) for (const down of rows.targetsOf(row)) cells.setCell(down, across, cell);
  };
  for (const range of sources) sheetData.walk(range, copy, { byColumns: true });
  return cells;
}
