import { type EditInstruction, isSheetChange } from "@zorvy/instructions";
import { limitRangeToGrid, type Range, rangeOf } from "@zorvy/ranges";
import {
  columnSpans,
  defaultCellFont,
  defaultColumnWidth,
  findCellsToFit,
  type InstructionContext,
  mergeIndexOf,
  setColumnWidth,
  styleAt,
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";
import { CELL_MARGINS, SPARE_WIDTH } from "./fitColumnWidthsToContent.ts";

/** Limits per edit: cells that are visited, and numbers that are measured. */
const [MAX_CELLS, MAX_MEASURED] = [100_000, 2000];

/** The edit that may have made columns too narrow. */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Widens columns without a custom width, so that the numbers and dates that an edit has added aren't shown as "####".
 * Columns never become narrower. By default, `cause` is the edit so far. The first results of new formulas are a
 * separate cause.
 */
export function growColumnsToNumbers(context: InstructionContext, cause: Cause = context): void {
  const { before, steps } = cause;
  // Inserted and deleted sheets keep their column widths.
  if (steps.some(isSheetChange)) return;
  const numbers = new ChangedNumbers(context, before);
  for (const area of findCellsToFit(steps)) {
    const [sheet] = area;
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(area));
    const worksheet = context.worksheet(sheet);
    for (const { first, last, column } of columnSpans(worksheet, [left, right])) {
      if (column?.hidden || (column?.customWidth && !column.bestFit)) continue;
      for (const [col, { least, good }] of numbers.widthsIn(sheet, [top, first, bottom, last])) {
        const { digitWidth } = fontUnitsOf(defaultCellFont(before.styleSheet));
        const width = columnWidthInPixels(column?.width ?? defaultColumnWidth(worksheet), digitWidth);
        if (least > width) setColumnWidth(context, sheet, [col, col], good / digitWidth, { isFitted: true });
      }
    }
  }
}

const NONE: NeededWidth = { least: 0, good: 0 };

class ChangedNumbers {
  #cellCount = 0;
  #measuredCount = 0;

  constructor(
    private readonly context: InstructionContext,
    private readonly before: SpreadsheetModel,
  ) {}

  /** Returns the width that each column needs for the new numbers in a range. */
  widthsIn(sheet: number, range: Range): Map<number, NeededWidth> {
    const widths = new Map<number, NeededWidth>();
    const { before } = this;
    const worksheet = this.context.worksheet(sheet);
    const { sheetData } = worksheet;
    const merges = mergeIndexOf(worksheet);
    const worksheetBefore = before.worksheet[sheet];
    const cellsBefore = worksheetBefore?.sheetData;
    /** The largest measured numbers, by column and style. */
    const largest = new Map<string, number>();
    const visit = (row: number, col: number) => {
      if (this.#cellCount++ >= MAX_CELLS || this.#measuredCount >= MAX_MEASURED) return true;
      if (sheetData.kindAt(row, col) !== CellKind.Number || merges.at(row, col)) return;
      const style = styleAt(worksheet, row, col);
      const wasNumber = cellsBefore?.kindAt(row, col) === CellKind.Number;
      const styleBefore = wasNumber ? styleAt(worksheetBefore!, row, col) : undefined;
      // Columns don't grow when an existing formula returns another result.
      if (styleBefore === style && sheetData.formulaAt(row, col)) return;
      const number = sheetData.numberAt(row, col);
      // A minus sign is about as wide as a digit.
      const size = number < 0 ? -10 * number : number;
      const kind = `${col} ${style}`;
      if (size <= (largest.get(kind) ?? -1)) return;
      this.#measuredCount++;
      largest.set(kind, size);
      const needed = neededWidth(this.context.model, style, number);
      // If the previous number didn't fit either, the width is intended.
      if (wasNumber && neededWidth(before, styleBefore!, cellsBefore.numberAt(row, col)).least >= needed.least) return;
      if (needed.least > (widths.get(col)?.least ?? 0)) widths.set(col, needed);
    };
    sheetData.walk(range, visit, { byColumns: true });
    return widths;
  }
}

/**
 * In pixels: the smallest width at which the number isn't shown as "####", and the width that other programs need, too.
 */
interface NeededWidth {
  readonly least: number;
  readonly good: number;
}

/** Returns zero widths for a number that fits into any cell. */
function neededWidth(model: SpreadsheetModel, style: number, number: number): NeededWidth {
  const resolver = CellFormatResolver.of(model);
  const format = resolver.resolve(style);
  if (format.shrinks || format.rotation || format.isStacked || format.horizontal === "fill") return NONE;
  let text = resolver.textOf(format, number);
  // The general format can round to fewer decimals.
  if (text.number?.shorten) text = resolver.textOf(format, Math.round(number));
  if (!text.number) return NONE;
  const withMargins = (width: number) => Math.ceil(width + format.indent) + CELL_MARGINS;
  const { width } = text.line;
  return { least: withMargins(width * format.font.digitShare), good: withMargins(width) + SPARE_WIDTH };
}
