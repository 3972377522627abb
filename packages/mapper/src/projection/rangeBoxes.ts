import type { Box } from "@zorvy/graphics";
import { groupBy } from "@zorvy/utils";
import { CursorDirection, type CursorLike, compareNodes, type ModelTreeNode, type Range } from "@zorvy/zizove";
import type { LinePiece, PageLayout } from "../layout/PageLayout.ts";
import { flowBoxToPage } from "./boxes.ts";
import { findCharacter, isTextOfNode } from "./characters.ts";
import { isInStory } from "./findLine.ts";
import { findPagePositions, type PlacedLine } from "./findPagePositions.ts";

/** The width of a selected break or paragraph mark, as a fraction of the height of the line's text. */
const MARK_SHARE = 0.35;

/**
 * Returns the boxes that a text range covers on a page, one per line. With "line", their height is that of the lines,
 * so that they touch; with "text", only that of the text. If the range is within one paragraph, this is fast for pages
 * without that paragraph.
 */
export function rangeBoxes(
  page: PageLayout,
  { from, to }: Pick<Range, "from" | "to">,
  height: "line" | "text" = "line",
): Box[] {
  if (from.node.destroyed || to.node.destroyed) return [];
  const { lines } = findPagePositions(page);
  const [first, last] = [from.node.effectiveParent, to.node.effectiveParent];
  const story = from.node.closestRoot;
  const isBetween = (node: ModelTreeNode) =>
    isInStory(node, story) && compareNodes(node, from.node, true) > 0 && compareNodes(node, to.node, true) < 0;
  const paragraphs = first && first === last ? [first] : lines.keys();
  const boxes: Box[] = [];
  for (const paragraph of paragraphs) {
    if (paragraph !== first && paragraph !== last && !isBetween(paragraph)) continue;
    const [start, end] = [paragraph === first ? from : undefined, paragraph === last ? to : undefined];
    for (const line of lines.get(paragraph) ?? []) {
      const box = coveredOf(line, start, end, height);
      if (box) boxes.push(flowBoxToPage(line.flow, box));
    }
  }
  return boxes;
}

/** Returns the boxes that consecutive paragraphs cover on a page: one per column or cell, with the full text width. */
export function paragraphBoxes(page: PageLayout, paragraphs: readonly ModelTreeNode[]): Box[] {
  const { lines } = findPagePositions(page);
  const displayed = paragraphs.flatMap((paragraph) => lines.get(paragraph) ?? []);
  return [...groupBy(displayed, ({ flow }) => flow)].map(([flow, own]) => {
    const [{ y, container }, last] = [own[0]!, own.at(-1)!];
    return flowBoxToPage(flow, { x: container.x, y, width: container.width, height: last.y + last.line.height - y });
  });
}

export function cellBoxes(page: PageLayout, cells: ReadonlySet<ModelTreeNode>): Box[] {
  return [...findPagePositions(page).cells].flatMap(([node, parts]) =>
    cells.has(node) ? parts.map(({ flow, x, y, width, height }) => flowBoxToPage(flow, { x, y, width, height })) : [],
  );
}

function coveredOf(
  placed: PlacedLine,
  from: CursorLike | undefined,
  to: CursorLike | undefined,
  height: "line" | "text",
): Box | undefined {
  const { line, x, y, flow, page } = placed;
  const textHeight = line.ascent + line.descent;
  let [left, right] = [Infinity, -Infinity];
  for (const piece of line.pieces) {
    if (!piece.node || piece.node.destroyed) continue;
    const displayed = piece.kind === "mark" ? { ...piece, width: textHeight * MARK_SHARE } : piece;
    const [start, end] = [
      from ? edgeIn(displayed, from) : displayed.x,
      to ? edgeIn(displayed, to) : displayed.x + displayed.width,
    ];
    if (end > start) [left, right] = [Math.min(left, start), Math.max(right, end)];
  }
  if (!flow.rotatedCell) right = Math.min(right, (flow.cell ? flow.cell.x + flow.cell.width : page.width) - x);
  if (right <= left || !line.height) return undefined;
  const down =
    height === "line" ? { y, height: line.height } : { y: y + line.baseline - line.ascent, height: textHeight };
  return { x: x + left, width: right - left, ...down };
}

/** Returns the position of a cursor in a piece. If the cursor is outside the piece, returns the nearer edge. */
function edgeIn(piece: LinePiece, { node, index, direction }: CursorLike): number {
  let order: number = compareNodes(node, piece.node!, true);
  if (!order && isTextOfNode(piece))
    order = index < piece.start ? -1 : Number(index >= piece.start + piece.text.length);
  if (order) return order < 0 ? piece.x : piece.x + piece.width;
  return findCharacter(piece, index)[direction === CursorDirection.RIGHT ? "right" : "left"];
}
