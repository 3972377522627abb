import {
  type Box,
  buildFontString,
  type DrawingContext,
  snapToPixel,
  snapWidthToPixels,
  textMeasurer,
} from "@zorvy/graphics";
import { sqrtPath } from "katex/src/svgGeometry.ts";
import type { MathBox } from "./MathBox.ts";
import { tracePath } from "./tracePath.ts";

const FAMILY = "Arial";
const COLOR = "#000000";

/** The number of outline units in an em. */
const UNITS_PER_EM = 1000;
/** The empty space above the bar in the outline of a radical sign. */
const SURD_PADDING = 80;

/**
 * The variants of the radical sign: their heights and widths, and the x coordinates at which their bars start. The last
 * one has a variable height.
 */
const surds = [
  { name: "sqrtMain", height: 1000, width: 950, start: 834 },
  ...[1200, 1800, 2400, 3000].map((height, at) => ({ name: `sqrtSize${at + 1}`, height, width: 1100, start: 1001 })),
  { name: "sqrtTall", height: undefined, width: 800, start: 702 },
];

/**
 * The outlines of the opening brackets, which are one em high and half an em wide. `extra` is the length that is added
 * in the middle.
 */
const outlines: Record<string, ((extra: number) => string) | undefined> = {
  "(": (extra) =>
    `M400 0c-170 130-260 300-260 500v${extra}c0 200 90 370 260 500l25-25c-140-130-205-290-205-475v${-extra}c0-185 65-345 205-475z`,
  "[": (extra) => `M160 0v${UNITS_PER_EM + extra}h240v-60h-170v${120 - UNITS_PER_EM - extra}h170v-60z`,
  "|": (extra) => `M215 0h70v${UNITS_PER_EM + extra}h-70z`,
};

/** The closing brackets, which are drawn as mirrored opening brackets. */
const mirroredBrackets: Record<string, string | undefined> = { ")": "(", "]": "[", "}": "{" };

/** Paints a box and the boxes in it. `x` and `baseline` are the coordinates of the left end of its baseline. */
export function paintEquation(context: DrawingContext, box: MathBox, x: number, baseline: number): void {
  for (const slot of box.slots ?? []) paintEquation(context, slot.box, x + slot.x, baseline - slot.y);
  const { glyph, w: width, h, d } = box;
  if (!glyph) return;
  const frame = { x, y: baseline - h, width, height: h + d };
  context.save();
  context.fillStyle = context.strokeStyle = COLOR;
  if (glyph.kind === "text") paintLetters(context, glyph.text, fontOf(glyph.fontSize, glyph.isBold), frame, baseline);
  else if (glyph.kind === "line") paintBar(context, frame);
  else if (glyph.kind === "surd") paintSurd(context, frame, glyph.fontSize, glyph.bar);
  else paintDelimiter(context, glyph.character, frame, glyph.fontSize);
  context.restore();
}

function fontOf(size: number, isBold = false): string {
  return buildFontString(FAMILY, size, "normal", isBold ? "bold" : "normal", "normal", true, true);
}

/** The layout gives every character the same width, whatever the font is. Text that is wider is compressed. */
function paintLetters(context: DrawingContext, text: string, font: string, frame: Box, baseline: number): void {
  const width = textMeasurer.widthInFont(text, font);
  context.translate(frame.x + frame.width / 2, baseline);
  if (width > frame.width) context.scale(frame.width / width, 1);
  context.drawText(text, -width / 2, 0, width, font);
}

function paintBar(context: DrawingContext, { x, y, width, height }: Box): void {
  const { pixelSize } = context;
  context.fillRect(x, snapToPixel(y, pixelSize), width, snapWidthToPixels(height, pixelSize));
}

function paintSurd(context: DrawingContext, { x, y, width, height }: Box, fontSize: number, bar: number): void {
  const needed = (height / fontSize) * UNITS_PER_EM;
  const surd = surds.find((form) => !form.height || needed <= form.height + SURD_PADDING)!;
  const viewHeight = surd.height ? surd.height + SURD_PADDING : Math.round(needed);
  const scale = width / surd.width;
  const length = Math.round((width + bar) / scale - surd.start);
  // In the library's outlines, the bar is about 400000 units long. Some of them contain this number as a coordinate and
  // others as a length, with slightly different digits.
  const path = sqrtPath(surd.name, 0, viewHeight)
    .replace(/H40000\d*/g, `H${surd.start + length}`)
    .replace(/(?<=h-?)400000/g, `${length}`);
  context.translate(x, y);
  context.scale(scale, height / viewHeight);
  tracePath(context, path);
  context.fill();
}

function paintDelimiter(context: DrawingContext, character: string, frame: Box, fontSize: number): void {
  const { x, y, width, height } = frame;
  const opening = mirroredBrackets[character];
  context.translate(opening ? x + width : x, y);
  if (opening) context.scale(-1, 1);
  const outline = outlines[opening ?? character];
  if (outline) {
    const extra = Math.max(0, Math.round((height / fontSize - 1) * UNITS_PER_EM));
    context.scale(width / (UNITS_PER_EM / 2), height / (UNITS_PER_EM + extra));
    tracePath(context, outline(extra));
    context.fill();
  } else if ((opening ?? character) === "{") paintBrace(context, width, height, fontSize);
  else {
    // Other characters are drawn in the font and stretched to the height. A fifth of a bracket's height is below the
    // baseline.
    context.scale(1, height / fontSize);
    paintLetters(context, character, fontOf(fontSize), { ...frame, x: 0 }, 0.8 * fontSize);
  }
}

/** Paints an opening brace, starting at the top left corner of its box. */
function paintBrace(context: DrawingContext, width: number, height: number, fontSize: number): void {
  const curl = Math.min(height * 0.1, fontSize * 0.35);
  const [spine, middle, pull] = [width * 0.7, height / 2, curl * 0.3];
  context.lineWidth = Math.max(1.5, fontSize * 0.05);
  context.lineCap = context.lineJoin = "round";
  context.beginPath();
  context.moveTo(width, 0);
  context.bezierCurveTo(spine + pull, 0, spine, pull, spine, curl);
  context.lineTo(spine, middle - curl);
  context.bezierCurveTo(spine, middle - pull, spine - pull, middle, 0, middle);
  context.bezierCurveTo(spine - pull, middle, spine, middle + pull, spine, middle + curl);
  context.lineTo(spine, height - curl);
  context.bezierCurveTo(spine, height - pull, spine + pull, height, width, height);
  context.stroke();
}
