import { formatKindOf } from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import { CellKind, richTextAt, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { CellIcon } from "../conditionalFormats/CellCondition.ts";
import { iconFinder } from "../conditionalFormats/iconFinder.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import type { Run } from "../lines/runs.ts";
import { type CellFormat, cellFormatAt, cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { hexOfColor, isAutomaticColor } from "../styles/colors.ts";
import { listLookFinder } from "../validations/listLookFinder.ts";
import { displayedTextAt } from "../values/displayedTextAt.ts";
import { storedTextAt } from "../values/storedTextAt.ts";

/** What the filters of a file call a cell that shows a picture. No cell has this text. */
export const PICTURE_TEXT = "\ue001";

/** Texts without a colour of their own have this one. */
export const TEXT_COLOR = "000000";

/** What a style says of a cell. */
interface StyleLook {
  readonly fill?: string;
  readonly font: string;
  readonly isDate: boolean;
}

/** What a filter sees in the rows of one column. A row that a merged range covers has what its root has. */
export class ColumnCells {
  readonly #roots = new Map<number, CellPath>();
  #findListLook: ReturnType<typeof listLookFinder> | null = null;
  #findIcon: ReturnType<typeof iconFinder> | undefined;
  /** Styles are few, so each is looked at once. */
  readonly #styles = new Map<number, StyleLook>();

  constructor(
    readonly model: SpreadsheetModel,
    readonly host: SheetContext,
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

  /**
   * The text that a row shows, without the spaces around it. Numbers can be read as in another language than the
   * user's. Files name errors and booleans in English.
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

  /** Of the fill, as six hex digits. A list of values colours cells over their fill. */
  fillColorAt(row: number): string | undefined {
    const [, top, left] = this.cellOf(row);
    if (this.#findListLook === null) this.#findListLook = listLookFinder(this.model, this.sheet);
    return this.#findListLook?.(top, left)?.color.slice(1).toUpperCase() ?? this.#styleOf(row).fill;
  }

  /** Of the text, as six hex digits: several where its words differ. */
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

  #styleOf(row: number): StyleLook {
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
