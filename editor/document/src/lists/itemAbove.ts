import type { Numbering, ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { compareInDocument } from "../places/compareInDocument.ts";
import { cellOf } from "../places/TableRect.ts";

/**
 * The nearest item above a paragraph that is in a list which fits. A table between the two is passed over with all its
 * items; in a cell, only the cells above it are asked besides the cell itself, and those only with `acrossRows`.
 */
export function itemAbove(
  paragraph: ParagraphNode,
  fits: (list: Numbering) => boolean,
  { acrossRows = false, orSelf = false, isWanted = (_: ParagraphNode): boolean => true } = {},
): ParagraphNode | undefined {
  const cell = cellOf(paragraph);
  const isInText = (item: ParagraphNode) => {
    const other = cellOf(item);
    if (other === cell) return item.closestRoot === paragraph.closestRoot;
    return acrossRows && other?.table === cell?.table && other?.meta?.gridColumn === cell?.meta?.gridColumn;
  };
  const isAbove = (item: ParagraphNode) =>
    item === paragraph ? orSelf : isInText(item) && compareInDocument(item, paragraph) < 0;
  const nearest = [...commandManager.document.numbering.nums.values()].flatMap(
    (list) => (fits(list) && list.oneLevelList.findLast((item) => isWanted(item) && isAbove(item))) || [],
  );
  return nearest.sort(compareInDocument).at(-1);
}
