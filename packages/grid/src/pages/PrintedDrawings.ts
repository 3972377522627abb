import { type Box, type DrawingContext, type Picture, placeholderPicture } from "@zorvy/graphics";
import { logger } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { drawChartPicture } from "../charts/rendering/drawChartPicture.ts";
import type { DrawingItem } from "../drawings/drawingItemsOf.ts";
import { paintSheetPicture } from "../drawings/paintSheetPicture.ts";
import { pictureOfAnchor } from "../drawings/pictureOfAnchor.ts";
import { boundingBoxOf } from "../drawings/RotatedRect.ts";

/** A chart or picture that is ready to be painted. */
export interface PrintedDrawing {
  /** The area that it covers on the sheet. */
  readonly box: Box;
  /** `origin` is the point of the sheet at the corner of the context. */
  paint(context: DrawingContext, origin: Pick<Box, "x" | "y">): void;
}

/** The charts and pictures of a workbook for printing. Each is prepared when a page first needs it, and then reused. */
export class PrintedDrawings {
  readonly #drawings = new Map<string, Promise<PrintedDrawing>>();

  constructor(private readonly model: SpreadsheetModel) {}

  get(sheet: number, item: DrawingItem): Promise<PrintedDrawing> {
    const key = `${sheet}/${item.anchorIndex}`;
    let drawing = this.#drawings.get(key);
    if (!drawing) this.#drawings.set(key, (drawing = this.#make(sheet, item)));
    return drawing;
  }

  async #make(sheet: number, item: DrawingItem): Promise<PrintedDrawing> {
    const { position } = item;
    // A drawing that fails must not affect its page or other drawings.
    const logFailure = (error: unknown, wrapperPosition: Box) => {
      const { width, height } = position;
      const additional = { sheet, anchorIndex: item.anchorIndex, canvasSize: { width, height }, wrapperPosition };
      logger.error("Failed to embed drawing canvas in PDF", "pdf", { error: toError(error), additional });
    };
    const draw = await this.#prepare(sheet, item).catch((error) => {
      logFailure(error, position);
      return drawGrey;
    });
    return {
      box: boundingBoxOf(position),
      paint(context, origin) {
        const box = { ...position, x: position.x - origin.x, y: position.y - origin.y };
        context.save();
        try {
          draw(context, box);
        } catch (error) {
          logFailure(error, box);
        } finally {
          context.restore();
        }
      },
    };
  }

  async #prepare(sheet: number, { type, anchorIndex, position }: DrawingItem): Promise<Draw> {
    const { model } = this;
    if (type === "picture") {
      const node = model.worksheet[sheet]!.drawing.wsDr.anchors[anchorIndex]!.pic!;
      const picture = await pictureOfAnchor(node);
      return (context, box) => paintSheetPicture(context, picture, node, model.theme, box);
    }
    const chart = await drawChartPicture(model, sheet, anchorIndex, position);
    return (context, box) => context.drawPicture(chart, box.x, box.y, box.width, box.height);
  }
}

type Draw = (context: DrawingContext, box: DrawingItem["position"]) => void;

const greyPicture: Picture = {
  get content() {
    return placeholderPicture();
  },
  fetchSource: () => Promise.resolve(undefined),
};

const drawGrey: Draw = (context, { x, y, width, height }) => context.drawPicture(greyPicture, x, y, width, height);
