/*
 * Turns the shapes of a figure into boxes with their text laid out inside. The work is done in the
 * direction of the lines: size and insets are turned first, the text is filled into the width that
 * is left, and the height may then grow around it. The returned size is turned back, while the
 * text position counts from the centre of the shape.
 */
import { type FigureNode, type ShapeNode, shapeTextDirectionOf, type TextBoxSettings } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { type FlowPosition, startOfBlock } from "../flow/FlowPosition.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { FigureLayout, ShapeLayout } from "../PageLayout.ts";

/** The width for measuring the text of a box without line breaks. */
const MAX_WIDTH = 2000;

/**
 * Lays out the text of a figure in its shapes. If a figure consists of a single shape, its size adapts to the shape.
 */
export function layOutFigure(tools: FlowTools, node: FigureNode): FigureLayout {
  const shapes = node.shapes.map((shape) => layOutShape(tools, shape));
  const { cx, cy } = node.drawing.extent!;
  const [only] = shapes.length === 1 && shapes[0]!.node.shape.textBox?.grows ? shapes : [];
  return { node, width: only?.width ?? cx, height: only?.height ?? cy, shapes };
}

function layOutShape(tools: FlowTools, node: ShapeNode): ShapeLayout {
  const { place: position, geometry, textBox } = node.shape;
  const { x, y } = position;
  const first = firstBlock(node);
  if (!textBox || !first) return { node, x, y, width: position.width, height: position.height, content: undefined };

  const { turn, anchor, grows, breaksLines } = textBox;
  const { isAcross } = shapeTextDirectionOf(node.shape);
  // The size of the shape along the lines and across them.
  let [width, height] = isAcross ? [position.height, position.width] : [position.width, position.height];
  // A fraction of the size, added on both sides and taken before the box grows. With width 200,
  // margin 0.1 and insets of 8, the text starts at 28 and gets 200 - 56 = 144.
  const margin = geometry?.textMargin ?? 0;
  const { l, t, r, b } = rotatedInsets(textBox);
  const [left, top] = [l + margin * width, t + margin * height];
  const [besideText, aroundText] = [left + r + margin * width, top + b + margin * height];
  const from = startOfBlock(first);
  if (grows && !breaksLines && !turn) width = widestLine(tools, from) + besideText;
  const region = { width: Math.max(1, width - besideText), height: Number.POSITIVE_INFINITY };
  const filled = tools.fill(from, region);
  if (grows && !turn) height = filled.height + aroundText;
  return {
    node,
    x,
    y,
    width: isAcross ? height : width,
    height: isAcross ? width : height,
    content: {
      x: left - width / 2,
      y: top - height / 2 + anchor * Math.max(0, height - aroundText - filled.height),
      width: region.width,
      height: filled.height,
      blocks: filled.blocks,
      floats: filled.floats.map(({ layout }) => layout),
    },
  };
}

/** Returns the insets relative to the direction of the lines. */
function rotatedInsets({ turn, insets }: TextBoxSettings): TextBoxSettings["insets"] {
  // With a positive turn, lines start at the top edge and their upper side faces the right edge.
  const { l, t, r, b } = insets;
  return turn > 0 ? { l: t, t: r, r: b, b: l } : turn < 0 ? { l: b, t: l, r: t, b: r } : insets;
}

/**
 * Fills the text once just to measure it. Rounding up keeps the widest line from breaking in the
 * real pass.
 */
function widestLine(tools: FlowTools, from: FlowPosition): number {
  let widest = 0;
  for (const block of tools.fill(from, { width: MAX_WIDTH, height: Number.POSITIVE_INFINITY }).blocks) {
    if (block.kind === "table") widest = Math.max(widest, block.width);
    else {
      const { start, end, firstLine } = tools.paragraphs.read(block.node).format;
      for (const { width } of block.lines) widest = Math.max(widest, start + Math.max(0, firstLine) + width + end);
    }
  }
  return Math.ceil(widest);
}
