import { textMeasurer } from "@zorvy/graphics";
import { defaultCellFont } from "@zorvy/sheet-operations";
import { runToEnd, type Task } from "@zorvy/utils";
import { derived, type SpreadsheetModel } from "@zorvy/workbook";
import { computeSheetRowHeights } from "../fitting/computeSheetRowHeights.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnOffsets, rowOffsets, type SheetGeometry } from "../geometry/SheetGeometry.ts";
import { SheetContent } from "./SheetContent.ts";

interface MeasuredSheet {
  readonly geometry: SheetGeometry;
  readonly content: SheetContent;
}

/**
 * How large the sheets of a workbook are on paper, and what is seen there. That is the same for any paper, so it's
 * measured once.
 */
export class MeasuredSheets {
  readonly #known = new Map<number, MeasuredSheet>();
  #generation = textMeasurer.generation;

  private constructor(private readonly model: SpreadsheetModel) {}

  static readonly of = derived((model: SpreadsheetModel) => new MeasuredSheets(model));

  /** Measures a sheet at once, unless that is done. Long ones take seconds. */
  at(sheet: number): MeasuredSheet {
    return runToEnd(this.measure(sheet));
  }

  *measure(sheet: number): Task<MeasuredSheet> {
    const { model } = this;
    // A font that has come has other widths than what stood in for it.
    if (this.#generation !== textMeasurer.generation) this.#known.clear();
    this.#generation = textMeasurer.generation;
    const known = this.#known.get(sheet);
    if (known) return known;
    const worksheet = model.worksheet[sheet]!;
    const units = fontUnitsOf(defaultCellFont(model.styleSheet));
    const rows = [0, worksheet.sheetData.usedArea?.[2] ?? -1] as const;
    const fitted = yield* computeSheetRowHeights(model, sheet, rows);
    const geometry = {
      cs: columnOffsets(worksheet, units, 0),
      rs: rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units, fitted),
    };
    const measured = { geometry, content: yield* SheetContent.read(model, sheet, geometry) };
    this.#known.set(sheet, measured);
    return measured;
  }
}
