import type { ParagraphFrameProps, ParagraphNode } from "@zorvy/zizove";
import type { BlockLayout } from "../PageLayout.ts";
import { type BlockFloat, createAxisPosition, FRAME_DEPTH } from "./BlockFloat.ts";
import { startOfBlock } from "./FlowPosition.ts";
import type { FilledFlow, FlowTools } from "./FlowTools.ts";

/**
 * Lays out the frame that starts with a paragraph, including the following paragraphs in the same frame. Returns
 * `undefined` if there is none, or if it is higher than the page. Its paragraphs are then part of the text, so that
 * they can continue on the next page.
 */
export function layOutFrame(
  tools: FlowTools,
  first: ParagraphNode,
  columnWidth: number,
  pageHeight: number,
): BlockFloat | undefined {
  if (!first.hasFrame || first.prevFrameParagraph || !isPositioned(first.framePr!)) return undefined;
  const frame = first.frameProps!;
  const { x, y, xAlign, yAlign, w = 0, h = 0, hRule, wrap, dropCap } = frame;
  let last = first;
  for (let next = first.nextFrameParagraph; next; next = next.nextFrameParagraph) last = next;
  const fill = (width: number) => tools.fill(startOfBlock(first), { width, height: pageHeight, lastBlock: last });
  const width = w > 0 ? w : Math.min(columnWidth, neededWidth(tools, fill(columnWidth)));
  const { blocks, height: needed, rest, floats } = fill(width);
  if (rest) return undefined;

  const height = hRule === "exact" && h > 0 ? h : Math.max(needed, hRule === "auto" ? 0 : h);
  const { hAnchor = "text", vAnchor = hAnchor === "margin" ? "margin" : "text" } = frame;
  const across = Math.max(0, frame.hSpace ?? 0);
  const along = Math.max(0, frame.vSpace ?? 0);
  const sides = wrap === "notBeside" || wrap === "none" ? "none" : "bothSides";
  return {
    last,
    node: first,
    width,
    height,
    horizontal:
      dropCap === "margin"
        ? { posOffset: -width - across }
        : createAxisPosition(hAnchor, x, x === undefined ? xAlign : undefined),
    vertical: createAxisPosition(vAnchor, y, y === undefined ? yAlign : undefined),
    wrap: { sides, left: across, top: along, right: across, bottom: along },
    depth: FRAME_DEPTH,
    content: { x: 0, y: 0, width, height, blocks: fillBelow(blocks, height - needed) },
    inner: floats,
  };
}

/** Extends the background and borders of the last paragraph to the bottom of the frame. */
function fillBelow(blocks: readonly BlockLayout[], free: number): readonly BlockLayout[] {
  const last = blocks.at(-1);
  if (free <= 0 || last?.kind !== "paragraph" || !last.decoration) return blocks;
  const { decoration } = last;
  return blocks.with(-1, { ...last, decoration: { ...decoration, height: decoration.height + free } });
}

/**
 * Whether the frame has a position or size. A style can remove an inherited frame by setting one without any values.
 */
function isPositioned(frame: ParagraphFrameProps): boolean {
  const { x, y, xAlign, yAlign, w, h, hAnchor, vAnchor, wrap, dropCap = "none" } = frame;
  const isAligned = xAlign !== undefined || (yAlign !== undefined && yAlign !== "inline");
  return (
    Boolean(x || y || w || h) || isAligned || dropCap !== "none" || Boolean((hAnchor || vAnchor) && wrap !== "auto")
  );
}

/** Returns the minimum width that doesn't change the line breaks. */
function neededWidth({ paragraphs }: FlowTools, { blocks }: FilledFlow): number {
  let width = 0;
  for (const block of blocks) {
    if (block.kind !== "paragraph") continue;
    const { start, end, firstLine } = paragraphs.read(block.node).format;
    for (const line of block.lines) width = Math.max(width, line.width + start + end + Math.max(0, firstLine));
  }
  return width;
}
