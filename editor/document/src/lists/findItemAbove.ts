import type { Numbering, ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { compareInDocument } from "../positions/compareInDocument.ts";
import { cellOf } from "../positions/TableRect.ts";

/**
 * Returns the nearest previous item of a list for which `fits` is true. For a paragraph outside a table, skips tables.
 * For a paragraph in a cell, searches that cell only or, if `acrossRows` is true, also the cells above it.
 */
export function findItemAbove(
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
