import type { Box } from "@zorvy/graphics";
import type { ModelTreeNode } from "@zorvy/zizove";
import type { LinePiece, PageLayout } from "../layout/PageLayout.ts";
import { flowBoxToPage } from "./boxes.ts";
import { type Character, findCharacter, isTextOfNode } from "./characters.ts";
import { findPagePositions, getOrAddList } from "./findPagePositions.ts";

/** A range of characters in a node of a paragraph. */
export interface CharacterRange {
  readonly node: ModelTreeNode;
  readonly start: number;
  readonly end: number;
}

/** Cached by piece, because most lines of a page are unchanged after an edit, and measuring is slow. */
const measured = new WeakMap<LinePiece, Character[]>();

/**
 * Returns the boxes that ranges of text cover on a page, with the height of the text. Optimised for hundreds of short
 * ranges on a page; use `rangeBoxes` for a few long ones.
 */
export function characterRangeBoxes(page: PageLayout, stretches: readonly CharacterRange[]): Box[] {
  const byNode = new Map<ModelTreeNode | undefined, CharacterRange[]>();
  for (const stretch of stretches) getOrAddList(byNode, stretch.node).push(stretch);
  const boxes: Box[] = [];
  for (const { line, flow, x, y } of byNode.size ? [...findPagePositions(page).lines.values()].flat() : []) {
    const [top, height] = [y + line.baseline - line.ascent, line.ascent + line.descent];
    for (const piece of line.pieces) {
      for (const { start, end } of byNode.get(piece.node) ?? []) {
        if (isTextOfNode(piece) && (end <= piece.start || start >= piece.start + piece.text.length)) continue;
        const [{ left }, { right }] = [measure(piece, start), measure(piece, end - 1)];
        boxes.push(flowBoxToPage(flow, { x: x + left, y: top, width: right - left, height }));
      }
    }
  }
  return boxes;
}

function measure(piece: LinePiece, index: number): Character {
  let characters = measured.get(piece);
  if (!characters) measured.set(piece, (characters = []));
  return (characters[index] ??= findCharacter(piece, index));
}
