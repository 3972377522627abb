import { type Box, clipped, type DrawingContext, type Picture } from "@zorvy/graphics";
import { intersectRanges, isWholeColumns, isWholeRows, type Range, rangeOf } from "@zorvy/ranges";
import { defaultCellFont } from "@zorvy/sheet-operations";
import { runToEnd } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { computeSheetRowHeights } from "../cells/computeSheetRowHeights.ts";
import { loadCellPicture } from "../cells/loadCellPicture.ts";
import { paintCells } from "../cells/paintCells.ts";
import { type DrawingItem, drawingItemsOf } from "../drawings/drawingItemsOf.ts";
import { boundingBoxOf } from "../drawings/RotatedRect.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import { columnOffsets, rowOffsets, type SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SheetView } from "../scene/SheetView.ts";
import { buildPrintPages } from "./buildPrintPages.ts";
import type { PageSetup } from "./PageSetup.ts";
import { type PrintedDrawing, PrintedDrawings } from "./PrintedDrawings.ts";
import type { PrintPage } from "./PrintPage.ts";
import { printAreaOf } from "./printAreaOf.ts";
import { SheetContent } from "./SheetContent.ts";
import { ROUNDING } from "./splitIntoPageBands.ts";
import { trimTrailingPages } from "./trimTrailingPages.ts";

/** So much of the widest border lies outside its cell. */
const BORDER_ROOM = 2;

/** A workbook on paper: it cuts sheets into pages, and paints those for the preview and the printer alike. */
export class PrintedWorkbook {
  readonly #geometries = new Map<number, SheetGeometry>();
  readonly #conditions = new Map<number, SheetView["conditionAt"]>();
  readonly #drawings: PrintedDrawings;
  /** Those that stand in cells, by their names. */
  readonly #pictures = new Map<string, Picture>();
  #loadingPictures: Promise<unknown> | undefined;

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

  get hasCellPictures(): boolean {
    return Object.keys(this.model.zorvyRichData.richData).length > 0;
  }

  /** The charts and pictures of a page, when they are there to be painted. Those in its cells are there then too. */
  async drawingsOn(page: PrintPage): Promise<PrintedDrawing[]> {
    const [sheet] = page.path;
    await (this.#loadingPictures ??= this.#loadCellPictures());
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
    const geometry = this.#geometryOf(sheet);
    const pictureOf = (name: string) => this.#pictures.get(name);
    const view = { model, sheet, geometry, origin: box, range: rangeOf(path), isPaper: true, conditionAt, pictureOf };
    clipped(context, withFrame(box, getRangeRect(view.range, geometry)), () =>
      paintCells(context, { ...view, showsGridLines: setup.showsGridLines }),
    );
    const { width, height } = box;
    if (drawings.length) {
      clipped(context, { x: 0, y: 0, width, height }, () => {
        for (const drawing of drawings) drawing.paint(context, box);
      });
    }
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

  #loadCellPictures(): Promise<unknown> {
    const load = async (name: string) => this.#pictures.set(name, await loadCellPicture(this.model, name));
    return Promise.all(Object.keys(this.model.zorvyRichData.richData).map(load));
  }

  #geometryOf(sheet: number): SheetGeometry {
    let geometry = this.#geometries.get(sheet);
    if (!geometry) {
      const worksheet = this.model.worksheet[sheet]!;
      const units = fontUnitsOf(defaultCellFont(this.model.styleSheet));
      const rows = [0, worksheet.sheetData.usedArea?.[2] ?? -1] as const;
      const fitted = runToEnd(computeSheetRowHeights(this.model, sheet, rows));
      geometry = {
        cs: columnOffsets(worksheet, units, 0),
        rs: rowOffsets(worksheet.sheetData, worksheet.sheetFormatPr, units, fitted),
      };
      this.#geometries.set(sheet, geometry);
    }
    return geometry;
  }
}

/** What is painted of a page, with the borders around it. Where a cell goes on on the next page there are none. */
function withFrame({ x, y, width, height }: Box, cells: Box): Box {
  const left = x > cells.x ? 0 : BORDER_ROOM;
  const top = y > cells.y ? 0 : BORDER_ROOM;
  const right = x + width < cells.x + cells.width - ROUNDING ? 0 : BORDER_ROOM;
  const bottom = y + height < cells.y + cells.height - ROUNDING ? 0 : BORDER_ROOM;
  return { x: -left, y: -top, width: left + width + right, height: top + height + bottom };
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
