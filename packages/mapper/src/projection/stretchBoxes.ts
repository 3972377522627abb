import type { Box } from "@zorvy/graphics";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { LinePiece, PageLayout } from "../layout/PageLayout.ts";
import { turnBox } from "./boxes.ts";
import { type Character, characterOf, isOwnText } from "./characters.ts";
import { listOf, placesOn } from "./placesOn.ts";

/** Some code units of a node of a paragraph. */
export interface Stretch {
  readonly node: ModelTreeNode;
  readonly start: number;
  readonly end: number;
}

/** Most lines of a page outlast an edit, and measuring is what costs. */
const measured = new WeakMap<LinePiece, Character[]>();

/**
 * What stretches of text cover on a page, as high as its letters. This is for the hundreds of short marks that a page
 * may have; `rangeBoxes` is for a few long ones.
 */
export function stretchBoxes(page: PageLayout, stretches: readonly Stretch[]): Box[] {
  const byNode = new Map<ModelTreeNode | undefined, Stretch[]>();
  for (const stretch of stretches) listOf(byNode, stretch.node).push(stretch);
  const boxes: Box[] = [];
  for (const { line, flow, x, y } of byNode.size ? [...placesOn(page).lines.values()].flat() : []) {
    const [top, height] = [y + line.baseline - line.ascent, line.ascent + line.descent];
    for (const piece of line.pieces) {
      for (const { start, end } of byNode.get(piece.node) ?? []) {
        if (isOwnText(piece) && (end <= piece.start || start >= piece.start + piece.text.length)) continue;
        const [{ left }, { right }] = [measure(piece, start), measure(piece, end - 1)];
        boxes.push(turnBox(flow, { x: x + left, y: top, width: right - left, height }));
      }
    }
  }
  return boxes;
}

function measure(piece: LinePiece, index: number): Character {
  let characters = measured.get(piece);
  if (!characters) measured.set(piece, (characters = []));
  return (characters[index] ??= characterOf(piece, index));
}
