/*
 * Takes the calls of a painter without drawing anything, and records whether a fill, stroke, text
 * or picture would leave a mark. Position, clipping and opacity are ignored. `hasInk` is never
 * reset, so each question needs a new instance.
 */
import type { DrawingContext } from "@zorvy/graphics";

/**
 * Matches white in hexadecimal, such as "#FFF" or "#ffffffff". Other notations, such as "white",
 * count as ink.
 */
const PAPER_COLOR = /^#fff(fff)?(ff)?$/i;

/** A drawing context that only detects whether anything would be visible on white paper. */
export class InkDetector implements DrawingContext {
  hasInk = false;
  readonly pixelSize = 0;
  fillStyle = "";
  strokeStyle = "";
  lineWidth = 1;
  lineCap: CanvasLineCap = "butt";
  lineJoin: CanvasLineJoin = "miter";
  lineDashOffset = 0;
  globalAlpha = 1;

  fill(): void {
    this.hasInk ||= !PAPER_COLOR.test(this.fillStyle);
  }
  stroke(): void {
    this.hasInk ||= !PAPER_COLOR.test(this.strokeStyle);
  }
  fillRect(): void {
    this.fill();
  }
  strokeRect(): void {
    this.stroke();
  }
  drawText(): void {
    this.fill();
  }
  drawPicture(): void {
    this.hasInk = true;
  }

  addLink(): void {}
  arc(): void {}
  beginPath(): void {}
  bezierCurveTo(): void {}
  clip(): void {}
  closePath(): void {}
  lineTo(): void {}
  moveTo(): void {}
  quadraticCurveTo(): void {}
  rect(): void {}
  restore(): void {}
  rotate(): void {}
  roundRect(): void {}
  save(): void {}
  scale(): void {}
  setLineDash(): void {}
  transform(): void {}
  translate(): void {}
}
