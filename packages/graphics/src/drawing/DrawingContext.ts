/**
 * The target on which pages are painted: a canvas on the screen, or a page of a PDF. Both use the same painting code,
 * so it must only use these members. Members that canvases also have work in the same way, with two limits: a path must
 * be begun after its transformations, and colours must be written as "#..." or "rgb(...)".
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
  /** The size of a device pixel in the current coordinates; 0 on paper. Their origin is at the corner of a pixel. */
  readonly pixelSize: number;
  fillStyle: string;
  strokeStyle: string;
  roundRect(x: number, y: number, width: number, height: number, radius: number): void;
  fill(rule?: CanvasFillRule): void;
  stroke(): void;
  clip(rule?: CanvasFillRule): void;
  drawPicture(picture: Picture, x: number, y: number, width: number, height: number): void;
  /**
   * Draws text in the colour of `fillStyle`. `width` is the width with which it was laid out: a PDF may use another
   * font than the screen, and fits the text to this width. `outlined` adds an outline in `strokeStyle`. For text with
   * formatting, use `paintText`.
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
  /** Makes a rectangle a link, if the medium supports links. "#name" refers to a target in the document. */
  addLink(x: number, y: number, width: number, height: number, address: string): void;
}

/** An image for both media: the screen draws its pixels, a PDF embeds its file. */
export interface Picture {
  readonly content: ImageBitmap | undefined;
  /** Returns the same object for the same file, or `undefined` if it isn't available. */
  fetchSource(): Promise<Blob | undefined>;
}
