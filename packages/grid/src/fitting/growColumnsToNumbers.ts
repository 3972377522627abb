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
} from "@zorvy/sheet-operations";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { TEXT_PADDING } from "../cells/placeText.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnWidthInPixels } from "../geometry/SheetGeometry.ts";
import { CellLooks } from "../looks/CellLooks.ts";

/** So many cells of a change are looked at. */
const MOST_CELLS = 2000;
/** So many of its formulas are worked out for this. Their results come into their cells only later. */
const MOST_FORMULAS = 4;
/** The line of the cell belongs to it too. */
const MARGINS = 2 * TEXT_PADDING + 1;

/** What may have made columns too narrow. */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Ends a change of the user's: a column that he has given no width becomes as wide as the numbers and dates that the change has
 * brought, where "####" would stand for them. It never becomes narrower. Without another cause it is what the change itself has done so
 * far.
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
      for (const [col, needed] of numbers.widthsIn(sheet, [top, first, bottom, last])) {
        const { digitWidth } = fontUnitsOf(defaultCellFont(before.styleSheet));
        const width = columnWidthInPixels(column?.width ?? defaultColumnWidth(worksheet), digitWidth);
        if (needed > width) setColumnWidth(context, sheet, [col, col], needed / digitWidth, { isFitted: true });
      }
    }
  }
}

class ChangedNumbers {
  #cellCount = 0;
  #formulaCount = 0;

  constructor(
    private readonly context: InstructionContext,
    private readonly before: SpreadsheetModel,
  ) {}

  /** The width in pixels that each column needs for what is new in a range. */
  widthsIn(sheet: number, range: Range): Map<number, number> {
    const widths = new Map<number, number>();
    const { before } = this;
    const { model } = this.context;
    const { sheetData } = this.context.worksheet(sheet);
    const merges = mergeIndexOf(this.context.worksheet(sheet));
    const visit = (row: number, col: number) => {
      if (this.#cellCount++ >= MOST_CELLS) return true;
      const number = merges.at(row, col) ? undefined : this.#numberAt([sheet, row, col]);
      if (number === undefined) return;
      const needed = neededWidth(model, [sheet, row, col], number);
      const cellsBefore = before.worksheet[sheet]?.sheetData;
      // What hasn't fitted before, either, is as the user wants it.
      const isNew =
        cellsBefore?.kindAt(row, col) !== CellKind.Number ||
        neededWidth(before, [sheet, row, col], cellsBefore.numberAt(row, col)) < needed;
      if (isNew) widths.set(col, Math.max(widths.get(col) ?? 0, needed));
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

/** In pixels. Nothing for a number that fits any cell. */
function neededWidth(model: SpreadsheetModel, [sheet, row, col]: CellPath, number: number): number {
  const looks = CellLooks.of(model);
  const look = looks.get(styleAt(model.worksheet[sheet]!, row, col));
  if (look.shrinks || look.rotation || look.isStacked || look.horizontal === "fill") return 0;
  let text = looks.textOf(look, number);
  // The general format does with fewer decimals.
  if (text.number?.shorten) text = looks.textOf(look, Math.round(number));
  return text.number ? Math.ceil(text.line.width * look.font.digitShare + look.indent) + MARGINS : 0;
}
