import type { CellPath } from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { type CellIcon, iconFinder } from "../conditionalFormats/iconFinder.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import type { Run } from "../lines/runs.ts";
import { type CellFormat, cellFormatAt } from "../styles/cellFormat.ts";
import { hexOfColor, isAutomaticColor } from "../styles/colors.ts";
import { listLookFinder } from "../validations/listLookFinder.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

/** What a filter sees in the rows of one column. A row that a merged range covers has what its root has. */
export class ColumnCells {
  readonly #roots = new Map<number, CellPath>();
  #findListLook: ReturnType<typeof listLookFinder> | null = null;
  #findIcon: ReturnType<typeof iconFinder> | undefined;

  constructor(
    readonly model: SpreadsheetModel,
    private readonly host: SheetContext,
    private readonly sheet: number,
    private readonly col: number,
    readonly rows: Run,
  ) {
    const [first, last] = rows;
    for (const { range } of mergeIndexOf(model.worksheet[sheet]!).search([first, col, last, col])) {
      const root: CellPath = [sheet, range[0], range[1]];
      for (let row = Math.max(first, range[0]); row <= Math.min(last, range[2]); row++) this.#roots.set(row, root);
    }
  }

  /** Without the blanks around it. Files name errors and booleans in English. */
  textAt(row: number): string {
    const cell = this.cellOf(row);
    const kind = this.model.worksheet[this.sheet]!.sheetData.kindAt(cell[1], cell[2]);
    if (kind === CellKind.Boolean || kind === CellKind.Error) return storedTextAt(this.model, cell);
    return this.host.displayedText(this.model, cell).trim();
  }

  numberAt(row: number): number | undefined {
    const [, top, left] = this.cellOf(row);
    const cells = this.model.worksheet[this.sheet]!.sheetData;
    return cells.kindAt(top, left) === CellKind.Number ? cells.numberAt(top, left) : undefined;
  }

  /** Of the fill or the font, as six hex digits. A list of values colours cells over their fill. */
  colorAt(row: number, ofFill: boolean): string | undefined {
    const cell = this.cellOf(row);
    const format = cellFormatAt(this.model, cell);
    if (!ofFill) return hexOfColor(this.model, format.font.color);
    return this.listColorAt(row) ?? fillColorOf(this.model, format);
  }

  /** What a list of values gives its item, as six hex digits. */
  listColorAt(row: number): string | undefined {
    const [, top, left] = this.cellOf(row);
    if (this.#findListLook === null) this.#findListLook = listLookFinder(this.model, this.sheet);
    return this.#findListLook?.(top, left)?.color.slice(1).toUpperCase();
  }

  /** Whether its text has the colour of the system's texts. */
  hasAutomaticColor(row: number): boolean {
    return isAutomaticColor(this.model, cellFormatAt(this.model, this.cellOf(row)).font.color);
  }

  /** The icon that a conditional format shows in the cell. */
  iconAt(row: number): CellIcon | undefined {
    const [, top, left] = this.cellOf(row);
    return (this.#findIcon ??= iconFinder(this.model.worksheet[this.sheet]!))(top, left);
  }

  /** All its numbers, that of a merged range once. */
  numbers(): number[] {
    const numbers: number[] = [];
    for (let row = this.rows[0]; row <= this.rows[1]; row++) {
      const isCovered = this.#roots.has(row) && this.#roots.get(row) === this.#roots.get(row - 1);
      const number = isCovered ? undefined : this.numberAt(row);
      if (number !== undefined) numbers.push(number);
    }
    return numbers;
  }

  /** The cell that says what a row has. */
  cellOf(row: number): CellPath {
    return this.#roots.get(row) ?? [this.sheet, row, this.col];
  }
}

export function fillColorOf(model: SpreadsheetModel, { fill }: CellFormat): string | undefined {
  const { patternType = "none", fgColor } = fill.patternFill ?? {};
  return patternType === "none" ? undefined : hexOfColor(model, fgColor);
}
