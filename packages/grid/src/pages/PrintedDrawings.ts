import { type Box, type DrawingContext, type Picture, placeholderPicture } from "@zorvy/graphics";
import { logger } from "@zorvy/signals";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { drawChartPicture } from "../charts/rendering/drawChartPicture.ts";
import type { DrawingItem } from "../drawings/drawingItemsOf.ts";
import { paintSheetPicture } from "../drawings/paintSheetPicture.ts";
import { pictureOfAnchor } from "../drawings/pictureOfAnchor.ts";
import { boundingBoxOf } from "../drawings/RotatedRect.ts";

/** A chart or a picture that can be painted at once. */
export interface PrintedDrawing {
  /** What it takes up of the sheet. */
  readonly box: Box;
  /** The corner of the context is this place of the sheet. */
  paint(context: DrawingContext, origin: Pick<Box, "x" | "y">): void;
}

/** The charts and pictures of a workbook for paper. Each is made when a page first needs it, and once for all pages. */
export class PrintedDrawings {
  readonly #drawings = new Map<string, Promise<PrintedDrawing>>();

  constructor(private readonly model: SpreadsheetModel) {}

  get(sheet: number, item: DrawingItem): Promise<PrintedDrawing> {
    const key = `${sheet}/${item.anchorIndex}`;
    let drawing = this.#drawings.get(key);
    if (!drawing) this.#drawings.set(key, (drawing = this.#make(sheet, item)));
    return drawing;
  }

  async #make(sheet: number, { type, anchorIndex, position }: DrawingItem): Promise<PrintedDrawing> {
    const { model } = this;
    const box = boundingBoxOf(position);
    const boxFrom = (origin: Pick<Box, "x" | "y">): Box => ({
      ...position,
      x: position.x - origin.x,
      y: position.y - origin.y,
    });
    if (type === "picture") {
      const node = model.worksheet[sheet]!.drawing.wsDr.anchors[anchorIndex]!.pic!;
      const picture = await pictureOfAnchor(node);
      return {
        box,
        paint: (context, origin) => paintSheetPicture(context, picture, node, model.theme, boxFrom(origin)),
      };
    }
    const chart = await drawChartPicture(model, sheet, anchorIndex, position).catch((error) => {
      // The rest of the page is printed all the same.
      logger.error("A chart can't be printed", "print", { error, additional: { sheet, anchorIndex } });
      return greyPicture;
    });
    return {
      box,
      paint: (context, origin) => {
        const { x, y, width, height } = boxFrom(origin);
        context.drawPicture(chart, x, y, width, height);
      },
    };
  }
}

const greyPicture: Picture = {
  get content() {
    return placeholderPicture();
  },
  fetchSource: () => Promise.resolve(undefined),
};
