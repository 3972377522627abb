import { textMeasurer } from "@zorvy/graphics";
import { defaultCellFont } from "@zorvy/sheet-operations";
import { runToEnd, type Task } from "@zorvy/utils";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { computeSheetRowHeights } from "../fitting/computeSheetRowHeights.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnOffsets, rowOffsets, type SheetGeometry } from "../geometry/SheetGeometry.ts";
import { SheetContent } from "./SheetContent.ts";

interface MeasuredSheet {
  readonly geometry: SheetGeometry;
  readonly content: SheetContent;
}

/**
 * The geometry and printed contents of the sheets in a workbook. They don't depend on the paper, so they are measured
 * once.
 */
export class MeasuredSheets {
  readonly #known = new Map<number, MeasuredSheet>();
  #generation = textMeasurer.generation;

  private constructor(private readonly model: SpreadsheetModel) {}

  static readonly of = memoizeByObject((model: SpreadsheetModel) => new MeasuredSheets(model));

  /** Measures a sheet without pausing, unless it was measured before. A long sheet takes seconds. */
  at(sheet: number): MeasuredSheet {
    return runToEnd(this.measure(sheet));
  }

  *measure(sheet: number): Task<MeasuredSheet> {
    const { model } = this;
    // A font that was loaded since then has other widths than its fallback.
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
