import { logger } from "@zorvy/signals";
import { parseColor } from "@zorvy/utils";
import type { DrawingContext, Picture } from "../drawing/DrawingContext.ts";
import { pdfNumber as n } from "./pdfNumber.ts";

/** Text that will be written to a page after its fonts are loaded. */
export interface PdfText {
  text: string;
  x: number;
  baselineY: number;
  width: number;
  fontString: string;
  spacing: number;
  color: string;
  outlined: boolean;
}

/** A picture that will be written to a page. It fills the unit square of the current coordinates. */
export interface PdfPicture {
  picture: Picture;
}

export interface PdfLink {
  x: number;
  y: number;
  width: number;
  height: number;
  address: string;
}

const initialState = {
  fillStyle: "#000000",
  strokeStyle: "#000000",
  lineWidth: 1,
  lineCap: "butt" as CanvasLineCap,
  lineJoin: "miter" as CanvasLineJoin,
  globalAlpha: 1,
  dashes: [] as readonly number[],
  lineDashOffset: 0,
};
type State = typeof initialState;
/** `opacity` combines `globalAlpha` and the alpha of the current colour. */
type WrittenState = Omit<State, "globalAlpha"> & { opacity: number };

type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];

const lineCaps = ["butt", "round", "square"];
const lineJoins = ["miter", "round", "bevel"];

/** Numbers that are invalid in a PDF. Viewers don't show anything on the page after such a number. */
const BROKEN_NUMBER = /NaN|Infinity|e\+/;

/** Distance of a Bézier curve's control points from its ends, for a quarter of a circle with the radius 1. */
const QUARTER = 0.5522847498;

/**
 * Records the drawing of a page as PDF operators, in pixels from its top left corner. Texts and pictures are kept as
 * objects, which `PdfFile` writes after their fonts and bytes are loaded. Like a canvas, it ignores calls with numbers
 * that aren't finite.
 */
export class PdfCanvasContext implements DrawingContext {
  readonly content: (string | PdfText | PdfPicture)[] = [];
  readonly pixelSize = 0;
  readonly links: PdfLink[] = [];
  readonly opacities = new Set<number>();

  fillStyle = initialState.fillStyle;
  strokeStyle = initialState.strokeStyle;
  lineWidth = initialState.lineWidth;
  lineCap = initialState.lineCap;
  lineJoin = initialState.lineJoin;
  globalAlpha = initialState.globalAlpha;
  dashes = initialState.dashes;
  lineDashOffset = initialState.lineDashOffset;

  /** The state that was already written to the page. Changes are only written before something is drawn. */
  #written: WrittenState = { ...initialState, opacity: 1 };
  readonly #saved: { state: State; written: WrittenState; matrix: Matrix }[] = [];
  /** The product of all transformations. Links need it, because they use page coordinates. */
  #matrix: Matrix = [1, 0, 0, 1, 0, 0];
  #path: string[] = [];
  /** The current point of the path. */
  #x = 0;
  #y = 0;
  #hasFaults = false;

  constructor() {
    // Makes unsupported properties throw when they are set, instead of being missing in the PDF.
    Object.preventExtensions(this);
  }

  save(): void {
    const { fillStyle, strokeStyle, lineWidth, lineCap, lineJoin, globalAlpha, dashes, lineDashOffset } = this;
    const state = { fillStyle, strokeStyle, lineWidth, lineCap, lineJoin, globalAlpha, dashes, lineDashOffset };
    this.#saved.push({ state, written: { ...this.#written }, matrix: this.#matrix });
    this.content.push("q");
  }

  restore(): void {
    const saved = this.#saved.pop();
    if (!saved) return;
    Object.assign(this, saved.state);
    this.#written = saved.written;
    this.#matrix = saved.matrix;
    this.content.push("Q");
  }

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    if (!this.#write(`${n(a, 6)} ${n(b, 6)} ${n(c, 6)} ${n(d, 6)} ${n(e)} ${n(f)} cm`)) return;
    const [A, B, C, D] = this.#matrix;
    this.#matrix = [A * a + C * b, B * a + D * b, A * c + C * d, B * c + D * d, ...this.#onPage(e, f)];
  }

  translate(x: number, y: number): void {
    this.transform(1, 0, 0, 1, x, y);
  }

  scale(x: number, y: number): void {
    this.transform(x, 0, 0, y, 0, 0);
  }

  rotate(angle: number): void {
    const [sine, cosine] = [Math.sin(angle), Math.cos(angle)];
    this.transform(cosine, sine, -sine, cosine, 0, 0);
  }

  beginPath(): void {
    this.#path = [];
  }

  closePath(): void {
    this.#path.push("h");
  }

  moveTo(x: number, y: number): void {
    this.#path.push(`${n(x)} ${n(y)} m`);
    this.#x = x;
    this.#y = y;
  }

  lineTo(x: number, y: number): void {
    this.#path.push(`${n(x)} ${n(y)} ${this.#path.length ? "l" : "m"}`);
    this.#x = x;
    this.#y = y;
  }

  bezierCurveTo(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void {
    this.#path.push(`${n(x1)} ${n(y1)} ${n(x2)} ${n(y2)} ${n(x)} ${n(y)} c`);
    this.#x = x;
    this.#y = y;
  }

  quadraticCurveTo(controlX: number, controlY: number, x: number, y: number): void {
    const toControl = (from: number, control: number) => from + (2 / 3) * (control - from);
    this.bezierCurveTo(
      toControl(this.#x, controlX),
      toControl(this.#y, controlY),
      toControl(x, controlX),
      toControl(y, controlY),
      x,
      y,
    );
  }

  arc(x: number, y: number, radius: number, start: number, end: number, counterclockwise = false): void {
    const full = 2 * Math.PI;
    const turn = counterclockwise ? start - end : end - start;
    const sweep = turn < 0 ? full - (-turn % full) : Math.min(turn, full);
    const steps = Math.max(1, Math.ceil(sweep / (Math.PI / 2)));
    const step = ((counterclockwise ? -1 : 1) * sweep) / steps;
    const reach = (4 / 3) * Math.tan(step / 4) * radius;
    this.lineTo(x + radius * Math.cos(start), y + radius * Math.sin(start));
    for (let index = 0; index < steps; index++) {
      const to = start + (index + 1) * step;
      const [endX, endY] = [x + radius * Math.cos(to), y + radius * Math.sin(to)];
      const from = to - step;
      this.bezierCurveTo(
        this.#x - reach * Math.sin(from),
        this.#y + reach * Math.cos(from),
        endX + reach * Math.sin(to),
        endY - reach * Math.cos(to),
        endX,
        endY,
      );
    }
  }

  rect(x: number, y: number, width: number, height: number): void {
    this.#path.push(`${n(x)} ${n(y)} ${n(width)} ${n(height)} re`);
    this.#x = x;
    this.#y = y;
  }

  roundRect(x: number, y: number, width: number, height: number, radius: number): void {
    const r = Math.min(radius, width / 2, height / 2);
    if (r <= 0) {
      this.rect(x, y, width, height);
      return;
    }
    const [right, bottom, rest] = [x + width, y + height, r * (1 - QUARTER)];
    this.moveTo(x + r, y);
    this.lineTo(right - r, y);
    this.bezierCurveTo(right - rest, y, right, y + rest, right, y + r);
    this.lineTo(right, bottom - r);
    this.bezierCurveTo(right, bottom - rest, right - rest, bottom, right - r, bottom);
    this.lineTo(x + r, bottom);
    this.bezierCurveTo(x + rest, bottom, x, bottom - rest, x, bottom - r);
    this.lineTo(x, y + r);
    this.bezierCurveTo(x, y + rest, x + rest, y, x + r, y);
    this.closePath();
  }

  fill(rule?: CanvasFillRule): void {
    this.#writeFill();
    this.#write(...this.#path, rule === "evenodd" ? "f*" : "f");
  }

  stroke(): void {
    this.#writeStroke();
    this.#write(...this.#path, "S");
  }

  clip(rule?: CanvasFillRule): void {
    this.#write(...this.#path, rule === "evenodd" ? "W* n" : "W n");
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    this.#writeFill();
    this.#write(`${n(x)} ${n(y)} ${n(width)} ${n(height)} re f`);
  }

  strokeRect(x: number, y: number, width: number, height: number): void {
    this.#writeStroke();
    this.#write(`${n(x)} ${n(y)} ${n(width)} ${n(height)} re S`);
  }

  setLineDash(dashes: Iterable<number>): void {
    this.dashes = Array.from(dashes);
  }

  drawPicture(picture: Picture, x: number, y: number, width: number, height: number): void {
    if (!this.#canWrite(x, y, width, height)) return;
    this.#writeOpacity(this.globalAlpha);
    this.content.push("q");
    // The y axis of a PDF points upwards, so pictures must be flipped.
    this.transform(width, 0, 0, -height, x, y + height);
    this.content.push({ picture }, "Q");
  }

  drawText(
    text: string,
    x: number,
    baselineY: number,
    width: number,
    fontString: string,
    spacing = 0,
    outlined = false,
  ): void {
    if (!this.#canWrite(x, baselineY, width, spacing)) return;
    if (outlined) this.#writeStroke();
    this.#writeFill();
    this.content.push({ text, x, baselineY, width, fontString, spacing, color: this.fillStyle, outlined });
  }

  addLink(x: number, y: number, width: number, height: number, address: string): void {
    if (!this.#canWrite(x, y, width, height)) return;
    const corners = [x, x + width].flatMap((x) => [y, y + height].map((y) => this.#onPage(x, y)));
    const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
    const [left, top] = [Math.min(...xs), Math.min(...ys)];
    this.links.push({ x: left, y: top, width: Math.max(...xs) - left, height: Math.max(...ys) - top, address });
  }

  #onPage(x: number, y: number): [x: number, y: number] {
    const [a, b, c, d, e, f] = this.#matrix;
    return [a * x + c * y + e, b * x + d * y + f];
  }

  #writeFill(): void {
    const [red, green, blue, alpha] = parseColor(this.fillStyle);
    if (this.fillStyle !== this.#written.fillStyle) {
      this.#written.fillStyle = this.fillStyle;
      this.#write(`${n(red / 255)} ${n(green / 255)} ${n(blue / 255)} rg`);
    }
    this.#writeOpacity(alpha * this.globalAlpha);
  }

  #writeStroke(): void {
    const { strokeStyle, lineWidth, lineCap, lineJoin, dashes, lineDashOffset } = this;
    const written = this.#written;
    const [red, green, blue, alpha] = parseColor(strokeStyle);
    if (strokeStyle !== written.strokeStyle) {
      this.#write(`${n(red / 255)} ${n(green / 255)} ${n(blue / 255)} RG`);
    }
    if (lineWidth !== written.lineWidth) this.#write(`${n(lineWidth)} w`);
    if (lineCap !== written.lineCap) this.content.push(`${lineCaps.indexOf(lineCap)} J`);
    if (lineJoin !== written.lineJoin) this.content.push(`${lineJoins.indexOf(lineJoin)} j`);
    if (dashes !== written.dashes || lineDashOffset !== written.lineDashOffset) {
      this.#write(`[${dashes.map((dash) => n(dash)).join(" ")}] ${n(lineDashOffset)} d`);
    }
    Object.assign(written, { strokeStyle, lineWidth, lineCap, lineJoin, dashes, lineDashOffset });
    this.#writeOpacity(alpha * this.globalAlpha);
  }

  #writeOpacity(opacity: number): void {
    if (opacity === this.#written.opacity) return;
    this.#written.opacity = opacity;
    if (this.#write(`/${opacityName(opacity)} gs`)) this.opacities.add(opacity);
  }

  /** Writes all operators to the page, or none if a number is invalid. Returns whether they were written. */
  #write(...operators: readonly string[]): boolean {
    const fault = operators.find((operator) => BROKEN_NUMBER.test(operator));
    if (fault === undefined) this.content.push(...operators);
    else this.#report(fault);
    return fault === undefined;
  }

  #canWrite(...numbers: readonly number[]): boolean {
    const hasPlace = numbers.every(Number.isFinite);
    if (!hasPlace) this.#report(numbers.join(" "));
    return hasPlace;
  }

  /** Logs only the first error of the page. */
  #report(numbers: string): void {
    if (!this.#hasFaults) logger.error("A drawing has no place on its page", "pdf", { additional: { numbers } });
    this.#hasFaults = true;
  }
}

/** Returns the name of an opacity in a page's resources. */
export function opacityName(opacity: number): string {
  return `A${Math.round(opacity * 1000)}`;
}
