import { toDrawingContext } from "@zorvy/graphics";
import { boundingBoxOf, type FloatLayout, findPictureFrame, type PageLayout } from "@zorvy/mapper";
import { clamp } from "@zorvy/utils";
import { paintFloat } from "../painting/paintFlow.ts";

/**
 * The parts of pictures beside a page. Only pictures that text doesn't wrap around are displayed there. They may extend
 * beyond the left and right edges by the width of the page, but not beyond the top and the bottom.
 */
export class OverhangingPictures {
  #canvas: HTMLCanvasElement | undefined;

  constructor(private readonly sheet: HTMLElement) {}

  /** `scale` is the number of device pixels per page pixel. */
  paint(page: PageLayout, scale: number): void {
    const floats = page.floats.filter(({ obstacle, content }) => !obstacle && !content);
    const [left, right] = findOverhang(page, floats);
    if (!left && !right) {
      this.clear();
      return;
    }
    const canvas = (this.#canvas ??= document.createElement("canvas"));
    const width = left + page.width + right;
    Object.assign(canvas, { width: Math.round(width * scale), height: Math.round(page.height * scale) });
    const share = (length: number) => `${(100 * length) / page.width}%`;
    // The canvas is on the page's element, below the canvas of the page itself.
    Object.assign(canvas.style, {
      position: "absolute",
      zIndex: "-1",
      top: "0",
      left: share(-left),
      width: share(width),
      pointerEvents: "none",
    });
    const context = toDrawingContext(canvas.getContext("2d")!);
    context.scale(scale, scale);
    context.translate(left, 0);
    context.beginPath();
    context.rect(-left, 0, left, page.height);
    context.rect(page.width, 0, right, page.height);
    context.clip();
    for (const float of floats) paintFloat(context, float, undefined);
    this.sheet.append(canvas);
  }

  clear(): void {
    this.#canvas?.remove();
    this.#canvas = undefined;
  }
}

/** Returns how far pictures extend beyond the left and the right edge of their page. */
function findOverhang(page: PageLayout, floats: readonly FloatLayout[]): [left: number, right: number] {
  const boxes = floats.flatMap(({ node }) => {
    const frame = findPictureFrame(node, page);
    return frame ? [boundingBoxOf(frame)] : [];
  });
  const within = (length: number) => clamp(length, 0, page.width);
  return [
    within(Math.max(...boxes.map(({ x }) => -x))),
    within(Math.max(...boxes.map(({ x, width }) => x + width - page.width))),
  ];
}
