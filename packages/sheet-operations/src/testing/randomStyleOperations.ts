/*
 * Draws random arguments for writing values and formulas, formatting, borders, merges, sizes and
 * calculated results. Formatting works on a selection of one or more ranges of one sheet, sizes
 * and visibility on the row and column spans of a block, and values mostly on a single cell.
 * Constant lists supply the inputs, and `formula` builds texts from addresses on the sheet that
 * will hold them. Arguments are rolled before the operation runs, so adding or reordering a roll
 * changes all that follows from the same sequence of dice.
 */
import { cellText, type RangePath, rangeOf, type Span, WHOLE_SHEET } from "@zorvy/ranges";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { applyBorders } from "../borders/applyBorders.ts";
import { processCalculationResult } from "../calculated/processCalculationResult.ts";
import type { CalculatedCell } from "../calculated/writeCalculatedCells.ts";
import { clearAll, clearContents, clearFormats } from "../clearing/clearCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setAlignment } from "../formats/setAlignment.ts";
import { setFill } from "../formats/setFill.ts";
import { setFont } from "../formats/setFont.ts";
import { setNumberFormat } from "../formats/setNumberFormat.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { unmergeCells } from "../merges/unmergeCells.ts";
import { setRowsColumnsVisibility } from "../sizes/setRowsColumnsVisibility.ts";
import { resetRowHeight, setColumnWidth, setRowHeight } from "../sizes/setSizes.ts";
import { cellFormatAt } from "../styles/cellFormat.ts";
import { copyStyles } from "../styles/copyStyles.ts";
import { setNumberFormatDecimals } from "../styles/numberFormats.ts";
import { writeCellText } from "../typing/writeCellText.ts";
import { writeListValue } from "../typing/writeListValue.ts";
import { type CellValue, setArrayFormula, setCellValueWithType } from "../values/setCellValues.ts";
import { unlinkImportRangeCell } from "../values/unlinkImportRangeCell.ts";
import type { RandomOperation } from "./randomOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

/**
 * Texts as a user types them with Russian settings: a space between thousands, a decimal comma, a
 * localised function name and semicolons between arguments. Some are unfinished formulas, and the
 * apostrophe marks 007 as text.
 */
const typedTexts = ["1 234,5", "15%", "15.03.2024", "'007", "a\nb", "=СУММ(A:A;1,5", "=A1:A9*2", "=1+", "", "истина"];
/**
 * Strings here are values and not typed input, so "=no formula" is passed as a plain string;
 * formulas are passed as an object with `formula`. JavaScript writes numbers from 1e21 on with an
 * exponent.
 */
const values: readonly CellValue[] = [
  -12.5,
  1e21,
  true,
  "",
  "Итого",
  " two\nlines ",
  "=no formula",
  { r: [{ t: { v_: "plain " } }, { rPr: { b: true }, t: { v_: "bold" } }] },
];
const colors = [{ rgb: "FFFFE599" }, { theme: 4, tint: 0.5 }];

function selection({ model }: InstructionContext, dice: SheetDice): RangePath[] {
  const sheet = dice.sheet(model);
  // One selection in thirty is the whole sheet. Of the rest, one in four has two ranges, which are
  // on the same sheet and may overlap.
  if (dice.oneIn(30)) return [[sheet, ...WHOLE_SHEET]];
  return Array.from({ length: dice.oneIn(4) ? 2 : 1 }, () => dice.range(model, sheet));
}

function formula({ model }: InstructionContext, dice: SheetDice, sheet: number): string {
  // Drops the sheet index, so the formula refers to its own sheet. The cell is rolled anew at each
  // call, and it may be the very cell that gets the formula.
  const address = () => cellText(...(dice.cell(model, sheet).slice(1) as [number, number]));
  // The whole list is built before the pick, so three addresses are rolled even if a text without
  // any is chosen.
  return dice.pick([`=${address()}*2`, `=sum(${address()}:${address()}`, "=TODAY()", "=1+"]);
}

function lines({ model }: InstructionContext, dice: SheetDice): [sheet: number, rows: Span, columns: Span] {
  const [sheet, top, left, bottom, right] = dice.block(model);
  return [sheet, [top, bottom], [left, right]];
}

/** Operations on values, formatting, borders, merged cells and sizes. */
export const randomStyleOperations: Readonly<Record<string, RandomOperation>> = {
  writeCellText: (context, dice) => writeCellText(context, dice.cell(context.model), dice.pick(typedTexts)),
  // The two cells are drawn independently and may be on different sheets.
  writeListValue: (context, dice) => writeListValue(context, dice.cell(context.model), dice.cell(context.model)),
  setValue: (context, dice) => setCellValueWithType(context, dice.cell(context.model), dice.pick(values)),
  setFormula(context, dice) {
    const cell = dice.cell(context.model);
    // The cell is drawn first because the addresses in the formula must come from its sheet.
    return setCellValueWithType(context, cell, { formula: formula(context, dice, cell[0]) });
  },
  setArrayFormula(context, dice) {
    const path = dice.block(context.model);
    return setArrayFormula(context, path, formula(context, dice, path[0]));
  },
  unlinkImportRangeCell(context, dice) {
    const sheet = dice.sheet(context.model);
    // Searches one whole sheet. If it has no array formulas, the pick gives undefined and nothing
    // is unlinked.
    const array = dice.pick(findArrayFormulas(context.model, [sheet, ...WHOLE_SHEET]));
    if (array) unlinkImportRangeCell(context, [sheet, array.root[0], array.root[1]]);
  },
  clearContents: (context, dice) => clearContents(context, [dice.range(context.model)]),
  clearFormats: (context, dice) => clearFormats(context, selection(context, dice)),
  // Takes a single range and not a selection, so the one-in-thirty roll for the whole sheet
  // doesn't apply to clearing values.
  clearAll: (context, dice) => clearAll(context, [dice.range(context.model)]),
  setFont(context, dice) {
    const changes = [
      { b: true },
      { b: false, u: "double" },
      { name: "Tinos", sz: 14 },
      { color: dice.pick(colors) },
    ] as const;
    setFont(context, selection(context, dice), dice.pick(changes));
  },
  setFill: (context, dice) => setFill(context, selection(context, dice), dice.pick([...colors, undefined])),
  setAlignment(context, dice) {
    const changes = [{ horizontal: "center" }, { vertical: "top", indent: 2 }, { wrapText: true }, { clipText: true }];
    setAlignment(context, selection(context, dice), dice.pick(changes));
  },
  setNumberFormat(context, dice) {
    // Takes the format of a random cell, which needn't be in the selection, and gives it 0 to 3
    // decimals. It is computed even if one of the fixed formats is picked.
    const own = setNumberFormatDecimals(
      cellFormatAt(context.model, dice.cell(context.model)).formatCode,
      dice.below(4),
    );
    return setNumberFormat(context, selection(context, dice), dice.pick(["0%", "dd.mm.yyyy", '#,##0 "₽"', own]));
  },
  copyStyles(context, dice) {
    const [sheet, top, left, bottom, right] = dice.range(context.model);
    const [, row, col] = dice.cell(context.model, sheet);
    // Whole columns or rows in the source stay whole in the target. Source [0, -1, 2, -1, 3] with
    // the cell at row 5, column 7 gives target [0, -1, 7, -1, 9]. Otherwise the target is four
    // rows by three columns, whatever the size of the source.
    const [first, start] = [top < 0 ? -1 : row, left < 0 ? -1 : col];
    copyStyles(
      context,
      [sheet, top, left, bottom, right],
      [sheet, first, start, first < 0 ? -1 : row + 3, start < 0 ? -1 : col + 2],
    );
  },
  applyBorders(context, dice) {
    const line = { style: dice.pick(["thin", "double", "none"]), color: dice.pick(colors) };
    // Each of the seven sides is kept with a chance of one half, and all that are kept share one
    // line. If none is kept, an empty object is passed.
    const sides = ["top", "left", "bottom", "right", "innerHorizontal", "innerVertical", "diagonalUp"].filter(() =>
      dice.oneIn(2),
    );
    applyBorders(context, selection(context, dice), Object.fromEntries(sides.map((side) => [side, line])));
  },
  mergeSelections(context, dice) {
    // Mostly a block; one time in ten a range, which may have whole rows or columns. Whole columns
    // have a top of -1, and for them `across` stays false without a roll.
    const path = dice.oneIn(10) ? dice.range(context.model) : dice.block(context.model);
    return mergeSelections(context, path[0], [rangeOf(path)], {
      alignCenter: dice.oneIn(2),
      across: path[1] >= 0 && dice.oneIn(3),
    });
  },
  unmergeCells: (context, dice) => unmergeCells(context, selection(context, dice)),
  setSize(context, dice) {
    const [sheet, rows, columns] = lines(context, dice);
    // Half of the calls set a width of 4 to 33, a sixth reset the row height and a third set a
    // height of 10 to 39.
    if (dice.oneIn(2)) setColumnWidth(context, sheet, columns, 4 + dice.below(30));
    else if (dice.oneIn(3)) resetRowHeight(context, sheet, rows);
    else setRowHeight(context, sheet, rows, 10 + dice.below(30));
  },
  setRowsColumnsVisibility(context, dice) {
    const [sheet, rows, columns] = lines(context, dice);
    // Rolled once and kept, because the kind and the span passed below must agree.
    const isRows = dice.oneIn(2);
    return setRowsColumnsVisibility(
      context,
      sheet,
      isRows ? "rows" : "columns",
      isRows ? rows : columns,
      dice.oneIn(2),
    );
  },
  processCalculationResult(context, dice) {
    const path = dice.range(context.model);
    const { sheetData } = context.worksheet(path[0]);
    const results: CalculatedCell[] = [];
    sheetData.walk(rangeOf(path), (row, col) => {
      // Makes up a result from 0 to 99, as text, for cells with a formula only. The results are
      // collected first and written after the walk, so the store doesn't change while it is being
      // walked.
      if (sheetData.formulaAt(row, col)) results.push({ path: [path[0], row, col], value: `${dice.below(100)}` });
    });
    processCalculationResult(context, results);
  },
};
