/*
 * Turns the layout of a page into coloured fills and outlines that are drawn above the document.
 * The observable settings select what is displayed, and an overlay layer registered in `init`
 * reads them whenever it is asked for the shapes of a page. The functions at the end of the file
 * compute boxes from the page layout, and `boxesToShapes` gives them a style and colour. With no
 * colour set and both switches off, a page gets no shapes.
 */
import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import type { Box } from "@zorvy/graphics";
import {
  boundingBoxOf,
  cellBoxes,
  type FloatLayout,
  findPagePositions,
  findPictures,
  flowBoxToPage,
  type PageLayout,
} from "@zorvy/mapper";
import { Initable, observable, service } from "@zorvy/signals";
import { areaControllers } from "../headers/areaControllers.ts";
import { isStorageFlagOn } from "./isStorageFlagOn.ts";

/** Debugging aids drawn over the pages. An area is displayed if its colour is set to any CSS colour. */
export class DebugDrawOptions extends Initable {
  @observable.ref accessor pageAreaBackgroundStyle: string | undefined;
  @observable.ref accessor pageAreaStrokeStyle: string | undefined;
  @observable.ref accessor sectionAreaBackgroundStyle: string | undefined;
  @observable.ref accessor sectionAreaStrokeStyle: string | undefined;
  @observable.ref accessor headerAreaBackgroundStyle: string | undefined;
  @observable.ref accessor headerAreaStrokeStyle: string | undefined;
  @observable.ref accessor footerAreaBackgroundStyle: string | undefined;
  @observable.ref accessor footerAreaStrokeStyle: string | undefined;
  /** The border colour of the area that tables provide for their cells. */
  @observable.ref accessor showCellSlotAllocatorBorderColor: string | undefined;
  /** Whether to display what the pointer can hit: cells, parts of lines, and pictures. */
  @observable.ref accessor showHitCanvas = isStorageFlagOn("zrv-show-hits-canvas");
  /** Whether to display the areas from which floating objects exclude text. */
  @observable.ref accessor showShapeOuts = false;

  override init(): void {
    super.init();
    // What `add` returns is handed to `onDestroy`, which ties the layer to the lifetime of this
    // service. The settings have no effect on the pages until the service is instantiated, because
    // the layer doesn't exist before that.
    this.onDestroy(overlayLayers.add({ name: "debug", zIndex: 1000, shapesOn: (page) => this.#shapesOn(page) }));
  }

  /**
   * The shapes are listed from the whole page to its details: page, columns, header, footer,
   * cells, hit areas and floats. A test compares the list in this order.
   */
  #shapesOn(page: PageLayout): OverlayShape[] {
    const { width, height, columns, floats } = page;
    const { header, footer } = areaControllers;
    const slots = this.showCellSlotAllocatorBorderColor;
    return [
      ...areas([{ x: 0, y: 0, width, height }], this.pageAreaBackgroundStyle, this.pageAreaStrokeStyle),
      ...areas(columns, this.sectionAreaBackgroundStyle, this.sectionAreaStrokeStyle),
      ...areas([header.getArea(page)], this.headerAreaBackgroundStyle, this.headerAreaStrokeStyle),
      ...areas([footer.getArea(page)], this.footerAreaBackgroundStyle, this.footerAreaStrokeStyle),
      ...(slots ? boxesToShapes(cellsOn(page), "outline", slots) : []),
      ...(this.showHitCanvas ? hitsOn(page) : []),
      ...(this.showShapeOuts ? boxesToShapes(floats.flatMap(roomKeptFor), "fill", "#7A5AF833") : []),
    ];
  }
}

export const debugDrawOptions = service(DebugDrawOptions);

/**
 * The two colours work independently: with only a stroke of "red", each box is outlined and not
 * filled. If both are set, the fills come first in the list. An empty string counts as not set.
 */
function areas(boxes: readonly Box[], background: string | undefined, stroke: string | undefined): OverlayShape[] {
  return [
    ...(background ? boxesToShapes(boxes, "fill", background) : []),
    ...(stroke ? boxesToShapes(boxes, "outline", stroke) : []),
  ];
}

function cellsOn(page: PageLayout): Box[] {
  // Passes the keys of all cells found on the page, so the boxes don't depend on what is selected.
  return cellBoxes(page, new Set(findPagePositions(page).cells.keys()));
}

/**
 * Converts edges into a position and a size: left 100, right 250, top 40 and bottom 90 become x
 * 100, y 40, width 150 and height 50. A float without an obstacle adds nothing.
 */
function roomKeptFor({ obstacle }: FloatLayout): Box[] {
  if (!obstacle) return [];
  const { left: x, top: y, right, bottom } = obstacle;
  return [{ x, y, width: right - x, height: bottom - y }];
}

function hitsOn(page: PageLayout): OverlayShape[] {
  // Pieces without a node or with zero width are left out. The position of a piece is relative to
  // its line, so a line at x 72 and a piece at 30 give 102, which `flowBoxToPage` then converts
  // from the flow to the page. The height is that of the whole line.
  const pieces = [...findPagePositions(page).lines.values()]
    .flat()
    .flatMap(({ line, flow, x, y }) =>
      line.pieces
        .filter(({ node, width }) => node && width)
        .map((piece) => flowBoxToPage(flow, { x: x + piece.x, y, width: piece.width, height: line.height })),
    );
  return [
    ...boxesToShapes(cellsOn(page), "outline", "green"),
    ...boxesToShapes(pieces, "outline", "red"),
    ...boxesToShapes(
      findPictures(page).map(({ frame }) => boundingBoxOf(frame)),
      "outline",
      "blue",
    ),
  ];
}
