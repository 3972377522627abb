import { clipped, type DrawingContext } from "@zorvy/graphics";
import { intersectRanges, isWholeColumns, isWholeRows, type Range, rangeOf } from "@zorvy/ranges";
import { defaultCellFont } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { paintCells } from "../cells/paintCells.ts";
import { type DrawingItem, drawingItemsOf } from "../drawings/drawingItemsOf.ts";
import { boundingBoxOf } from "../drawings/RotatedRect.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { columnOffsets, rowOffsets, type SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SheetView } from "../scene/SheetView.ts";
import { buildPrintPages } from "./buildPrintPages.ts";
import type { PageSetup } from "./PageSetup.ts";
import { type PrintedDrawing, PrintedDrawings } from "./PrintedDrawings.ts";
import type { PrintPage } from "./PrintPage.ts";
import { printAreaOf } from "./printAreaOf.ts";
import { SheetContent } from "./SheetContent.ts";
import { trimTrailingPages } from "./trimTrailingPages.ts";

/** A workbook on paper: it cuts sheets into pages, and paints those for the preview and the printer alike. */
export class PrintedWorkbook {
  readonly #geometries = new Map<number, SheetGeometry>();
  readonly #conditions = new Map<number, SheetView["conditionAt"]>();
  readonly #drawings: PrintedDrawings;

  constructor(
    readonly model: SpreadsheetModel,
    readonly setup: PageSetup,
    /** What conditional formats make of the cells of a sheet. */
    private readonly conditionsOn: (sheet: number) => SheetView["conditionAt"],
  ) {
    this.#drawings = new PrintedDrawings(model);
  }

  /** The pages of some sheets. There is always one, be it blank. */
  pagesOf(sheets: readonly number[]): PrintPage[] {
    const pages = sheets.filter((sheet) => this.model.worksheet[sheet]).flatMap((sheet) => this.#pagesOfSheet(sheet));
    const blank: PrintPage = {
      path: [sheets[0] ?? 0, 0, 0, 0, 0],
      box: { x: 0, y: 0, width: 0, height: 0 },
      scaleFactor: 1,
    };
    return pages.length ? pages : [blank];
  }

  /** The charts and pictures of a page, when they are there to be painted. */
  drawingsOn(page: PrintPage): Promise<PrintedDrawing[]> {
    const [sheet] = page.path;
    const items = drawingItemsOf(this.model.worksheet[sheet], this.#geometryOf(sheet));
    return Promise.all(items.filter((item) => isOn(item, page)).map((item) => this.#drawings.get(sheet, item)));
  }

  /** Paints a page with its margins. The context's lengths are pixels of the paper. */
  paint(context: DrawingContext, { path, box, scaleFactor }: PrintPage, drawings: readonly PrintedDrawing[]): void {
    if (!box.width || !box.height) return;
    const { model, setup } = this;
    const [sheet] = path;
    if (!this.#conditions.has(sheet)) this.#conditions.set(sheet, this.conditionsOn(sheet));
    const conditionAt = this.#conditions.get(sheet);
    context.save();
    context.translate(setup.margins.left, setup.margins.top);
    context.scale(scaleFactor, scaleFactor);
    clipped(context, { x: 0, y: 0, width: box.width, height: box.height }, () => {
      const { showsGridLines } = setup;
      paintCells(context, {
        model,
        sheet,
        geometry: this.#geometryOf(sheet),
        origin: box,
        range: rangeOf(path),
        showsGridLines,
        conditionAt,
      });
      for (const drawing of drawings) drawing.paint(context, box);
    });
    context.restore();
  }

  #pagesOfSheet(sheet: number): PrintPage[] {
    const geometry = this.#geometryOf(sheet);
    const content = new SheetContent(this.model, sheet, geometry);
    const hasContent = (range: Range) => content.isIn(range);
    const build = (area: Range) => buildPrintPages(sheet, area, geometry, this.setup, hasContent);
    const wanted = printAreaOf(this.model, sheet);
    if (wanted.length) {
      // Whole columns end where the sheet does.
      const limited = wanted.map((range) =>
        isWholeColumns(range) || isWholeRows(range) ? content.area && intersectRanges(range, content.area) : range,
      );
      return limited.flatMap((range) => (range ? build(range) : []));
    }
    if (!content.area) return [];
    return trimTrailingPages(build(content.area), ({ path }) => content.isIn(rangeOf(path)));
  }

  #geometryOf(sheet: number): SheetGeometry {
    let geometry = this.#geometries.get(sheet);
    if (!geometry) {
      const worksheet = this.model.worksheet[sheet]!;
      const units = fontUnitsOf(defaultCellFont(this.model.styleSheet));
      geometry = {
        cs: columnOffsets(worksheet, units, 0),
        rs: rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units),
      };
      this.#geometries.set(sheet, geometry);
    }
    return geometry;
  }
}

/** To touch the edge of the page isn't enough. */
function isOn({ position }: DrawingItem, { box: page }: PrintPage): boolean {
  const box = boundingBoxOf(position);
  return (
    box.x < page.x + page.width &&
    page.x < box.x + box.width &&
    box.y < page.y + page.height &&
    page.y < box.y + box.height
  );
}
