import { type EditInstruction, isSheetChange } from "@zorvy/instructions";
import { limitRangeToGrid, type Range, rangeOf } from "@zorvy/ranges";
import {
  areasToFit,
  columnRuns,
  defaultCellFont,
  defaultColumnWidth,
  type InstructionContext,
  mergeIndexOf,
  setColumnWidth,
  styleAt,
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";
import { CellLooks } from "../looks/CellLooks.ts";
import { MARGINS, SPARE_ROOM } from "./fitColumnWidthsToContent.ts";

/** Cells of a change that are looked at, and numbers among them that are measured. */
const [MAX_CELLS, MAX_MEASURED] = [100_000, 2000];

/** What may have made columns too narrow. */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Ends a change of the user's: a column that he has given no width becomes as wide as the numbers and dates that the
 * change has brought, where "####" would stand for them. It never becomes narrower. Without another cause it is what
 * the change itself has done so far. The first results of new formulas are a cause of their own.
 */
export function growColumnsToNumbers(context: InstructionContext, cause: Cause = context): void {
  const { before, steps } = cause;
  // Sheets come and go with their columns as they are.
  if (steps.some(isSheetChange)) return;
  const numbers = new ChangedNumbers(context, before);
  for (const area of areasToFit(steps)) {
    const [sheet] = area;
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(area));
    const worksheet = context.worksheet(sheet);
    for (const { first, last, column } of columnRuns(worksheet, [left, right])) {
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

  /** The widths that each column needs for what is new in a range. */
  widthsIn(sheet: number, range: Range): Map<number, NeededWidth> {
    const widths = new Map<number, NeededWidth>();
    const { before } = this;
    const worksheet = this.context.worksheet(sheet);
    const { sheetData } = worksheet;
    const merges = mergeIndexOf(worksheet);
    const worksheetBefore = before.worksheet[sheet];
    const cellsBefore = worksheetBefore?.sheetData;
    /** The largest numbers that have been measured, by their columns and styles. */
    const largest = new Map<string, number>();
    const visit = (row: number, col: number) => {
      if (this.#cellCount++ >= MAX_CELLS || this.#measuredCount >= MAX_MEASURED) return true;
      if (sheetData.kindAt(row, col) !== CellKind.Number || merges.at(row, col)) return;
      const style = styleAt(worksheet, row, col);
      const wasNumber = cellsBefore?.kindAt(row, col) === CellKind.Number;
      const styleBefore = wasNumber ? styleAt(worksheetBefore!, row, col) : undefined;
      // Columns don't follow a formula that has had a result and now gives another one.
      if (styleBefore === style && sheetData.formulaAt(row, col)) return;
      const number = sheetData.numberAt(row, col);
      // A minus takes about as much room as a digit.
      const size = number < 0 ? -10 * number : number;
      const kind = `${col} ${style}`;
      if (size <= (largest.get(kind) ?? -1)) return;
      this.#measuredCount++;
      largest.set(kind, size);
      const needed = neededWidth(this.context.model, style, number);
      // What hasn't fitted before, either, is as the user wants it.
      if (wasNumber && neededWidth(before, styleBefore!, cellsBefore.numberAt(row, col)).least >= needed.least) return;
      if (needed.least > (widths.get(col)?.least ?? 0)) widths.set(col, needed);
    };
    sheetData.walk(range, visit, { byColumns: true });
    return widths;
  }
}

/**
 * In pixels: from which width on "####" no longer stands for a number, and the one that also other programs are content
 * with.
 */
interface NeededWidth {
  readonly least: number;
  readonly good: number;
}

/** Nothing for a number that fits any cell. */
function neededWidth(model: SpreadsheetModel, style: number, number: number): NeededWidth {
  const looks = CellLooks.of(model);
  const look = looks.get(style);
  if (look.shrinks || look.rotation || look.isStacked || look.horizontal === "fill") return NONE;
  let text = looks.textOf(look, number);
  // The general format does with fewer decimals.
  if (text.number?.shorten) text = looks.textOf(look, Math.round(number));
  if (!text.number) return NONE;
  const withMargins = (width: number) => Math.ceil(width + look.indent) + MARGINS;
  const { width } = text.line;
  return { least: withMargins(width * look.font.digitShare), good: withMargins(width) + SPARE_ROOM };
}
