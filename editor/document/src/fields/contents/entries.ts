import {
  type ComputedField,
  getTocLevelStyle,
  nodesBetween,
  PageReferenceIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  type StyleClass,
  TabIdentity,
  type TabStop,
  type TocNode,
} from "@zorvy/zizove";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { availableWidth } from "../../places/availableWidth.ts";
import { findUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { contentOfField, isUpdatable } from "../fieldsAround.ts";

/** Other programs put the page numbers a little inside or outside the edge of the text, in pixels. */
export const EDGE_TOLERANCE = 2;

/** The paragraphs that a table of contents shows, without those that tracked changes have deleted. */
export function paragraphsOf(contents: TocNode): ParagraphNode[] {
  return [...new Set(contentOfField(contents).map(({ parent }) => parent))].filter(ParagraphIdentity.is);
}

export function pageNumbersIn(contents: TocNode): ComputedField[] {
  return [...nodesBetween(contents, contents.end)].filter(PageReferenceIdentity.is).filter(isUpdatable);
}

/** The level of an entry, by the name of its style. */
export function tocLevelOf({ styleId, root }: ParagraphNode): number | undefined {
  const level = /^toc ([1-9])( \(\d+\))?$/i.exec(root.styles?.getById(styleId)?.name ?? "")?.[1];
  return level ? Number(level) : undefined;
}

/** The style that the document has for the entries of a level. */
export function findTocStyle(level: number): StyleClass | undefined {
  return findUniqueStyle(getTocLevelStyle(level));
}

/** Whether a tab leads to the page number of an entry. */
export function hasPageTab(entry: ParagraphNode): boolean {
  return [...entry.children].some((node) => PageReferenceIdentity.is(node) && TabIdentity.is(node.prevSibling));
}

/** The stop at which an entry's page number stands, in text of a width. */
export function pageTabStopOf(entry: ParagraphNode, width: number): TabStop | undefined {
  return hasPageTab(entry) ? pageStopAmong(entry.tabs, width) : undefined;
}

/** The stop that a style has for page numbers in text of a width. */
export function styledPageTabStop(style: StyleClass | undefined, width: number): TabStop | undefined {
  return pageStopAmong(style?.getParagraphStyle("tabs"), width);
}

/** A stop at the right edge of the text around a table of contents. */
export function edgeTabStop(contents: TocNode, leader: string | undefined): TabStop {
  return { val: "right", pos: toWholeTwips(availableWidth(contents)), ...(leader && { leader }) };
}

/** The last right-aligned stop that isn't beyond the edge of the text. */
function pageStopAmong(stops: readonly TabStop[] = [], width: number): TabStop | undefined {
  return stops
    .filter(({ val, pos }) => (val === "right" || val === "end") && pos < width + EDGE_TOLERANCE)
    .sort((a, b) => a.pos - b.pos)
    .at(-1);
}
