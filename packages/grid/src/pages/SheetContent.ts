/*
 * Finds out which cells, overflowing texts and drawings of a worksheet leave a mark on paper, for
 * the sheet as a whole and for single ranges. `read` is the way to get an instance: it collects
 * the text overflows in steps that yield in between, and only then computes the area, which
 * depends on those overflows and on the drawings. Afterwards `isIn` answers for a range from the
 * same state. The overflows are computed once, so an instance doesn't follow later changes to the
 * texts.
 */
import { MAX_COLUMNS, MAX_ROWS, type Range, type Span } from "@zorvy/ranges";
import { mergeIndexOf, styleAt } from "@zorvy/sheet-operations";
import type { Task } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import { findTextOverflow } from "../cells/findTextOverflow.ts";
import { placeText } from "../cells/placeText.ts";
import { MAX_OVERFLOW_COLUMNS } from "../cells/placeTexts.ts";
import { type DrawingItem, drawingItemsOf } from "../drawings/drawingItemsOf.ts";
import { boundingBoxOf, boxesOverlap } from "../drawings/RotatedRect.ts";
import { CellFormatResolver } from "../formats/CellFormatResolver.ts";
import { cellValueAt } from "../formats/CellText.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";

/** Invisible on paper. */
const PAPER_COLOR = "#FFFFFF";
/**
 * The number of rows walked between two yields: used rows 0 to 449 take three steps, 0–199,
 * 200–399 and 400–449.
 */
const ROWS_AT_ONCE = 200;

/** The parts of a sheet that are visible on paper: values, borders, fills, charts and pictures. */
export class SheetContent {
  /** The range from the first cell of the sheet to the last visible one, or `undefined` for an empty sheet. */
  area: Range | undefined;
  readonly drawings: readonly DrawingItem[];
  readonly #worksheet: WorksheetNode;
  readonly #formatResolver: CellFormatResolver;
  /** The columns that overflowing text covers, for each row where it extends beyond the last cell. */
  readonly #overflows = new Map<number, Span>();

  private constructor(
    private readonly model: SpreadsheetModel,
    sheet: number,
    private readonly geometry: SheetGeometry,
  ) {
    this.#worksheet = model.worksheet[sheet]!;
    this.#formatResolver = CellFormatResolver.of(model);
    // Drawings without a width or height are dropped here, so they neither extend the area nor
    // make a range count as filled.
    this.drawings = drawingItemsOf(this.#worksheet, geometry).filter(
      ({ position }) => position.width && position.height,
    );
  }

  static *read(model: SpreadsheetModel, sheet: number, geometry: SheetGeometry): Task<SheetContent> {
    const content = new SheetContent(model, sheet, geometry);
    yield* content.#findOverflows();
    content.area = content.#findArea();
    return content;
  }

  isIn(range: Range): boolean {
    let isSeen = false;
    // The callback returns its result to end the walk at the first visible cell. If the walk went
    // on, an empty cell would set `isSeen` back to false.
    this.#worksheet.sheetData.walk(range, (row, col) => (isSeen = this.#isSeen(row, col)));
    for (let row = range[0]; row <= range[2] && !isSeen && this.#overflows.size; row++) {
      // Both ends of a span are inclusive: text over columns 2 to 5 counts for a range of columns
      // 4 to 7, because 2 <= 7 and 5 >= 4.
      const span = this.#overflows.get(row);
      isSeen = !!span && span[0] <= range[3] && span[1] >= range[1];
    }
    const box = getRangeRect(range, this.geometry);
    return isSeen || this.drawings.some(({ position }) => boxesOverlap(boundingBoxOf(position), box));
  }

  #isSeen(row: number, col: number): boolean {
    const { sheetData } = this.#worksheet;
    if (this.geometry.cs.isHidden(col) || this.geometry.rs.isHidden(row)) return false;
    if (sheetData.kindAt(row, col) > CellKind.Blank) return true;
    const { fill, border } = this.#formatResolver.resolve(sheetData.styleAt(row, col) ?? 0);
    // Any border counts. A plain white fill doesn't, in upper or lower case, but a white one with
    // a hatch or gradient does.
    return !!border || (!!fill && (fill.color.toUpperCase() !== PAPER_COLOR || !!fill.hatch || !!fill.gradient));
  }

  #findArea(): Range | undefined {
    const { sheetData, mergeCells } = this.#worksheet;
    let [bottom, right] = [-1, -1];
    const whole = [0, 0, MAX_ROWS - 1, MAX_COLUMNS - 1] as const;
    // Going backwards, the first visible cell lies in the last visible row. The comparison makes
    // the callback return true for row 0 too, and `bottom` stays -1 if nothing is visible.
    sheetData.walk(whole, (row, col) => this.#isSeen(row, col) && (bottom = row) >= 0, { backwards: true });
    const byColumns = { backwards: true, byColumns: true };
    sheetData.walk(whole, (row, col) => this.#isSeen(row, col) && (right = col) >= 0, byColumns);
    if (mergeCells.mergeCell.length && bottom >= 0) {
      // The search range is fixed before the loop widens `bottom` and `right`.
      for (const { range } of mergeIndexOf(this.#worksheet).search([0, 0, bottom, right])) {
        // Whole rows and columns don't extend the area to the end of the sheet.
        if (!this.#isSeen(range[0], range[1])) continue;
        // The two directions are separate: a merge down to the end of the sheet leaves `bottom`
        // alone but can still move `right`.
        if (range[2] < MAX_ROWS - 1) bottom = Math.max(bottom, range[2]);
        if (range[3] < MAX_COLUMNS - 1) right = Math.max(right, range[3]);
      }
    }
    // `bottom` needs no such step, because overflowing text starts in a visible cell that the
    // walks have already counted.
    for (const [, last] of this.#overflows.values()) right = Math.max(right, last);
    const { cs, rs } = this.geometry;
    for (const { position } of this.drawings) {
      const { x, y, width, height } = boundingBoxOf(position);
      bottom = Math.max(bottom, lastBefore(rs, y + height));
      right = Math.max(right, lastBefore(cs, x + width));
    }
    // A sheet with nothing but drawings still gets an area, since they raise both limits from -1.
    return bottom < 0 || right < 0 ? undefined : [0, 0, bottom, right];
  }

  /** Only the text of a row's last cell can overflow beyond all cells. */
  *#findOverflows(): Task<void> {
    const { model, geometry } = this;
    const worksheet = this.#worksheet;
    const { sheetData, mergeCells } = worksheet;
    const { cs, rs } = geometry;
    const { usedArea } = sheetData;
    if (!usedArea) return;
    // Indexed by the row number in the sheet, so it also has entries for the rows above the used
    // area.
    const known = new Uint8Array(usedArea[2] + 1);
    const visit = (row: number, col: number) => {
      const kind = known[row] ? CellKind.None : sheetData.kindAt(row, col);
      if (kind <= CellKind.Blank) return;
      // Set before the checks below, so a hidden, merged or numeric last cell settles its row and
      // no cell to the left of it is tried.
      known[row] = 1;
      if (cs.isHidden(col) || rs.isHidden(row)) return;
      if (mergeCells.mergeCell.length && mergeIndexOf(worksheet).at(row, col)) return;
      const format = this.#formatResolver.resolve(styleAt(worksheet, row, col));
      // Wrapped text and numbers never overflow. Checking first saves the slow wrapping.
      if (format.wraps || (kind === CellKind.Number && !format.isText)) return;
      const value = cellValueAt(model, worksheet, row, col);
      if (value === undefined || value === "") return;
      const text = placeText(
        format,
        this.#formatResolver.textOf(format, value),
        getRangeRect([row, col, row, col], geometry),
      );
      if (!text.overflow) return;
      const { last } = findTextOverflow(worksheet, cs, row, col, 0, text.overflow[1], true);
      if (last > col) this.#overflows.set(row, [col, Math.min(last, col + MAX_OVERFLOW_COLUMNS)]);
    };
    const [first, left, last, right] = usedArea;
    for (let top = first; top <= last; top += ROWS_AT_ONCE) {
      const bottom = Math.min(top + ROWS_AT_ONCE - 1, last);
      // Columns are visited from right to left, so the first filled cell that `visit` meets in a
      // row is the row's last.
      sheetData.walk([top, left, bottom, right], visit, { byColumns: true, backwards: true });
      yield;
    }
  }
}

function lastBefore(offsets: SheetGeometry["cs"], place: number): number {
  const line = offsets.indexAt(place);
  return offsets.at(line) < place ? line : line - 1;
}
