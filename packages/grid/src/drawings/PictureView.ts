/*
 * Keeps a canvas in step with one picture anchor. `show` stores the node and its place, paints at
 * once and starts a load only if the node is a different one. The load then updates the sign,
 * paints again and watches the source, which can start the next load. The current node also
 * identifies a load: a result for any other node is dropped. Painting reads the place and the
 * theme, so `show` has to come first.
 */
import { type FramedPicture, toDrawingContext } from "@zorvy/graphics";
import { isEqual } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel, ThemeNode } from "@zorvy/workbook";
import { limitPixelRatio } from "../scene/limitPixelRatio.ts";
import type { ChartViewOptions } from "./ChartView.ts";
import { PicturePlaceholder } from "./PicturePlaceholder.ts";
import { paintSheetPicture } from "./paintSheetPicture.ts";
import { getPictureAbsence, pictureOfAnchor, watchPictureSource } from "./pictureOfAnchor.ts";

/** Draws a picture on a canvas, without its rotation. It is a grey box until its image is loaded. */
export class PictureView {
  #node: PartNode<"xdr:CT_Picture"> | undefined;
  #place: ChartViewOptions | undefined;
  #picture: FramedPicture | undefined;
  #theme: ThemeNode | undefined;
  #stopWatching = () => {};

  readonly #sign: PicturePlaceholder;

  /** `onRemove` is called if the user deletes a picture that can't be shown. */
  constructor(
    readonly canvas: HTMLCanvasElement,
    onRemove: () => void,
  ) {
    this.#sign = new PicturePlaceholder(canvas.parentElement!, onRemove);
  }

  show(model: SpreadsheetModel, place: ChartViewOptions): void {
    const node = model.worksheet[place.sheet]?.drawing.wsDr.anchors[place.anchorIndex]?.pic;
    if (node === this.#node && isEqual(place, this.#place)) return;
    const isNew = node !== this.#node;
    this.#node = node;
    this.#place = place;
    this.#theme = model.theme;
    this.#paint();
    if (!isNew) return;
    // An image of the previous node stays visible until the new one arrives, so the sign is needed
    // only if there is nothing to keep.
    if (!this.#picture?.content) this.#sign.show("loading");
    void this.#load();
  }

  destroy(): void {
    // A load that is still waiting finds a different node afterwards and stops before it paints.
    this.#node = undefined;
    this.#stopWatching();
    // Frees the memory now instead of at the next garbage collection.
    this.canvas.width = 0;
  }

  async #load(): Promise<void> {
    const node = this.#node;
    const picture = node && (await pictureOfAnchor(node));
    const shown = await picture?.fetchSource();
    // Both awaits give `show` or `destroy` time to replace the node, and a slow load must not
    // overwrite a newer picture.
    if (!node || node !== this.#node) return;
    const content = node.blipFill?.blip?.content;
    this.#picture = picture;
    this.#sign.show(picture?.content ? undefined : getPictureAbsence(content));
    this.#paint();
    // Each load begins a new watch, so the former one has to end first, or the watches would add
    // up with every reload.
    this.#stopWatching();
    this.#stopWatching = watchPictureSource(content, shown, () => void this.#load());
  }

  #paint(): void {
    const { canvas } = this;
    const { width, height, zoom, pixelRatio } = this.#place!;
    // The limit applies only to the pixels of the canvas. The CSS size below uses the full ratio,
    // so a limited picture gets less sharp but not smaller.
    const scale = limitPixelRatio(zoom * pixelRatio, this.#place!);
    // Setting the size also clears a canvas and resets its transformation, so the scale below
    // doesn't build up between paints.
    Object.assign(canvas, { width: Math.round(width * scale), height: Math.round(height * scale) });
    // Rounds to whole device pixels: a length of 33.3 at zoom 1 and a pixel ratio of 2 becomes 67
    // device pixels, or 33.5px.
    const toScreen = (length: number) => `${Math.round(length * zoom * pixelRatio) / pixelRatio}px`;
    Object.assign(canvas.style, { width: toScreen(width), height: toScreen(height) });
    const context = toDrawingContext(canvas.getContext("2d")!);
    context.scale(scale, scale);
    const missing = { content: undefined, fetchSource: () => Promise.resolve(undefined) };
    const picture = { ...(this.#picture ?? missing), rot: 0 };
    paintSheetPicture(context, picture, this.#node, this.#theme!, { x: 0, y: 0, width, height });
  }
}
