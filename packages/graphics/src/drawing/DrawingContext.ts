/**
 * What pages are painted on: a canvas on the screen or a page of a PDF. The same painting code serves both, so it uses
 * what stands here and nothing else. Members that canvases have too mean what they mean there, with two limits: a path
 * is begun after the transformations that hold for it, and colours are written "#..." or "rgb(...)".
 */
export interface DrawingContext
  extends Pick<
    CanvasRenderingContext2D,
    | "save"
    | "restore"
    | "translate"
    | "scale"
    | "rotate"
    | "transform"
    | "beginPath"
    | "closePath"
    | "moveTo"
    | "lineTo"
    | "quadraticCurveTo"
    | "bezierCurveTo"
    | "arc"
    | "rect"
    | "fillRect"
    | "strokeRect"
    | "setLineDash"
    | "lineDashOffset"
    | "lineWidth"
    | "lineCap"
    | "lineJoin"
    | "globalAlpha"
  > {
  /**
   * How large a pixel of the device is in the coordinates that hold now; 0 on paper. Their origin lies on a pixel's
   * corner.
   */
  readonly pixelSize: number;
  fillStyle: string;
  strokeStyle: string;
  roundRect(x: number, y: number, width: number, height: number, radius: number): void;
  fill(rule?: CanvasFillRule): void;
  stroke(): void;
  clip(rule?: CanvasFillRule): void;
  drawPicture(picture: Picture, x: number, y: number, width: number, height: number): void;
  /**
   * Draws text in the colour of `fillStyle`. `width` is what it was laid out with: a PDF, whose font may be a stand-in
   * for the one on the screen, fits the text to it. Text with more than a font is drawn by `paintText`. Letters that
   * are `outlined` have a line of `strokeStyle` around them.
   */
  drawText(
    text: string,
    x: number,
    baselineY: number,
    width: number,
    fontString: string,
    spacing?: number,
    outlined?: boolean,
  ): void;
  /** Makes a rectangle a link, where the medium has links of its own. "#name" leads to a place in the document. */
  addLink(x: number, y: number, width: number, height: number, address: string): void;
}

/** An image, of which each medium takes what suits it: the screen its pixels, a PDF its file. */
export interface Picture {
  readonly content: ImageBitmap | undefined;
  /** Returns the same object for the same file, or nothing when it can't be had. */
  fetchSource(): Promise<Blob | undefined>;
}
