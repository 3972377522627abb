import { formatKindOf } from "@zorvy/formulas";
import type { CellPath, Span } from "@zorvy/ranges";
import { CellKind, richTextAt, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { CellIcon } from "../conditionalFormats/CellCondition.ts";
import { iconFinder } from "../conditionalFormats/iconFinder.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { type CellFormat, cellFormatAt, cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { hexOfColor, isAutomaticColor } from "../styles/colors.ts";
import { listFormatFinder } from "../validations/listFormatFinder.ts";
import { displayedTextAt } from "../values/displayedTextAt.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

/** The text that represents a picture in the filters of a file. No cell contains it. */
export const PICTURE_TEXT = "\ue001";

/** The colour of text without its own colour. */
export const TEXT_COLOR = "000000";

/** The properties of a style that filters need. */
interface FilterStyle {
  readonly fill?: string;
  readonly font: string;
  readonly isDate: boolean;
}

/** The cells of a column as a filter reads them. Rows of a merged range have the value of its first cell. */
export class ColumnCells {
  readonly #roots = new Map<number, CellPath>();
  #findListFormat: ReturnType<typeof listFormatFinder> | null = null;
  #findIcon: ReturnType<typeof iconFinder> | undefined;
  /** Cached, because few styles are in use. */
  readonly #styles = new Map<number, FilterStyle>();

  constructor(
    readonly model: SpreadsheetModel,
    readonly host: SheetContext,
    private readonly sheet: number,
    private readonly col: number,
    readonly rows: Span,
  ) {
    const [first, last] = rows;
    for (const { range } of mergeIndexOf(model.worksheet[sheet]!).search([first, col, last, col])) {
      const root: CellPath = [sheet, range[0], range[1]];
      for (let row = Math.max(first, range[0]); row <= Math.min(last, range[2]); row++) this.#roots.set(row, root);
    }
  }

  /**
   * Returns the displayed text of a row, without surrounding spaces. Numbers can be formatted for another language than
   * the user's. Errors and booleans have their English names, as in files.
   */
  textAt(row: number, locale?: string): string {
    const cell = this.cellOf(row);
    const { sheetData } = this.model.worksheet[this.sheet]!;
    const kind = sheetData.kindAt(cell[1], cell[2]);
    if (kind === CellKind.Error && sheetData.cell(cell[1], cell[2])!.zorvyVm) return PICTURE_TEXT;
    if (kind === CellKind.Boolean || kind === CellKind.Error) return storedTextAt(this.model, cell);
    const isOfOtherLanguage = locale !== undefined && kind === CellKind.Number;
    return (
      isOfOtherLanguage ? displayedTextAt(this.model, cell, locale) : this.host.displayedText(this.model, cell)
    ).trim();
  }

  numberAt(row: number): number | undefined {
    const [, top, left] = this.cellOf(row);
    const cells = this.model.worksheet[this.sheet]!.sheetData;
    return cells.kindAt(top, left) === CellKind.Number ? cells.numberAt(top, left) : undefined;
  }

  /**
   * Returns the fill colour as six hexadecimal digits. The colour of a value from a drop-down list replaces the fill.
   */
  fillColorAt(row: number): string | undefined {
    const [, top, left] = this.cellOf(row);
    if (this.#findListFormat === null) this.#findListFormat = listFormatFinder(this.model, this.sheet);
    return this.#findListFormat?.(top, left)?.color.slice(1).toUpperCase() ?? this.#styleOf(row).fill;
  }

  /** Returns the text colours as six hexadecimal digits: several for rich text. */
  fontColorsAt(row: number): readonly string[] {
    const [, top, left] = this.cellOf(row);
    const { font } = this.#styleOf(row);
    const text = richTextAt(this.model, [this.sheet, top, left]);
    if (!text) return [font];
    return [...new Set(text.r.map(({ rPr }) => hexOfColor(this.model, rPr?.color) ?? font))];
  }

  isDateAt(row: number): boolean {
    return this.#styleOf(row).isDate;
  }

  /** Whether the text has the system's default text colour. */
  hasAutomaticColor(row: number): boolean {
    return isAutomaticColor(this.model, cellFormatAt(this.model, this.cellOf(row)).font.color);
  }

  /** Returns the icon that a conditional format shows in the cell. */
  iconAt(row: number): CellIcon | undefined {
    const [, top, left] = this.cellOf(row);
    return (this.#findIcon ??= iconFinder(this.model.worksheet[this.sheet]!))(top, left);
  }

  /** Returns all numbers. The number of a merged range is only included once. */
  numbers(): number[] {
    const numbers: number[] = [];
    for (let row = this.rows[0]; row <= this.rows[1]; row++) {
      const isCovered = this.#roots.has(row) && this.#roots.get(row) === this.#roots.get(row - 1);
      const number = isCovered ? undefined : this.numberAt(row);
      if (number !== undefined) numbers.push(number);
    }
    return numbers;
  }

  /** Returns the cell that contains the value of a row. */
  cellOf(row: number): CellPath {
    return this.#roots.get(row) ?? [this.sheet, row, this.col];
  }

  #styleOf(row: number): FilterStyle {
    const [, top, left] = this.cellOf(row);
    const style = styleAt(this.model.worksheet[this.sheet]!, top, left);
    let look = this.#styles.get(style);
    if (!look) {
      const format = cellFormatOf(this.model.styleSheet, style);
      look = {
        fill: fillColorOf(this.model, format),
        font: hexOfColor(this.model, format.font.color) ?? TEXT_COLOR,
        isDate: formatKindOf(format.formatCode) === "date",
      };
      this.#styles.set(style, look);
    }
    return look;
  }
}

function fillColorOf(model: SpreadsheetModel, { fill }: CellFormat): string | undefined {
  const { patternType = "none", fgColor } = fill.patternFill ?? {};
  return patternType === "none" ? undefined : hexOfColor(model, fgColor);
}
