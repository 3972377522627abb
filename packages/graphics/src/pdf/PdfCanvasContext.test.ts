/*
 * Checks the PDF operators that the context records for canvas calls. Most tests paint through
 * `record` and compare the content, in which state operators appear only right before a drawing
 * that needs them.
 */
import { logger } from "@zorvy/signals";
import { expect, test, vi } from "vitest";
import type { Picture } from "../drawing/DrawingContext.ts";
import { PdfCanvasContext } from "./PdfCanvasContext.ts";

function record(paint: (context: PdfCanvasContext) => void): unknown[] {
  const context = new PdfCanvasContext();
  paint(context);
  return context.content;
}

test("colours, lines and opacities are written only when they are used, and never twice", () => {
  const content = record((context) => {
    context.fillStyle = "#ff0000";
    context.fillStyle = "#0000ff80";
    context.save();
    context.fillRect(1, 2, 3, 4);
    context.fillRect(5, 6, 7, 8);
    context.restore();
    context.strokeStyle = "#ffffff";
    context.lineWidth = 0.5;
    context.setLineDash([2, 1]);
    context.strokeRect(0, 0, 1, 1);
    context.fillRect(1, 2, 3, 4);
  });
  // Red is replaced before anything is drawn, so it never appears. `Q` also undoes the colour and
  // opacity written after `q`, so both are written again for the last rectangle. The white stroke
  // needs no `gs`, because the restored opacity is 1. The alpha 80 is 128 / 255, or 0.502.
  expect(content).toEqual([
    ...["q", "0 0 1 rg", "/A502 gs", "1 2 3 4 re f", "5 6 7 8 re f", "Q"],
    ...["1 1 1 RG", "0.5 w", "[2 1] 0 d", "0 0 1 1 re S"],
    ...["0 0 1 rg", "/A502 gs", "1 2 3 4 re f"],
  ]);
});

test("paths are drawn like on canvases", () => {
  // `clip` writes the path without any colours and then "W n", so the last path operator is the
  // second from the end.
  const end = (paint: (context: PdfCanvasContext) => void) =>
    record((context) => {
      paint(context);
      context.clip();
    }).at(-2);
  const full = 2 * Math.PI;
  // Each curve covers up to a quarter. From 0 to a quarter counterclockwise, the turn is negative
  // and becomes three quarters, so 3 curves. Five turns are limited to one.
  const arcs: [start: number, end: number, isCounterclockwise: boolean, x: number, y: number, curves: number][] = [
    [0, full / 4, false, 0, 10, 1],
    [0, full / 4, true, 0, 10, 3],
    [0, full, true, 10, 0, 4],
    [0, 5 * full, false, 10, 0, 4],
    [full / 4, 0, false, 10, 0, 3],
  ];
  for (const [start, stop, isCounterclockwise, x, y, curves] of arcs) {
    const content = record((context) => {
      context.arc(0, 0, 10, start, stop, isCounterclockwise);
      context.clip();
    }) as string[];
    // Leaves out the initial "m" and the final "W n".
    expect([content.length - 2, content.at(-2)!.split(" ").slice(-3).join(" ")]).toEqual([curves, `${x} ${y} c`]);
  }
  expect(end((context) => context.roundRect(0, 0, 10, 4, 0))).toBe("0 0 10 4 re");
  // The radius 9 is limited to 2, half of the height.
  expect(end((context) => context.roundRect(0, 0, 10, 4, 9))).toBe("h");
});

test("unsupported canvas properties throw when they are set", () => {
  const context = new PdfCanvasContext() as unknown as CanvasRenderingContext2D;
  expect(() => (context.shadowBlur = 3)).toThrow("shadowBlur");
});

test("a drawing with invalid coordinates is omitted, so that viewers show the rest of the page", () => {
  const logged = vi.spyOn(logger, "error").mockImplementation(() => {});
  const content = record((context) => {
    context.translate(Number.NaN, 0);
    context.globalAlpha = Number.NaN;
    context.lineWidth = Infinity;
    context.moveTo(0, 0);
    context.lineTo(1, Number.NaN);
    context.stroke();
    context.globalAlpha = 1;
    context.fillRect(1, 1e30, 1, 1);
    context.drawText("A", 0, Number.NaN, 5, "10px Arial");
    context.drawPicture({} as Picture, 0, 0, Number.NaN, 1);
    context.addLink(Number.NaN, 0, 1, 1, "");
    expect(context.links).toEqual([]);
    context.fillRect(1, 2, 3, 4);
  });
  // The invalid opacity was noted as the current one though not written, so the return to 1 is
  // written as a change. The path is dropped as a whole, and only the first fault is logged.
  expect([content, logged.mock.calls.length]).toEqual([["/A1000 gs", "1 2 3 4 re f"], 1]);
});

test("a link covers its text, even if that is moved or rotated", () => {
  const context = new PdfCanvasContext();
  context.translate(100, 200);
  context.save();
  context.scale(2, 2);
  context.translate(10, 0);
  context.rotate(-Math.PI / 2);
  context.addLink(5, 0, 30, 10, "turned");
  context.restore();
  context.addLink(5, 0, 30, 10, "moved");
  // Rotated, the text runs upwards from (120, 200) at double size: 5 to 35 becomes 190 to 130 on
  // the page, and the height 10 becomes the width 20.
  expect(context.links.map(({ x, y, width, height }) => [x, y, width, height].map(Math.round))).toEqual([
    [120, 130, 20, 60],
    [105, 200, 30, 10],
  ]);
});
