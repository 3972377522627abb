import { readParagraphFormat } from "@zorvy/mapper";
import { unitRatios } from "@zorvy/utils";
import {
  findAncestor,
  findHeaderFooterOwner,
  type ModelTreeNode,
  type ParagraphNode,
  SectionIdentity,
  TableCellIdentity,
} from "@zorvy/zizove";

/** No indent leaves less of a line than this, in pixels. */
export const LEAST_LINE = unitRatios.pixelsPerCentimeter / 2;

/** How far one step of indenting goes: as far as a tab does. */
export function indentStepOf(paragraph: ParagraphNode): number {
  return readParagraphFormat(paragraph).tabDistance;
}

/** The largest left indent that a step may give a paragraph. */
export function largestStartOf(paragraph: ParagraphNode): number {
  return Math.max(0, roomAround(paragraph) - paragraph.ind.end - LEAST_LINE);
}

/** The width of the cell, the column or the header in which a node stands, as far as the model tells. */
export function roomAround(node: ModelTreeNode): number {
  const holder = findAncestor(node.parent!, (above) => TableCellIdentity.is(above) || SectionIdentity.is(above));
  if (TableCellIdentity.is(holder)) {
    const { width, tcMar, tableRow } = holder;
    return (width || roomAround(holder) / tableRow!.childrenCount) - tcMar.start - tcMar.end;
  }
  if (SectionIdentity.is(holder)) {
    const { num = 1, space } = holder.getCols();
    return (holder.contentWidth + space) / Math.max(1, num) - space;
  }
  return (findHeaderFooterOwner(node.closestRoot)?.section ?? node.root.sections!.at(-1)!).contentWidth;
}
