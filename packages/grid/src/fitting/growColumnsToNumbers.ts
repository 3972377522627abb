import { type EditInstruction, formulaTextAt, isSheetChange } from "@zorvy/instructions";
import { type CellPath, limitRangeToGrid, type Range, rangeOf } from "@zorvy/ranges";
import {
  areasToFit,
  columnRuns,
  defaultCellFont,
  defaultColumnWidth,
  type InstructionContext,
  mergeIndexOf,
  setColumnWidth,
  styleAt,
  styleForResult,
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";
import { CellLooks } from "../looks/CellLooks.ts";
import { MARGINS, SPARE_ROOM } from "./fitColumnWidthsToContent.ts";

/** So many cells of a change are looked at. */
const MOST_CELLS = 2000;
/** So many of its formulas are worked out for this. Their results come into their cells only later. */
const MOST_FORMULAS = 4;

/** What may have made columns too narrow. */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Ends a change of the user's: a column that he has given no width becomes as wide as the numbers and dates that the
 * change has brought, where "####" would stand for them. It never becomes narrower. Without another cause it is what
 * the change itself has done so far.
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
  #formulaCount = 0;

  constructor(
    private readonly context: InstructionContext,
    private readonly before: SpreadsheetModel,
  ) {}

  /** The widths that each column needs for what is new in a range. */
  widthsIn(sheet: number, range: Range): Map<number, NeededWidth> {
    const widths = new Map<number, NeededWidth>();
    const { before } = this;
    const { sheetData } = this.context.worksheet(sheet);
    const merges = mergeIndexOf(this.context.worksheet(sheet));
    const visit = (row: number, col: number) => {
      if (this.#cellCount++ >= MOST_CELLS) return true;
      const number = merges.at(row, col) ? undefined : this.#numberAt([sheet, row, col]);
      if (number === undefined) return;
      const style = styleForResult(this.context, [sheet, row, col], number);
      const needed = neededWidth(this.context.model, style, number);
      const cellsBefore = before.worksheet[sheet]?.sheetData;
      // What hasn't fitted before, either, is as the user wants it.
      const isNew =
        cellsBefore?.kindAt(row, col) !== CellKind.Number ||
        neededWidth(before, styleAt(before.worksheet[sheet]!, row, col), cellsBefore.numberAt(row, col)).least <
          needed.least;
      if (isNew && needed.least > (widths.get(col)?.least ?? 0)) widths.set(col, needed);
    };
    sheetData.walk(range, visit, { byColumns: true });
    return widths;
  }

  #numberAt(path: CellPath): number | undefined {
    const [sheet, row, col] = path;
    const { model, host } = this.context;
    const { sheetData } = model.worksheet[sheet]!;
    if (sheetData.kindAt(row, col) === CellKind.Number) return sheetData.numberAt(row, col);
    const formula = sheetData.kindAt(row, col) === CellKind.Blank ? formulaTextAt(sheetData, row, col) : undefined;
    if (!formula || this.#formulaCount++ >= MOST_FORMULAS) return undefined;
    const found = host.evaluate?.(model, `+${formula}`, path);
    const value = found && "values" in found ? found.values[0] : undefined;
    return typeof value === "number" ? value : undefined;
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
