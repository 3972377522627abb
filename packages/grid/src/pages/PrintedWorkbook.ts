import { type Box, type DrawingContext, type Picture, type Point, withClip } from "@zorvy/graphics";
import { intersectRanges, isWholeColumns, isWholeRows, type Range, rangeOf } from "@zorvy/ranges";
import type { Task } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { loadCellPicture } from "../cells/loadCellPicture.ts";
import { paintCells } from "../cells/paintCells.ts";
import { drawingItemsOf } from "../drawings/drawingItemsOf.ts";
import { boundingBoxOf, boxesOverlap } from "../drawings/RotatedRect.ts";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SheetView } from "../scene/SheetView.ts";
import { buildPrintPages } from "./buildPrintPages.ts";
import { headingsSize, paintHeadings } from "./headings.ts";
import { InkDetector } from "./InkDetector.ts";
import { MeasuredSheets } from "./MeasuredSheets.ts";
import { type PageSetup, printableSize } from "./PageSetup.ts";
import { type PrintedDrawing, PrintedDrawings } from "./PrintedDrawings.ts";
import type { PrintPage, SheetPage } from "./PrintPage.ts";
import { type PagePart, pageParts } from "./pageParts.ts";
import { paintPageHeaders } from "./paintPageHeaders.ts";
import { pageBreaksOf, printAreaOf, printTitlesOf } from "./printRanges.ts";
import { ROUNDING_TOLERANCE } from "./splitIntoPageBands.ts";

/** Pixels by which the widest border extends beyond its cell. */
const BORDER_MARGIN = 2;

/** The settings of a printout. */
export interface PrintSettings {
  /** Returns the paper of a sheet. */
  setupOf(sheet: number): PageSetup;
  /** Returns the ranges to print if they replace the print area of the file. */
  areasOf?(sheet: number): readonly Range[] | undefined;
  /** Returns the results of conditional formats for the cells of a sheet. */
  conditionsOn(sheet: number): SheetView["conditionAt"];
  readonly findLink?: SheetView["findLink"];
  /** Shown in headers with a file name field. */
  readonly fileName: string;
}

/** Divides a workbook into pages, and paints them for the preview and for printing. */
export class PrintedWorkbook {
  readonly #conditions = new Map<number, SheetView["conditionAt"]>();
  readonly #drawings: PrintedDrawings;
  /** Pictures in cells, by name. */
  readonly #pictures = new Map<string, Picture>();
  #loadingPictures: Promise<unknown> | undefined;

  constructor(
    readonly model: SpreadsheetModel,
    private readonly settings: PrintSettings,
  ) {
    this.#drawings = new PrintedDrawings(model);
  }

  /**
   * Measures sheets for `pagesOf` in steps, because a long sheet takes seconds. `pagesOf` measures the others without
   * pausing.
   */
  *measure(sheets: readonly number[]): Task<void> {
    for (const sheet of sheets) if (this.model.worksheet[sheet]) yield* MeasuredSheets.of(this.model).measure(sheet);
  }

  /** Returns the pages of some sheets: always at least one, which can be blank. */
  pagesOf(sheets: readonly number[]): PrintPage[] {
    const pages = sheets.filter((sheet) => this.model.worksheet[sheet]).map((sheet) => this.#pagesOfSheet(sheet));
    const count = pages.flat().length;
    if (!count) return [blankPage(sheets[0] ?? 0)];
    let number = 0;
    return pages.flatMap((own) =>
      own.map((page, index): PrintPage => {
        number = (index === 0 && this.#firstNumberOf(page)) || number + 1;
        return { ...page, number, count, isFirstOfSheet: index === 0 };
      }),
    );
  }

  /** Returns the paper of a page. */
  setupOf({ path: [sheet] }: PrintPage): PageSetup {
    return this.settings.setupOf(sheet);
  }

  get hasCellPictures(): boolean {
    return Object.keys(this.model.zorvyRichData.richData).length > 0;
  }

  /** Loads the charts and pictures of a page, and also the pictures in cells. */
  async drawingsOn(page: PrintPage): Promise<PrintedDrawing[]> {
    const [sheet] = page.path;
    await (this.#loadingPictures ??= this.#loadCellPictures());
    const geometry = this.#geometryOf(sheet);
    const parts = pageParts(page, geometry);
    const items = drawingItemsOf(this.model.worksheet[sheet], geometry).filter(({ position }) =>
      parts.some((part) => boxesOverlap(boundingBoxOf(position), part.box)),
    );
    return Promise.all(items.map((item) => this.#drawings.get(sheet, item)));
  }

  /** Paints a page with its margins. The unit of the context is a pixel of the paper. */
  paint(context: DrawingContext, page: PrintPage, drawings: readonly PrintedDrawing[]): void {
    if (!page.box.width || !page.box.height) return;
    const setup = this.setupOf(page);
    const [sheet] = page.path;
    const geometry = this.#geometryOf(sheet);
    const headings = headingsSize(this.model, sheet);
    const parts = pageParts(page, geometry, headings);
    const { printOptions } = this.model.worksheet[sheet]!;
    const { width, height } = printableSize(setup);
    const last = parts.at(-1)!;
    const centered = (isWanted: boolean | undefined, space: number, length: number) =>
      isWanted ? Math.max((space - length * page.scaleFactor) / 2, 0) : 0;
    context.save();
    context.translate(
      setup.margins.left + centered(printOptions?.horizontalCentered, width, last.at.x + last.box.width),
      setup.margins.top + centered(printOptions?.verticalCentered, height, last.at.y + last.box.height),
    );
    context.scale(page.scaleFactor, page.scaleFactor);
    for (const part of parts) {
      context.save();
      context.translate(part.at.x, part.at.y);
      this.#paintPart(context, sheet, part, setup.showsGridLines, drawings);
      context.restore();
    }
    if (headings.width) paintHeadings(context, this.model, parts, geometry, headings);
    context.restore();
    paintPageHeaders(context, this.model, page, setup, this.settings.fileName);
  }

  #paintPart(
    context: DrawingContext,
    sheet: number,
    { range, box }: PagePart,
    showsGridLines: boolean,
    drawings: readonly PrintedDrawing[],
  ): void {
    const view = this.#viewOf(sheet, range, box, showsGridLines);
    withClip(context, withFrame(box, getRangeRect(range, view.geometry)), () => paintCells(context, view));
    const shown = drawings.filter((drawing) => boxesOverlap(drawing.box, box));
    if (!shown.length) return;
    withClip(context, { ...box, x: 0, y: 0 }, () => {
      for (const drawing of shown) drawing.paint(context, box);
    });
  }

  #viewOf(sheet: number, range: Range, origin: Point, showsGridLines: boolean): SheetView {
    const { model } = this;
    if (!this.#conditions.has(sheet)) this.#conditions.set(sheet, this.settings.conditionsOn(sheet));
    const conditionAt = this.#conditions.get(sheet);
    const geometry = this.#geometryOf(sheet);
    const pictureOf = (name: string) => this.#pictures.get(name);
    const { findLink } = this.settings;
    return { model, sheet, geometry, origin, range, showsGridLines, isPaper: true, conditionAt, findLink, pictureOf };
  }

  /** Returns the first page number that the file sets for a sheet. */
  #firstNumberOf({ path: [sheet] }: SheetPage): number | undefined {
    const { useFirstPageNumber, firstPageNumber } = this.model.worksheet[sheet]!.pageSetup ?? {};
    return useFirstPageNumber ? firstPageNumber : undefined;
  }

  #pagesOfSheet(sheet: number): SheetPage[] {
    const { model } = this;
    const worksheet = model.worksheet[sheet]!;
    const { geometry, content } = MeasuredSheets.of(model).at(sheet);
    const printed = {
      sheet,
      geometry,
      setup: this.settings.setupOf(sheet),
      titles: printTitlesOf(model, sheet),
      headings: headingsSize(model, sheet),
      breaks: pageBreaksOf(worksheet),
      runsAcross: worksheet.pageSetup?.pageOrder === "overThenDown",
      hasContent: (range: Range) => content.isIn(range),
    };
    const chosen = this.settings.areasOf?.(sheet);
    const wanted = chosen ?? printAreaOf(model, sheet);
    if (chosen || wanted.length) {
      // Limits whole rows and columns to the printed contents.
      const limited = wanted.map((range) =>
        isWholeColumns(range) || isWholeRows(range) ? content.area && intersectRanges(range, content.area) : range,
      );
      return limited.flatMap((area) => (area ? buildPrintPages({ ...printed, area }) : []));
    }
    const { area } = content;
    if (!area) return [];
    const hasContent = ({ path }: SheetPage) => content.isIn(rangeOf(path));
    const pages = trimTrailingPages(buildPrintPages({ ...printed, area }), hasContent);
    // Empty pages with grid lines are printed, because users may fill them in by hand.
    if (printed.setup.showsGridLines || printed.headings.width) return pages;
    const first = pages.findIndex(hasContent);
    return pages.filter((page, at) => at <= first || hasContent(page) || this.#hasInk(page));
  }

  /**
   * Whether anything is visible on a page, including the fill of whole columns, and text and borders from neighbouring
   * cells.
   */
  #hasInk({ path, box }: SheetPage): boolean {
    const sensor = new InkDetector();
    paintCells(sensor, this.#viewOf(path[0], rangeOf(path), box, false));
    return sensor.hasInk;
  }

  #loadCellPictures(): Promise<unknown> {
    const load = async (name: string) => this.#pictures.set(name, await loadCellPicture(this.model, name));
    return Promise.all(Object.keys(this.model.zorvyRichData.richData).map(load));
  }

  #geometryOf(sheet: number): SheetGeometry {
    return MeasuredSheets.of(this.model).at(sheet).geometry;
  }
}

/**
 * Returns the clipping area of a page part, including the borders around it. Where a cell continues on the next page,
 * there is no border.
 */
function withFrame({ x, y, width, height }: Box, cells: Box): Box {
  const left = x > cells.x ? 0 : BORDER_MARGIN;
  const top = y > cells.y ? 0 : BORDER_MARGIN;
  const right = x + width < cells.x + cells.width - ROUNDING_TOLERANCE ? 0 : BORDER_MARGIN;
  const bottom = y + height < cells.y + cells.height - ROUNDING_TOLERANCE ? 0 : BORDER_MARGIN;
  return { x: -left, y: -top, width: left + width + right, height: top + height + bottom };
}

function blankPage(sheet: number): PrintPage {
  const box = { x: 0, y: 0, width: 0, height: 0 };
  return { path: [sheet, 0, 0, 0, 0], box, titles: {}, scaleFactor: 1, number: 1, count: 1, isFirstOfSheet: true };
}

/** Removes the empty pages to the right of all others and below them. */
export function trimTrailingPages(pages: readonly SheetPage[], hasContent: (page: SheetPage) => boolean): SheetPage[] {
  const last = pages.findLastIndex(hasContent);
  if (last < 0) return [];
  const { x: right } = pages[last]!.box;
  let { y: bottom } = pages[last]!.box;
  const kept = pages.slice(0, last + 1);
  for (const page of kept.toReversed()) if (page.box.y > bottom && hasContent(page)) bottom = page.box.y;
  return kept.filter(({ box }) => box.x <= right && box.y <= bottom);
}
